#include "core/codes/builtins.h"

#include <utility>

// The routines enter themselves.
template <uint16_t... ids>
static constexpr auto MakeEntries(std::integer_sequence<uint16_t, ids...>) {
    return std::to_array<orxBuiltinEntry>(
        {{nullptr, orxBuiltinTable[ids].argumentBytes, orxBuiltinTable[ids].resultType}...});
}

constinit std::array<orxBuiltinEntry, orxBuiltinCount> orxBuiltinEntries =
    MakeEntries(std::make_integer_sequence<uint16_t, orxBuiltinCount>{});

static thread_local uint32_t failedBuiltin = orxNoBuiltin;

uint32_t orxTakeFailedBuiltin() {
    return std::exchange(failedBuiltin, orxNoBuiltin);
}

void orxNoteFailedBuiltin(uint32_t id) {
    failedBuiltin = id;
}
