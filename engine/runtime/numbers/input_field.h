#pragma once

#include <string_view>

#include "core/orx.h"
#include "core/values/value_text_rules.h"

// Converts a field of a file to a Variant of the narrowest type: Empty for an empty field, Null for "#NULL#",
// a date for text between "#", and a number, which may end with a type character. All others are Strings,
// which belong to the caller.
ORX_VARIANT inputToVariant(std::string_view field, const ValueTextRules& rules);
