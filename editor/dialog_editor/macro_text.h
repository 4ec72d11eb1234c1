#pragma once

#include <optional>
#include <string>
#include <string_view>

// How macros are written, as far as it matters for their dialogs.

bool belongsToWord(char character);
bool isName(std::string_view text);

// The first statement of a text, up to its end. Only what divides its parts is left: texts and what stands in
// brackets are filled, a comment and the end of a continued line are blank.
std::string maskedStatement(std::string_view text);

std::string quoted(std::string_view text);
// Texts in quotes on one line, with tabs between them. Nothing: another expression.
std::optional<std::string> unquoted(std::string_view written);
