#pragma once

#include "core/memory/ref.h"

// Sizes and offsets of the script machine. Compiled modules carry numbers that follow from them, so the
// compiler, the interpreter and the debugging services all take them from here.

inline constexpr int cellSize = 4;
inline constexpr int descriptorSize = 8;  // ORX_DESCR
inline constexpr int variantSize = 16;    // ORX_VARIANT

constexpr int roundToCells(int bytes) {
    return (bytes + cellSize - 1) & -cellSize;
}
constexpr int cellsOf(int bytes) {
    return roundToCells(bytes) / cellSize;
}

// What an object variable, a by-reference object parameter and an object temporary of a frame hold.
struct ObjectCell {
    static constexpr std::uint16_t createOnFirstUse = 0x8000;

    orxRef<void> object;
    std::uint16_t classHandle;
    std::uint16_t isTemporary;  // 1: the statement drops the object that is made for it
};
static_assert(sizeof(ObjectCell) == 8);

// From a caller's stack top to the frame of the procedure that it calls. The frame begins with the locals.
inline constexpr int frameStart = 48;

// Offsets from the frame pointer. Arguments are counted from 0; a Function's result lies below them all.
constexpr int argumentOffset(int argument) {
    return -(frameStart + cellSize) - cellSize * argument;
}
constexpr int resultOffset(int argumentCount, int resultSize) {
    return argumentOffset(argumentCount - 1) - roundToCells(resultSize);
}
static_assert(argumentOffset(0) == -52 && resultOffset(0, 2) == -52);

// Operands of ON_ERROR that say what to do in place of naming a label.
inline constexpr std::uint16_t onErrorRaise = 0x7fff;
inline constexpr std::uint16_t onErrorResumeNext = 0x7ffe;
inline constexpr std::uint16_t firstOnErrorMode = 0x7ff9;

// The same of RESUME: it repeats the statement that failed.
inline constexpr std::uint16_t resumeRepeats = 0xffff;

// Evaluation stack of a script thread. Room beyond a new frame is always kept for working values.
inline constexpr int evaluationStackSize = 65536;
inline constexpr int frameReserve = 256;
