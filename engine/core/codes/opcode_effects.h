#pragma once

#include <array>

#include "core/codes/opcodes.h"

// The effect of each instruction on the working stack, in the notation of opcode_effects.inc. Null for
// instructions that replace themselves by others.
inline constexpr auto opcodeEffects = [] {
    using enum Opcode;
    std::array<const char*, opcodeCount> effects{};
#define ORX_EFFECT(effect, ...) \
    for (Opcode opcode : {__VA_ARGS__}) effects[uint16_t(opcode)] = effect;
#include "core/codes/opcode_effects.inc"
    return effects;
}();

static_assert(
    [] {
        for (const OpcodeRow& row : opcodeTable) {
            bool isPlain = plainForm(Opcode(row.number)) == Opcode(row.number);
            if (isPlain != (opcodeEffects[row.number] != nullptr)) return false;
        }
        return true;
    }(),
    "every instruction that runs as it is has one effect");
