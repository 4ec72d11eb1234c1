#pragma once

#include <string>

// The formula of a script with a decimal point in its numbers. With a decimal comma in the user's settings, a
// macro makes "[Revenue] > 1,5" of "[Revenue] > " & 1.5.
std::string formulaText(const char* formula);
