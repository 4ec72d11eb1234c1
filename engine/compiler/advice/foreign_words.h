#pragma once

#include <string_view>

// What to write in place of words that other dialects have. Empty for all other words.

const char* adviceOnForeignFunction(std::string_view name);
const char* adviceOnForeignOperator(std::string_view name);
const char* adviceOnForeignType(std::string_view name);
const char* adviceOnForeignConstant(std::string_view name);
// Of a line, up to where reading stopped.
const char* adviceOnForeignStatement(std::string_view line);

// Without the value of such a constant a message box just lacks its icon, so that macros can do with it.
bool isSparedConstant(std::string_view name);
