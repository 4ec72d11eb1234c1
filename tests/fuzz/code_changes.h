#pragma once

#include <cstddef>
#include <cstdint>

// Changes an instruction of a module's p-code into another one that a compiler could have written there: with
// another opcode or operand, or in another place. Changes of bytes alone seldom get that far. Does nothing to
// what is no module.
void changeCode(uint8_t* module, size_t size, unsigned seed);
