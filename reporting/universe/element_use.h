#pragma once

#include "reporting/universe/universe.h"

namespace reporting {

// The elements that others need: classes with contents; objects and conditions in SQL texts, details, periods
// or hierarchies; tables of objects, conditions and aliases; joins of contexts.
Selection usedElements(const Universe& universe);

}  // namespace reporting
