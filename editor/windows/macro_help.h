#pragma once

#include <vector>

#include "windows/help/help_book.h"

// The books about the editor and about the language of macros.
std::vector<HelpBook> macroHelp();
