#pragma once

#include "reporting/universe/universe.h"

namespace reporting {

// These elements and all that a universe loses with them.
Selection withAllRemoved(const Universe& universe, const Selection& elements);

}  // namespace reporting
