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
    TreePlace items;  // objects and conditions that come without their class
    GridPoint point;  // the top left corner of tables and notes

    // The block was cut out of this universe: objects and conditions keep the ids by which documents know
    // them, unless they are back already.
    bool bringsBack = false;

    // A table whose name is taken becomes an alias with the name that this gives; nothing: it stays out.
    std::function<std::optional<std::string>(const std::string& takenName)> nameAlias;
};

// Adds the elements of a block (element_block.h) with ids and, where theirs are taken, names of their own,
// and gives the uppermost of them. What they referred to is found by its name. Anything but a whole block is
// a UniverseError and changes nothing.
Selection pasteBlock(Universe& universe, std::string_view bytes, const PasteTarget& target);

// The tables of a block whose names are taken, so that they need an alias.
std::vector<std::string> takenTables(const Universe& universe, std::string_view bytes);

// "public.orders" becomes "public_orders2", the first such name that no table has.
std::string proposeAlias(const Universe& universe, std::string_view tableName);

}  // namespace reporting
