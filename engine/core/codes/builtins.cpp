#include "core/codes/builtins.h"

#include <string>
#include <utility>

#include "core/errors/error.h"

namespace {

// Message boxes, dialogs and keystrokes: everything that only a host with windows can do.
constexpr bool NeedsWindows(orxBuiltinId id) {
    using enum orxBuiltinId;
    switch (id) {
        case BeginDialog:
        case EndDialog:
        case Control:
        case ControlArray:
        case Dialog:
        case DialogFunction:
        case InputBox:
        case InputBoxVariant:
        case PasswordBox:
        case PasswordBoxVariant:
        case MsgBox:
        case MsgBoxPrompt:
        case SendKeys:
        case DlgEnd: return true;
        default: return id >= DlgControlID && id <= ToggleDlgVisible;
    }
}

template <uint16_t id>
[[noreturn]] void RaiseMissing(orxContext&, uint8_t*) {
    constexpr const char* name = orxBuiltinTable[id].name;
    throw orxError(51, std::string(name + (*name == '_')) + (NeedsWindows(orxBuiltinId(id))
                                                                 ? " needs a window layer"
                                                                 : " is not available in this version"));
}

template <uint16_t... ids>
constexpr auto MakeEntries(std::integer_sequence<uint16_t, ids...>) {
    return std::to_array<orxBuiltinEntry>(
        {{RaiseMissing<ids>, orxBuiltinTable[ids].argumentBytes, orxBuiltinTable[ids].resultType}...});
}

}  // namespace

constinit std::array<orxBuiltinEntry, orxBuiltinCount> orxBuiltinEntries =
    MakeEntries(std::make_integer_sequence<uint16_t, orxBuiltinCount>{});
