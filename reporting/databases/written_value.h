#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "reporting/databases/result_column.h"

namespace reporting {

// A value as exports show it. Numbers keep all digits from the database, even if a double can't hold them.
std::string writtenValue(const ResultColumn& column, std::size_t row);

// Whether a value is an integer with more than the 15 digits that macros and spreadsheets show. They would
// change the last digits, which matters in the number of a patient or an account.
bool isLongNumber(const Value& value);
bool isLongNumber(const ResultColumn& column, std::size_t row);

// Whether a date in the column has a fraction of a second.
bool hasFractions(const ResultColumn& column);

// The text of a number without trailing zeros, if it has digits that a double can't hold; else empty.
std::string digitsBeyondDouble(std::string_view text, const Value& number);

}  // namespace reporting
