#pragma once

#include <string>

// Converts a procedure file of version 3.1 to a macro, and returns the path that the user has chosen for it.
// Empty: the user cancelled, or a file can't be read or written.
std::string convertProcedure(const std::string& path);
