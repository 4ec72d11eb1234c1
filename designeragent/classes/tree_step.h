#pragma once

#include <optional>

#include "designeragent/classes/drop_place.h"

// A move by the keyboard. Objects and conditions can move on into the next class, classes into and out of
// others.
enum class TreeStep { up, down, in, out };

// The place to which a step moves the selected items. Nothing: the step isn't possible, or the items aren't
// siblings.
std::optional<DropPlace> placeOfStep(const TreeItems& items, const reporting::Selection& selected,
                                     TreeStep step);
