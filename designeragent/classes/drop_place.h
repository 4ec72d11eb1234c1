#pragma once

#include <optional>

#include "designeragent/classes/tree_items.h"
#include "reporting/universe/paste.h"

// Where something is dropped: onto an item, or among its children before the one in this row.
struct DropPlace {
    reporting::ElementReference item;
    std::optional<std::size_t> row{};
};

// What is dropped onto an object or condition goes behind it, and classes behind its class.
reporting::PasteTarget targetAt(const reporting::Universe& universe, const TreeItems& items, DropPlace place);

// Behind a class among its siblings, behind an object or condition among those of its class.
reporting::TreePlace placeBehind(const reporting::Universe& universe, reporting::ElementReference item);
