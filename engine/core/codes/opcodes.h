#pragma once

#include <array>
#include <cstdint>

// The p-code instruction set. An instruction is a 16-bit opcode word, then its operands byte for byte.

// What follows the opcode word. The numbers are the classes by which listings print operands.
enum class orxOperandClass : uint8_t {
    StatementLine,  // source line of the statement, counted from the procedure's first line
    Word,
    BuiltinId,  // a word, listed by the routine's name
    Long,
    WordLong,
    Double,
    Currency,
    ThreeWords,
    TwoBytes,
    TwoWords,
    FourWords,
    TwoBytesTwoWords,
    Jump,       // signed word, counted from the byte behind it
    JumpTable,  // length word (itself and the jumps), then the jumps
    ThreeWordsJump,
    FourWordsJump,
    LockList,  // length word (the whole instruction), then one byte for each lock, padded to even
    None,
    SkippedByte,  // one byte that listings leave out
};

enum class orxOpcode : uint16_t {
#define ORX_OPCODE(number, name, operands) name = number,
#include "core/codes/opcode_table.inc"
};

// Lock operands below these values number an entry of the frame's lock list.
enum class orxLockSelector : uint8_t { None = 253, ModuleData = 254, Globals = 255 };

struct orxOpcodeRow {
    uint16_t number;
    const char* name;
    orxOperandClass operands;
};

inline constexpr orxOpcodeRow orxOpcodeTable[] = {
#define ORX_OPCODE(number, name, operands) {number, #name, orxOperandClass::operands},
#define ORX_OPCODE_NAMED(number, name, text, operands) {number, text, orxOperandClass::operands},
#include "core/codes/opcode_table.inc"
};

inline constexpr uint16_t orxOpcodeCount = std::size(orxOpcodeTable);

static_assert(
    [] {
        for (uint16_t number = 0; number < orxOpcodeCount; number++)
            if (orxOpcodeTable[number].number != number) return false;
        return orxOpcodeCount == 406;
    }(),
    "the opcode table has to be dense and in order");

constexpr const char* orxOpcodeName(uint16_t number) {
    return number < orxOpcodeCount ? orxOpcodeTable[number].name : "Illegal OpCode";
}
constexpr const char* orxOpcodeName(orxOpcode opcode) {
    return orxOpcodeName(uint16_t(opcode));
}

constexpr orxOperandClass orxOpcodeOperandClass(uint16_t number) {
    return number < orxOpcodeCount ? orxOpcodeTable[number].operands : orxOperandClass::None;
}
constexpr orxOperandClass orxOpcodeOperandClass(orxOpcode opcode) {
    return orxOpcodeOperandClass(uint16_t(opcode));
}

// The encodings of the operands in order: b byte, w word, d 32 bits, q 8 bytes, j jump. A class whose
// length the code itself tells gives only its length word.
constexpr const char* orxOperandEncodings(orxOperandClass operands) {
    switch (operands) {
        case orxOperandClass::StatementLine:
        case orxOperandClass::Word:
        case orxOperandClass::BuiltinId:
        case orxOperandClass::JumpTable:
        case orxOperandClass::LockList: return "w";
        case orxOperandClass::Long: return "d";
        case orxOperandClass::WordLong: return "wd";
        case orxOperandClass::Double:
        case orxOperandClass::Currency: return "q";
        case orxOperandClass::ThreeWords: return "www";
        case orxOperandClass::TwoBytes: return "bb";
        case orxOperandClass::TwoWords: return "ww";
        case orxOperandClass::FourWords: return "wwww";
        case orxOperandClass::TwoBytesTwoWords: return "bbww";
        case orxOperandClass::Jump: return "j";
        case orxOperandClass::ThreeWordsJump: return "wwwj";
        case orxOperandClass::FourWordsJump: return "wwwwj";
        case orxOperandClass::None: return "";
        case orxOperandClass::SkippedByte: return "b";
    }
    return "";
}

constexpr bool orxHasVariableLength(uint16_t number) {
    return number == uint16_t(orxOpcode::ON_GOTO) || number == uint16_t(orxOpcode::MAKE_LOCKLIST);
}

namespace orxOpcodeDetail {
constexpr uint8_t fixedLength(uint16_t number) {
    uint8_t length = 2;
    for (const char* kind = orxOperandEncodings(orxOpcodeTable[number].operands); *kind; kind++)
        length += *kind == 'b' ? 1 : *kind == 'd' ? 4 : *kind == 'q' ? 8 : 2;
    return length;
}

inline constexpr auto lengths = [] {
    std::array<uint8_t, orxOpcodeCount> table{};
    for (uint16_t number = 0; number < orxOpcodeCount; number++) table[number] = fixedLength(number);
    return table;
}();
}  // namespace orxOpcodeDetail

// Bytes of an instruction with its opcode word; of ON_GOTO and MAKE_LOCKLIST only the part before the list.
constexpr uint32_t orxOpcodeLength(uint16_t number) {
    return number < orxOpcodeCount ? orxOpcodeDetail::lengths[number] : 2;
}
constexpr uint32_t orxOpcodeLength(orxOpcode opcode) {
    return orxOpcodeLength(uint16_t(opcode));
}

// Bytes of the instruction that begins at `code`, at least 2, so a walk always ends. `available` bytes may be
// read; a result above it means that the code is cut off inside this instruction.
constexpr uint32_t orxInstructionLength(const uint8_t* code, uint32_t available) {
    if (available < 2) return 2;
    uint16_t number = uint16_t(code[0] | code[1] << 8);
    if (!orxHasVariableLength(number) || available < 4) return orxOpcodeLength(number);
    uint32_t stored = uint32_t(code[2] | code[3] << 8);
    if (number == uint16_t(orxOpcode::ON_GOTO)) stored += 2;
    stored += stored & 1;
    return stored < 4 ? 4 : stored;
}
