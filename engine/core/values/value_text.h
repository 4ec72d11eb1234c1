#pragma once

#include <string_view>

#include "core/codes/types.h"
#include "core/orx.h"
#include "core/values/text_buffer.h"

// Values as text and back, as the conversion functions and instructions have them.

// Appends the text of an Integer, Long, Single, Double, Currency, Date or String. The value stands at any
// address, in the form that Variants hold.
void appendValue(TextBuffer& text, ORX_VARTYPE type, const void* value, orxInstance& instance);

// The number types read 0 from an empty text. Any other text that isn't of the kind raises TypeMismatch.
double textToNumber(std::string_view text, orxInstance& instance);
ORX_CURRENCY textToAmount(std::string_view text, orxInstance& instance);
ORX_DATE textToDate(std::string_view text, orxInstance& instance);  // a number is the serial date
