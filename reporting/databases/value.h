#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <variant>

#include "reporting/databases/date_time.h"

namespace reporting {

// A cell of a result, or the value of a formula: missing, true or false, an integer, another number, a date,
// or a text in UTF-8.
using Value = std::variant<std::monostate, bool, std::int64_t, double, DateTime, std::string>;

inline bool isMissing(const Value& value) {
    return std::holds_alternative<std::monostate>(value);
}

Value numberValue(double number);  // an integer if possible

// Reads a number with "." and without grouping. Missing: the text is no number.
Value parseNumber(std::string_view text);

// A value as error messages quote it, shortened if it is long.
std::string shownValue(std::string_view text);

// The number with "." and without grouping: 1.1, 1000000, 1e+30.
std::string toText(double number);

// As exports show it: a missing value is empty, true is -1 and false is 0.
std::string toText(const Value& value);

}  // namespace reporting
