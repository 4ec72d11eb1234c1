#pragma once

#include <string>
#include <vector>

// Prints the description of the universe FILE, in the sections that the user's options choose. Gives the exit
// status: 0, or 2 when the universe can't be read.
int describeUniverseFile(const std::vector<std::string>& arguments);
