#pragma once

#include <functional>
#include <string>

#include "reporting/databases/value.h"

namespace reporting {

// Writes a value by a number format of macros: 1234.5 by "#,##0.00" is "1,234.50". The program has it from
// the macro engine.
using ValueFormatter = std::function<std::string(const Value& value, const std::string& format)>;

}  // namespace reporting
