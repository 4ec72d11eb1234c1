#pragma once

#include <memory>
#include <string>

#include "reporting/files/universe_file.h"

// Opens a universe without a display. When it has a password for reading, the terminal is asked for it; a
// wrong one is a runtime_error.
std::unique_ptr<reporting::UniverseFile> openUniverseOnConsole(const std::string& path);

void tellOnConsole(const std::string& problem);

// Throws a runtime_error when it can't be written to its end.
void printResult(const std::string& text);
