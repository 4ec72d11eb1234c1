#pragma once

#include <string>
#include <vector>

// Prints the result of an integrity check: FILE [--thorough]. Returns the exit status: 0 without faults, 1
// with faults, 2 when the universe or its database can't be read.
int checkUniverseFile(const std::vector<std::string>& arguments);
