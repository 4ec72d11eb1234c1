#pragma once

#include "reporting/universe/universe.h"

namespace reporting {

// Elements that were taken out of a universe, and may come back.
struct Removal {
    Selection elements;
    UniverseSnapshot before;
};

// These elements and all that a universe loses with them.
Selection withAllRemoved(const Universe& universe, const Selection& elements);

// Puts them back where they were, with all that went with them, and whatever named them names them again.
// Other changes that were made since stay. False, and nothing has changed: some of them are back already,
// another element has the name of one, or what they need is gone.
bool takeBack(Universe& universe, const Removal& removal);

}  // namespace reporting
