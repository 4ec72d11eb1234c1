#pragma once

#include <cstdint>
#include <string_view>

#include "core/orx.h"

struct International;

// A number as source text has it: 12, 7%, 1.5E3, 2.25@, &HFF, &O17&.
struct NumberLiteral {
    size_t length = 0;  // of its text, 0 when the text doesn't begin with a number
    int16_t error = 0;  // the value is 0 then
    ORX_DATATYPE type = 0;
    ORX_VARIANT value{};
};

NumberLiteral readNumberLiteral(std::string_view text, const International& settings);
