#pragma once

#include <vector>

#include "designeragent/classes/tree_items.h"
#include "reporting/universe/paste.h"

// The items that move with a selection, in the order of the tree. The contents of a moved class aren't
// listed.
struct MovedItems {
    std::vector<reporting::ElementId> classes{}, objects{}, conditions{};
};

MovedItems itemsToMove(const TreeItems& items, const reporting::Selection& selected);

// Moves the items. A name that is taken in the new class gets a number, and SQL texts refer to the new names.
void moveItems(reporting::Universe& universe, const MovedItems& moved, const reporting::PasteTarget& target);
