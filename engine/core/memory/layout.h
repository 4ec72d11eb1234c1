#pragma once

#include "core/memory/ref.h"

// Sizes and offsets of the script machine. Compiled modules carry numbers that follow from them, so the
// compiler, the interpreter and the debugging services all take them from here.

inline constexpr int orxCellSize = 4;
inline constexpr int orxDescriptorSize = 8;  // ORX_DESCR
inline constexpr int orxVariantSize = 16;    // ORX_VARIANT

constexpr int orxRoundToCells(int bytes) {
    return (bytes + orxCellSize - 1) & -orxCellSize;
}
constexpr int orxCellsOf(int bytes) {
    return orxRoundToCells(bytes) / orxCellSize;
}

// What an object variable, a by-reference object parameter and an object temporary of a frame hold.
struct orxObjectCell {
    static constexpr std::uint16_t createOnFirstUse = 0x8000;

    orxRef<void> object;
    std::uint16_t classHandle;
    std::uint16_t isTemporary;  // 1: the statement drops the object that is made for it
};
static_assert(sizeof(orxObjectCell) == 8);

// From a caller's stack top to the frame of the procedure that it calls. The frame begins with the locals.
inline constexpr int orxFrameStart = 48;

// Offsets from the frame pointer. Arguments are counted from 0; a Function's result lies below them all.
constexpr int orxArgumentOffset(int argument) {
    return -(orxFrameStart + orxCellSize) - orxCellSize * argument;
}
constexpr int orxResultOffset(int argumentCount, int resultSize) {
    return orxArgumentOffset(argumentCount - 1) - orxRoundToCells(resultSize);
}
static_assert(orxArgumentOffset(0) == -52 && orxResultOffset(0, 2) == -52);

// Operands of ON_ERROR that say what to do in place of naming a label.
inline constexpr std::uint16_t orxOnErrorRaise = 0x7fff;
inline constexpr std::uint16_t orxOnErrorResumeNext = 0x7ffe;
inline constexpr std::uint16_t orxFirstOnErrorMode = 0x7ff9;

// The same of RESUME: it repeats the statement that failed.
inline constexpr std::uint16_t orxResumeRepeats = 0xffff;

// Evaluation stack of a script thread. Room beyond a new frame is always kept for working values.
inline constexpr int orxEvaluationStackSize = 65536;
inline constexpr int orxFrameReserve = 256;
