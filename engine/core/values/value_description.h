#pragma once

#include <string>
#include <string_view>

#include "core/orx.h"

// How messages show values: 50000, "n/a", Null, an object. Long texts are cut.
std::string quotedText(std::string_view text);
std::string describeValue(const ORX_VARIANT& value, orxInstance& instance);

// What helps where a text should be a number, and is none. Empty: nothing is known.
const char* adviceOnNumber(std::string_view text, char decimalSeparator);
