#pragma once

#include <string_view>

#include "services/dialogs/dialog_record.h"

// The items of list and combo boxes.

// Divided by tabs and line ends.
void orxSetItems(orxDialogControl& control, std::string_view text);
// The elements of an array of Strings. Raises the error when it has more than one dimension.
void orxSetItems(orxDialogControl& control, const ORX_DESCR& array, int16_t tooManyDimensions);
