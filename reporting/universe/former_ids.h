#pragma once

#include <map>

#include "reporting/universe/universe.h"

// Documents know elements by their ids. An element that gets another one, since it comes by another way now,
// is still found by the one that it had.
namespace reporting {

using NewIds = std::map<ElementReference, ElementId>;

// Where the element is today; the same id when nothing tells.
ElementId presentId(const Universe& universe, ElementReference known);

// Whatever names the elements names them by their new ids from now on. They exist already, beside the old
// ones.
void followNewIds(Universe& universe, const NewIds& newIds);

}  // namespace reporting
