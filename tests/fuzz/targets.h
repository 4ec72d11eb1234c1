#pragma once

#include <cstddef>
#include <cstdint>

// Whatever the bytes are, the engine stays sound: no crash, no hang, nothing left in memory.

// What compiles runs, for a limited number of statements.
void orxFuzzCompiler(const uint8_t* source, size_t size);
// What loads is made ready to run. Running it would tell nothing: p-code may reach all script memory, and a
// module without a checksum can hold any.
void orxFuzzModule(const uint8_t* module, size_t size);
