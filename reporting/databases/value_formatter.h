#pragma once

#include <functional>
#include <optional>
#include <string>

#include "reporting/databases/value.h"

namespace reporting {

// Formats values for users, by functions of the macro engine.
struct ValueFormatter {
    // Applies a number format of macros: 1234.5 by "#,##0.00" is "1,234.50". Nothing: the format is invalid.
    std::function<std::optional<std::string>(const Value& value, const std::string& format)> byFormat{};
    // For numbers without a format: 1234.5 is "1234,5" with a decimal comma.
    std::function<std::string(std::string number)> withUserSign{};
};

}  // namespace reporting
