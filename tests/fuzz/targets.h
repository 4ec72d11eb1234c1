#pragma once

#include <cstddef>
#include <cstdint>

// Whatever the bytes are, the engine stays sound: no crash, no hang, nothing left in memory. What can run
// does, for a limited number of statements.

void orxFuzzCompiler(const uint8_t* source, size_t size);
void orxFuzzModule(const uint8_t* module, size_t size);
