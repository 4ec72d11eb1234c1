#pragma once

#include <string_view>

#include "services/dialogs/dialog_record.h"

// The items of list and combo boxes.

// Divided by tabs and line ends; text behind the limit is left out.
void orxSetItems(orxDialogControl& control, std::string_view text, int limit);
// The elements of an array of Strings, as many as fit into the limit. Raises the error when it has more than
// one dimension.
void orxSetItems(orxDialogControl& control, const ORX_DESCR& array, int limit, int16_t tooManyDimensions);
