#pragma once

#include <vector>

#include "windows/help/help_book.h"

// The books about macros and their editor, in the order in which they are read.
std::vector<HelpBook> macroHelp();
