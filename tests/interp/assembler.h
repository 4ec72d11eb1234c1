#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

// P-code from text: one instruction a line, its name as in listings, then its operands. A line "name:" is a
// label, which jumps name. ON_GOTO takes labels and MAKE_LOCKLIST lock selectors, as many as it needs. A name
// that is a number stands for itself. Text behind ';' is left out. Throws std::invalid_argument with the line
// that it can't read.
std::vector<uint8_t> assemble(std::string_view source);
