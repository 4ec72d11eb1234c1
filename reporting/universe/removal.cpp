/*
 * Tries the removal on a copy of the universe and lists what the copy lacks afterwards, so the
 * universe that was passed in stays unchanged.
 */
#include "reporting/universe/removal.h"

namespace reporting {

Selection withAllRemoved(const Universe& universe, const Selection& elements) {
    Universe left;
    left.Restore(universe.TakeSnapshot());
    left.Remove(elements);
    Selection removed;
    universe.VisitLists([&](ElementKind kind, const auto& list) {
        for (const auto* element : list)
            if (!left.Exists({kind, element->Id()})) removed.insert({kind, element->Id()});
    });
    return removed;
}

}  // namespace reporting
