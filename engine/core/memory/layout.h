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

class orxLock;

// What an object variable, a by-reference object parameter and an object temporary of a frame hold.
struct orxObjectCell {
    static constexpr std::uint16_t createOnFirstUse = 0x8000;

    orxRef<void> object;
    std::uint16_t classHandle;
    std::uint16_t reserved;
};
static_assert(sizeof(orxObjectCell) == 8);

// Pushed by every call: where the caller goes on.
struct orxCallRecord {
    orxRef<void> object;
    std::int32_t module;
    std::uint16_t procedure;
    std::uint16_t returnOffset;
    std::uint16_t lineOffset;
    std::uint16_t reserved;
};
static_assert(sizeof(orxCallRecord) == 16);

// Header of a procedure's frame. The frame pointer addresses the first local, just behind the header.
struct orxFrame {
    static constexpr std::uint16_t noHandler = 0x7fff;
    static constexpr std::uint16_t resumeNext = 0x7ffe;
    static constexpr std::uint16_t firstReservedHandler = 0x7ff9;

    std::uint16_t handlerOffset;
    std::uint16_t statementOffset;
    std::uint16_t handlerActive;
    std::uint16_t reserved;
    orxRef<std::uint8_t> statementBase;
    orxRef<void> outputRecord;
    orxRef<std::uint8_t> previousFrame;
    orxRef<orxRef<orxLock>> lockList;
    std::uint16_t argumentBytes;
    std::uint16_t descriptorTemporaries;
    std::uint16_t temporariesListBytes;
    std::uint16_t reservedEnd;
};
inline constexpr int orxFrameHeaderSize = 32;
static_assert(sizeof(orxFrame) == orxFrameHeaderSize);

inline orxFrame* orxFrameOf(void* framePointer) {
    return static_cast<orxFrame*>(framePointer) - 1;
}

inline orxCallRecord* orxCallRecordOf(void* framePointer) {
    return reinterpret_cast<orxCallRecord*>(orxFrameOf(framePointer)) - 1;
}

// Offsets from the frame pointer. Arguments are counted from 0; a Function's result lies below them all.
constexpr int orxArgumentOffset(int argument) {
    return -(orxFrameHeaderSize + int{sizeof(orxCallRecord)} + orxCellSize) - orxCellSize * argument;
}
constexpr int orxResultOffset(int argumentCount, int resultSize) {
    return orxArgumentOffset(argumentCount - 1) - orxRoundToCells(resultSize);
}
static_assert(orxArgumentOffset(0) == -52 && orxResultOffset(0, 2) == -52);

inline constexpr int orxLocksInList = 32;
inline constexpr int orxLockListSize = orxLocksInList * orxCellSize;

// One value that a statement made and that is released when the next one begins.
struct orxTempEntry {
    orxRef<void> value;
    std::uint16_t classHandle;
    std::uint16_t kind;
};
static_assert(sizeof(orxTempEntry) == 8);

inline constexpr int orxTempListHeaderSize = orxCellSize;  // the count; entries follow

// Evaluation stack of a script thread. Room beyond a new frame is always kept for working values.
inline constexpr int orxEvaluationStackSize = 65536;
inline constexpr int orxFrameReserve = 256;
