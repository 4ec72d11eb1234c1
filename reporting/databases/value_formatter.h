#pragma once

#include <functional>
#include <optional>
#include <string>

#include "reporting/databases/value.h"

namespace reporting {

// Writes values for people. The program has it from the macro engine.
struct ValueFormatter {
    // By a number format of macros: 1234.5 by "#,##0.00" is "1,234.50". Nothing: it is no format.
    std::function<std::optional<std::string>(const Value& value, const std::string& format)> byFormat{};
    // A number that has none, with all of its digits: 1234.5 is "1234,5" for many.
    std::function<std::string(std::string number)> withUserSign{};
};

}  // namespace reporting
