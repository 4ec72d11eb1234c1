#pragma once

#include <string>
#include <string_view>

// "Left(string, length)": each form on a line. Empty: no function of the language.
std::string functionSyntax(std::string_view name);
