#pragma once

#include <cstdint>

// Rewrites PUSHA_LOC STORE2/STORE4 and PUSHI_1 ADD_I of one statement into single instructions, in place.
// Gives the new length; a statement whose result would pass 100 bytes stays as it is.
uint32_t optimizeCode(uint8_t* code, uint32_t length);
