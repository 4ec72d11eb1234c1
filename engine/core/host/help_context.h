#pragma once

#include <cstdint>

// The topic of the language help that explains a word, in any letter case; 0 when there is none. A word with
// "(" behind it means the function of that name.
uint32_t orxHelpContext(const char* keyword);
