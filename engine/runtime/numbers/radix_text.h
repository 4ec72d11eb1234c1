#pragma once

#include <cstdint>
#include <string_view>

#include "core/values/number_text.h"

// Numbers in hexadecimal and octal.

NumberText hexText(std::uint32_t pattern);
NumberText octText(std::uint32_t pattern);

// The number at the start of the text, or 0. White space is ignored. "&H" and "&O" begin the bit pattern of
// an Integer, or of a Long when there are more digits. Too many digits raise Overflow.
double valOf(std::string_view text);
