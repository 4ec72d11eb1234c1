/*
 * Turns a spot in the tree into places for new or moved items, one for classes and one for objects
 * or conditions, each counted from 0 among the siblings of its kind.
 */
#include "designeragent/classes/drop_place.h"

#include <algorithm>

using namespace reporting;

TreePlace placeBehind(const Universe& universe, ElementReference item) {
    auto behind = [&](ElementId classId, const std::vector<ElementId>& siblings) -> TreePlace {
        // The item at index 2 gives place 3, in front of the next sibling.
        return {classId, std::size_t(std::ranges::find(siblings, item.id) - siblings.begin()) + 1};
    };
    if (item.kind == ElementKind::classKind) {
        ElementId parent = (*universe.Classes().Find(item.id))->parent;
        return behind(parent, universe.SubclassesOf(parent));
    }
    if (item.kind == ElementKind::object) {
        ElementId holder = (*universe.Objects().Find(item.id))->classId;
        return behind(holder, (*universe.Classes().Find(holder))->objects);
    }
    ElementId holder = (*universe.Conditions().Find(item.id))->classId;
    return behind(holder, (*universe.Classes().Find(holder))->conditions);
}

PasteTarget targetAt(const Universe& universe, const TreeItems& items, DropPlace place) {
    PasteTarget target;
    ElementReference item = place.item;
    if (item.kind == ElementKind::object || item.kind == ElementKind::condition) {
        target.classes = placeBehind(universe, {ElementKind::classKind, items.ClassOf(item)});
        target.items = placeBehind(universe, item);
        return target;
    }
    target.classes.classId = item.id;
    target.items = {.classId = item.id, .place = 0};
    // Dropped onto the class itself, objects and conditions come first in it.
    if (!place.row) return target;
    target.classes.place = 0;
    if (*place.row == 0) return target;
    ElementReference above = items.ChildrenOf(item)[*place.row - 1];
    if (above.kind == ElementKind::classKind) {
        target.classes = placeBehind(universe, above);
        // In the tree the objects or conditions of a class stand above its subclasses. Below a
        // subclass they therefore go last, while below an object or condition the classes go
        // first, as set above.
        target.items.place = Universe::last;
    } else {
        target.items = placeBehind(universe, above);
    }
    return target;
}
