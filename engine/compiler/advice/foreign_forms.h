#pragma once

#include <string>
#include <string_view>

#include "compiler/advice/reading_stop.h"

// What to write in place of forms of other dialects and of common mistakes. Empty for other source text.

std::string adviceOnForeignForm(const ReadingStop& stop, std::string_view line);
std::string adviceOnForeignCharacter(char unknown);
std::string adviceOnCall(std::string_view line);  // whose arguments lack their parentheses
std::string adviceOnParentheses(std::string_view function);
bool beginsForeignRemark(std::string_view line);
inline constexpr char adviceOnRemarks[] = "a remark begins with an apostrophe (')";
inline constexpr char adviceOnBareArguments[] = "arguments stand without parentheses here, or behind Call";
