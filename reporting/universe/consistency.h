#pragma once

#include "reporting/universe/universe.h"

namespace reporting {

// Whether all references between elements are valid, and each class, object and condition stands in the class
// tree once. All other code relies on it, so universes are checked when they are read from a file.
bool isConsistent(const Universe& universe);

}  // namespace reporting
