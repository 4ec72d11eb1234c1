#pragma once

#include <string>

// Makes a macro of a procedure file of version 3.1, in a file that the user chooses. Gives its path; empty:
// the user chose none, or a file can't be read or written.
std::string convertProcedure(const std::string& path);
