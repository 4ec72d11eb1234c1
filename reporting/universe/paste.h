#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/universe/universe.h"

namespace reporting {

// A place among the classes, objects or conditions of a class.
struct TreePlace {
    ElementId classId = 0;
    std::size_t place = Universe::last;
};

// Where pasted elements go.
struct PasteTarget {
    TreePlace classes;
    TreePlace items;  // objects and conditions that were copied without their class
    GridPoint point;  // the top left corner of tables and notes

    // For a block that was cut from this universe: objects and conditions keep their ids, by which documents
    // know them, unless the universe has such an id.
    bool keepsIds = false;

    // Returns a name for the alias that replaces a table whose name is taken. Nothing: the table is left out.
    std::function<std::optional<std::string>(const std::string& takenName)> nameAlias;
};

// Adds the elements of a block (element_block.h) with new ids, and with new names where theirs are taken.
// References to elements that weren't copied are matched by name. Returns the uppermost elements. Throws a
// UniverseError when the block is damaged, and changes nothing then.
Selection pasteBlock(Universe& universe, std::string_view bytes, const PasteTarget& target);

// The tables of a block whose names are taken, so that they need an alias.
std::vector<std::string> takenTables(const Universe& universe, std::string_view bytes);

// "public.orders" becomes "public_orders2", the first such name that no table has.
std::string proposeAlias(const Universe& universe, std::string_view tableName);

}  // namespace reporting
