#pragma once

#include <cstdint>
#include <string>

// The name that macros have for a built-in routine; empty for noBuiltin and for one that several statements
// use.
std::string writtenName(uint32_t builtin);
