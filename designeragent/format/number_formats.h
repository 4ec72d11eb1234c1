#pragma once

#include <string>
#include <vector>

// The number formats that the user has to choose from: usual ones, then those that were typed before.
std::vector<std::string> knownNumberFormats();

// Keeps a format in the user's settings unless it is known.
void rememberNumberFormat(const std::string& format);
