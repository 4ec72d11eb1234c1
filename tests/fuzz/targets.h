#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

#include "core/orx.h"

// Whatever the bytes are, the engine stays sound: no crash, no hang, nothing left in memory.

// What compiles runs, for a limited number of statements.
void fuzzCompiler(const uint8_t* source, size_t size);
// What loads runs in the same way. Gives the error that its Main ended with.
ORX_ERROR fuzzModule(const uint8_t* module, size_t size);

// A module to start from, without the checksum that keeps changed ones out. Empty when it can't be compiled.
std::string compileForFuzzing(const std::string& source, const char* options);
