#pragma once

#include <array>

#include "core/codes/opcodes.h"

// The effect of each instruction on the working stack, as opcode_effects.inc describes it. Null for those
// that rewrite themselves into others.
inline constexpr auto orxOpcodeEffects = [] {
    using enum orxOpcode;
    std::array<const char*, orxOpcodeCount> effects{};
#define ORX_EFFECT(effect, ...) \
    for (orxOpcode opcode : {__VA_ARGS__}) effects[uint16_t(opcode)] = effect;
#include "core/codes/opcode_effects.inc"
    return effects;
}();

static_assert(
    [] {
        for (const orxOpcodeRow& row : orxOpcodeTable) {
            bool isPlain = orxPlainForm(orxOpcode(row.number)) == orxOpcode(row.number);
            if (isPlain != (orxOpcodeEffects[row.number] != nullptr)) return false;
        }
        return true;
    }(),
    "every instruction that runs as it is has one effect");
