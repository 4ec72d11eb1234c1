/*
 * Finds what moves with a selection and moves it. itemsToMove reduces the selection to the items
 * that have to be moved one by one; moveItems then takes the classes, the objects and the
 * conditions in turn to their places. Both keep the order of the tree, so moved items end up side
 * by side in that order.
 */
#include "designeragent/classes/moved_items.h"

#include <algorithm>
#include <functional>

#include "reporting/universe/names.h"

using namespace reporting;

MovedItems itemsToMove(const TreeItems& items, const Selection& selected) {
    MovedItems moved;
    for (ElementReference item : items.InOrder()) {
        bool moves = selected.contains(item), isInMovedClass = false;
        // Goes on to the root, as a class further up may be selected as well. A detail below a
        // selected object moves though it isn't selected itself, but whatever is in a moved class
        // is left out, since it goes with the class.
        for (ElementReference above = items.ParentOf(item); above != TreeItems::root;
             above = items.ParentOf(above)) {
            if (!selected.contains(above)) continue;
            moves = true;
            if (above.kind == ElementKind::classKind) isInMovedClass = true;
        }
        if (!moves || isInMovedClass) continue;
        if (item.kind == ElementKind::classKind) moved.classes.push_back(item.id);
        if (item.kind == ElementKind::object) moved.objects.push_back(item.id);
        if (item.kind == ElementKind::condition) moved.conditions.push_back(item.id);
    }
    return moved;
}

// Moves elements of one kind to a place among their siblings, in the given order.
static void moveInOrder(const std::vector<ElementId>& moved, const std::vector<ElementId>& siblings,
                        std::size_t place, const std::function<void(ElementId, std::size_t place)>& move) {
    // With siblings A, B, C and D, moving A and C to place 3 gives 3 - 2 = 1, as both stand before
    // it. The first loop makes B, D, A, C, the second B, A, C, D. A place beyond the end counts as
    // the end.
    place = std::min(place, siblings.size());
    place -=
        std::size_t(std::count_if(siblings.begin(), siblings.begin() + std::ptrdiff_t(place),
                                  [&](ElementId id) { return std::ranges::find(moved, id) != moved.end(); }));
    for (ElementId id : moved) move(id, Universe::last);  // so that the place is counted without them
    for (ElementId id : moved) move(id, place++);
}

template <class List>
static void giveFreeName(List& list, ElementId id, ElementId classId) {
    std::string name = (*list.Find(id))->name;
    std::string freeName = freeNameLike(name, [&](const std::string& tried) {
        const auto* other = list.FindByName(tried, classId);
        // The item itself doesn't count as taking its name. A move within the class thus leaves
        // the name alone, and so does the second call that moveInOrder causes for each item.
        return other && other->Id() != id;
    });
    if (freeName != name) list.Modify(id, [&](auto& values) { values.name = freeName; });
}

void moveItems(Universe& universe, const MovedItems& moved, const PasteTarget& target) {
    keepReferences(universe, [&] {
        const ElementId parent = target.classes.classId, holder = target.items.classId;
        moveInOrder(moved.classes, universe.SubclassesOf(parent), target.classes.place,
                    [&](ElementId id, std::size_t place) { universe.MoveClass(id, parent, place); });
        if (holder == 0) return;
        // A copy, since the moves change the lists of the class while moveInOrder refers to them.
        const ClassValues before = **universe.Classes().Find(holder);
        moveInOrder(moved.objects, before.objects, target.items.place, [&](ElementId id, std::size_t place) {
            giveFreeName(universe.Objects(), id, holder);
            universe.MoveObject(id, holder, place);
        });
        moveInOrder(moved.conditions, before.conditions, target.items.place,
                    [&](ElementId id, std::size_t place) {
                        giveFreeName(universe.Conditions(), id, holder);
                        universe.MoveCondition(id, holder, place);
                    });
    });
}
