#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace platform {

enum class ForeignType : uint8_t {
    Nothing,
    Word,  // whole numbers and addresses, widened to 64 bits
    Single,
    Double,
    TwoWords,  // a record of 16 bytes
};

// A value of any of these types. Narrower ones stand at its start.
struct ForeignValue {
    ForeignType type = ForeignType::Nothing;
    alignas(8) uint8_t bytes[16] = {};
};

// Calls a C function whose types are known at run time alone. A variadic function declares the first
// `fixedArguments` of its arguments.
void callForeign(void (*function)(), std::vector<ForeignValue>& arguments, size_t fixedArguments,
                 ForeignValue& result);

}  // namespace platform
