#include "core/codes/builtins.h"

#include <utility>

// The routines enter themselves.
template <uint16_t... ids>
static constexpr auto makeEntries(std::integer_sequence<uint16_t, ids...>) {
    return std::to_array<BuiltinEntry>(
        {{nullptr, builtinTable[ids].argumentBytes, builtinTable[ids].resultType}...});
}

constinit std::array<BuiltinEntry, builtinCount> builtinEntries =
    makeEntries(std::make_integer_sequence<uint16_t, builtinCount>{});
