#pragma once

#include <string>

#include "reporting/databases/value.h"

// The value as the routine Format of macros writes it: 1234.5 by "#,##0.00" is "1,234.50". By a format that
// is none, a value stays as it is. For the main thread.
std::string formattedValue(const reporting::Value& value, const std::string& format);
