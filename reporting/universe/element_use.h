#pragma once

#include "reporting/universe/universe.h"

namespace reporting {

// All that something else needs: classes that hold something, objects and conditions that SQL texts, details,
// periods or hierarchies refer to, tables of objects, conditions and aliases, and joins of contexts.
Selection usedElements(const Universe& universe);

}  // namespace reporting
