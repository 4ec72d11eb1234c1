#pragma once

#include <string_view>

#include "core/orx.h"
#include "core/values/value_text_rules.h"

// The value that a field of a file holds for a Variant, in the narrowest type that fits: nothing is Empty,
// "#NULL#" Null, text between "#" a date, and a type character at the end names the type of a number.
// Everything else is a String, which belongs to the caller.
ORX_VARIANT inputToVariant(std::string_view field, const ValueTextRules& rules);
