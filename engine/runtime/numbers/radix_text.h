#pragma once

#include <cstdint>
#include <string_view>

#include "core/values/number_text.h"

// Numbers in other bases as text, and the reader of `Val`, which knows them.

NumberText hexText(std::uint32_t pattern);
NumberText octText(std::uint32_t pattern);

// What the text begins with as a number, 0 when that is none. White space counts nowhere. "&H" and "&O" begin
// the pattern of an Integer, or of a Long when there are more digits; more still raise Overflow.
double valOf(std::string_view text);
