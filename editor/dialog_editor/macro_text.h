#pragma once

#include <optional>
#include <string>
#include <string_view>

// The syntax of macros, as far as dialogs need it.

bool belongsToWord(char character);
bool isName(std::string_view text);

// The first statement of a text, with everything masked that could be taken for a separator: texts and commas
// in parentheses become "x", comments and line continuations become blanks.
std::string maskedStatement(std::string_view text);

std::string quoted(std::string_view text);
// The value of a literal, or of several that are joined by tabs. Nothing: another expression.
std::optional<std::string> unquoted(std::string_view written);
