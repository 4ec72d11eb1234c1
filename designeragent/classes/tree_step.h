#pragma once

#include <optional>

#include "designeragent/classes/drop_place.h"

// How the keyboard moves items. Objects and conditions go on into the next class, classes into one another.
enum class TreeStep { up, down, in, out };

// Where a step takes the selected items. Nothing: there is no place that way, or they don't stand together.
std::optional<DropPlace> placeOfStep(const TreeItems& items, const reporting::Selection& selected,
                                     TreeStep step);
