#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <variant>

#include "reporting/databases/date_time.h"

namespace reporting {

// One cell of a result, or what a formula gives: missing, true or false, a whole number, another number, a
// date, or a text in UTF-8.
using Value = std::variant<std::monostate, bool, std::int64_t, double, DateTime, std::string>;

inline bool isMissing(const Value& value) {
    return std::holds_alternative<std::monostate>(value);
}

Value numberValue(double number);  // whole when it can be

// Reads a number with "." and no grouping. Missing: it is another text.
Value parseNumber(std::string_view text);

// A value from outside as messages quote it: its beginning, when it is long.
std::string shownValue(std::string_view text);

// The number as it is, with "." and no grouping: 1.1, 1000000, 1e+30.
std::string toText(double number);

// As exports show it: a missing value is empty, truth is -1 or 0.
std::string toText(const Value& value);

}  // namespace reporting
