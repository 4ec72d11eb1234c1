#pragma once

#include <memory>
#include <string>

#include "reporting/files/universe_file.h"

// Opens a universe without a display. Asks for its reading password on the terminal, and throws a
// runtime_error for a wrong one.
std::unique_ptr<reporting::UniverseFile> openUniverseOnConsole(const std::string& path);

void tellOnConsole(const std::string& problem);

// Throws a runtime_error if the output can't be written.
void printResult(const std::string& text);
