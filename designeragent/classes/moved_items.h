#pragma once

#include <vector>

#include "designeragent/classes/tree_items.h"
#include "reporting/universe/paste.h"

// What moves with a selection, in the order of the tree. A class brings its content along by itself.
struct MovedItems {
    std::vector<reporting::ElementId> classes{}, objects{}, conditions{};
};

MovedItems itemsToMove(const TreeItems& items, const reporting::Selection& selected);

// A name that the new class has already gets a number. SQL texts go on meaning the same items.
void moveItems(reporting::Universe& universe, const MovedItems& moved, const reporting::PasteTarget& target);
