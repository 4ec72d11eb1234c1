#pragma once

#include <cstdint>

// One step of prepared code. Offsets are bytes from the frame pointer unless the operation says otherwise; a
// jump counts instructions from the one that jumps.
struct alignas(16) orxInstruction {
    int32_t handler;  // where the loop's code for the operation lies
    int32_t a, b, c;
};
static_assert(sizeof(orxInstruction) == 16);
