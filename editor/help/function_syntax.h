#pragma once

#include <string>
#include <string_view>

// The forms of a built-in function, such as "Left(string, length)", each on a line. Empty: there is none.
std::string functionSyntax(std::string_view name);
