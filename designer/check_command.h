#pragma once

#include <string>
#include <vector>

// Prints what an integrity check finds in the universe: FILE [--thorough]. Gives the exit status: 0 when
// nothing is wrong, 1 when something is, 2 when the universe or its database can't be read.
int checkUniverseFile(const std::vector<std::string>& arguments);
