#pragma once

#include <string>
#include <vector>

// Prints the description of a universe, with the sections that the user's options choose: FILE [FILE.pdf].
// Returns the exit status: 0, or 2 when the universe can't be read or the PDF can't be written.
int describeUniverseFile(std::vector<std::string> arguments);
