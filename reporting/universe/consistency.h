#pragma once

#include "reporting/universe/universe.h"

namespace reporting {

// Whether all that elements name exists, and each class, object and condition stands in the class tree once.
// Everything else relies on it, so it is tested when a universe comes from a file.
bool isConsistent(const Universe& universe);

}  // namespace reporting
