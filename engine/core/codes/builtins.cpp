#include "core/codes/builtins.h"

#include <string>
#include <utility>

#include "core/errors/error.h"

namespace {

// Only what needs windows is without a routine.
template <uint16_t id>
[[noreturn]] void RaiseMissing(orxContext&, uint8_t*) {
    constexpr const char* name = orxBuiltinTable[id].name;
    throw orxError(51, std::string(name + (*name == '_')) + " needs a window layer");
}

template <uint16_t... ids>
constexpr auto MakeEntries(std::integer_sequence<uint16_t, ids...>) {
    return std::to_array<orxBuiltinEntry>(
        {{RaiseMissing<ids>, orxBuiltinTable[ids].argumentBytes, orxBuiltinTable[ids].resultType}...});
}

}  // namespace

constinit std::array<orxBuiltinEntry, orxBuiltinCount> orxBuiltinEntries =
    MakeEntries(std::make_integer_sequence<uint16_t, orxBuiltinCount>{});
