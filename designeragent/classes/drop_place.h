#pragma once

#include <optional>

#include "designeragent/classes/tree_items.h"
#include "reporting/universe/paste.h"

// Where something is dropped: onto an item, or among its children before the one in this row.
struct DropPlace {
    mavik::ElementReference item;
    std::optional<std::size_t> row{};
};

// What is dropped onto an object or condition goes behind it, and classes behind its class.
mavik::PasteTarget targetAt(const mavik::Universe& universe, const TreeItems& items, DropPlace place);

// Behind a class among its siblings, behind an object or condition among those of its class.
mavik::TreePlace placeBehind(const mavik::Universe& universe, mavik::ElementReference item);
