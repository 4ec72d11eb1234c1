#pragma once

#include <optional>

#include "designeragent/classes/tree_items.h"
#include "reporting/universe/paste.h"

// Where something is dropped: onto an item, or among its children before the given row.
struct DropPlace {
    reporting::ElementReference item;
    std::optional<std::size_t> row{};
};

// Where dropped items are inserted. Dropped onto an object or condition, they are put behind it, and classes
// behind its class.
reporting::PasteTarget targetAt(const reporting::Universe& universe, const TreeItems& items, DropPlace place);

// The place behind an item, among the siblings of its kind.
reporting::TreePlace placeBehind(const reporting::Universe& universe, reporting::ElementReference item);
