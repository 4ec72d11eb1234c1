#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "reporting/databases/result_column.h"

namespace reporting {

// A value as exports show it. Numbers keep the digits that the database gave, though computing takes fewer.
std::string writtenValue(const ResultColumn& column, std::size_t row);

// As of a value (long_number.h), also where the database gave more digits than that keeps.
bool isLongNumber(const ResultColumn& column, std::size_t row);

// Whether one of its moments lies within a second.
bool hasFractions(const ResultColumn& column);

// A number's text without needless zeros. Empty: the number itself has all of its digits.
std::string digitsBeyondDouble(std::string_view text, const Value& number);

}  // namespace reporting
