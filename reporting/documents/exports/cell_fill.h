#pragma once

#include <optional>

#include "reporting/universe/object_format.h"

namespace reporting {

// The colour behind the values: the background, mixed with the colour of a shading that is a share of it.
// Nothing: that of the page.
std::optional<Colour> cellFill(const ObjectFormat& format);

}  // namespace reporting
