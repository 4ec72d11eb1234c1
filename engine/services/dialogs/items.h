#pragma once

#include <string_view>

#include "services/dialogs/dialog_record.h"

// The items of list and combo boxes.

// Separated by tabs and line ends.
void setItems(ControlRecord& control, std::string_view text);
// The elements of an array of Strings. Raises the error for more than one dimension.
void setItems(ControlRecord& control, const ORX_DESCR& array, int16_t tooManyDimensions);
