#pragma once

#include <string>

// The formula of a script with a point in its numbers, whatever sign the user's settings have there: a macro
// joins "[Revenue] > " & 1.5 to [Revenue] > 1,5.
std::string formulaText(const char* formula);
