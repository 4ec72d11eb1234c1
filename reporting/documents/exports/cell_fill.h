#pragma once

#include <optional>

#include "reporting/universe/object_format.h"

namespace reporting {

// The colour behind the values: the background, mixed with that of the shading. Shadings with lines are
// plain, too. Nothing: the colour of the page.
std::optional<Colour> cellFill(const ObjectFormat& format);

}  // namespace reporting
