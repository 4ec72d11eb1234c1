#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>

// The p-code instruction set. An instruction is a 16-bit opcode word, then its operands byte for byte.

// What an operand means. All are 16 bits wide unless said otherwise.
enum class OperandKind : uint8_t {
    Value,             // a number that refers to nothing
    Line,              // of the source, counted from the procedure's first line
    Frame,             // signed offset from the frame pointer
    Parameter,         // the same, of an argument's slot, which holds the argument's address
    Descriptor,        // offset among the frame's descriptors
    ModuleData,        // offset in the module's data
    ModuleDescriptor,  // offset among the descriptors of the module's data
    Global,            // number in the module's list of Globals, from 1
    Member,            // offset in a record
    RecordOffset,  // offset in the Record Offset pool, where the member's offset or the record's size stands
    Constant,      // offset in the Constant Data pool
    LongConstant,  // the same in 32 bits
    DataTypes,     // offset in the DataType pool
    CallItem,      // offset in the Size Vector pool
    Type,          // number of a record type or class in the module
    Procedure,
    ExternalProcedure,
    ExternalModule,
    Reference,  // row of the module's references to native routines
    Builtin,
    Lock,      // LockSelector, or a row of the frame's lock list
    LockByte,  // the same in 8 bits
    Jump,      // signed distance from the byte behind it
    Handler,   // a jump, or a value that stands for a way to go on
    Unused,
    Byte,         // 8 bits
    SkippedByte,  // 8 bits that listings leave out
    Long,         // 32 bits
    Double,       // 64 bits
    Currency,     // 64 bits
    JumpTable,    // length of itself and the jumps behind it, in bytes
    LockList,     // length of the whole instruction; one byte for each lock follows, padded to even
};

constexpr uint8_t operandWidth(OperandKind kind) {
    switch (kind) {
        case OperandKind::Byte:
        case OperandKind::SkippedByte:
        case OperandKind::LockByte: return 1;
        case OperandKind::Long:
        case OperandKind::LongConstant: return 4;
        case OperandKind::Double:
        case OperandKind::Currency: return 8;
        default: return 2;
    }
}

enum class Opcode : uint16_t {
#define ORX_OPCODE(number, name, ...) name = number,
#include "core/codes/opcode_table.inc"
};

// Lock operands below these values number a row of the frame's lock list.
enum class LockSelector : uint8_t { None = 253, ModuleData = 254, Globals = 255 };

// An instruction's operands in their order, for range-based loops.
class OperandKinds {
public:
    constexpr OperandKinds(std::initializer_list<OperandKind> operands) {
        for (OperandKind operand : operands) kinds[count++] = operand;
    }
    constexpr const OperandKind* begin() const { return kinds; }
    constexpr const OperandKind* end() const { return kinds + count; }

private:
    OperandKind kinds[5]{};
    uint8_t count = 0;
};

struct OpcodeRow {
    uint16_t number;
    const char* name;
    OperandKinds operands;
};

inline constexpr auto opcodeTable = [] {
    using enum OperandKind;
    return std::to_array<OpcodeRow>({
#define ORX_OPCODE(number, name, ...) {number, #name, {__VA_ARGS__}},
#define ORX_OPCODE_NAMED(number, name, text, ...) {number, text, {__VA_ARGS__}},
#include "core/codes/opcode_table.inc"
    });
}();

inline constexpr uint16_t opcodeCount = opcodeTable.size();

static_assert(
    [] {
        for (uint16_t number = 0; number < opcodeCount; number++)
            if (opcodeTable[number].number != number) return false;
        return opcodeCount == 413;
    }(),
    "the opcode table has to be dense and in order");

constexpr const char* opcodeName(uint16_t number) {
    return number < opcodeCount ? opcodeTable[number].name : "Illegal OpCode";
}
constexpr const char* opcodeName(Opcode opcode) {
    return opcodeName(uint16_t(opcode));
}

constexpr OperandKinds opcodeOperands(uint16_t number) {
    return number < opcodeCount ? opcodeTable[number].operands : OperandKinds{};
}
constexpr OperandKinds opcodeOperands(Opcode opcode) {
    return opcodeOperands(uint16_t(opcode));
}

inline constexpr auto opcodeLengths = [] {
    std::array<uint8_t, opcodeCount> lengths{};
    for (const OpcodeRow& row : opcodeTable) {
        lengths[row.number] = 2;
        for (OperandKind operand : row.operands) lengths[row.number] += operandWidth(operand);
    }
    return lengths;
}();

// Bytes of an instruction with its opcode word; of ON_GOTO and MAKE_LOCKLIST only the part before the list.
constexpr uint32_t opcodeLength(uint16_t number) {
    return number < opcodeCount ? opcodeLengths[number] : 2;
}
constexpr uint32_t opcodeLength(Opcode opcode) {
    return opcodeLength(uint16_t(opcode));
}

// Bytes of the instruction that begins at `code`, at least 2, so a walk always ends. `available` bytes may be
// read; a result above it means that the code is cut off inside this instruction.
constexpr uint32_t instructionLength(const uint8_t* code, uint32_t available) {
    if (available < 2) return 2;
    uint16_t number = uint16_t(code[0] | code[1] << 8);
    bool jumpTable = number == uint16_t(Opcode::ON_GOTO);
    if (available < 4 || (!jumpTable && number != uint16_t(Opcode::MAKE_LOCKLIST)))
        return opcodeLength(number);
    uint32_t length = uint32_t(code[2] | code[3] << 8) + (jumpTable ? 2 : 0);
    length += length & 1;
    return length < 4 ? 4 : length;
}

// Instructions with a RecordOffset operand other than COPY_REC rewrite themselves, when they first run, into
// these, which have the offset itself in its place.
constexpr Opcode plainForm(Opcode opcode) {
    using enum Opcode;
    switch (opcode) {
        case PUSHA_LOC_RECOFF: return PUSHA_LOC;
        case PUSHA_MD_RECOFF: return PUSHA_MD;
        case PUSH_LOC2_RECOFF: return PUSH_LOC2;
        case PUSH_MD2_RECOFF: return PUSH_MD2;
        case PUSH_GLOBAL2_MEM_RECOFF: return PUSH_GLOBAL2_MEM;
        case PUSH_LOC4_RECOFF: return PUSH_LOC4;
        case PUSH_MD4_RECOFF: return PUSH_MD4;
        case PUSH_GLOBAL4_MEM_RECOFF: return PUSH_GLOBAL4_MEM;
        case PUSH4_NONULL_LOC_RECOFF: return PUSH4_NONULL_LOC;
        case PUSH4_NONULL_MD_RECOFF: return PUSH4_NONULL_MD;
        case PUSH4_NONULL_GLOBAL_RECOFF: return PUSH4_NONULL_GLOBAL_MEM;
        case PUSH4_NEW_LOC_RECOFF: return PUSH4_NEW_LOC;
        case PUSH4_NEW_MD_RECOFF: return PUSH4_NEW_MD;
        case PUSH4_NEW_GLOBAL_RECOFF: return PUSH4_NEW_GLOBAL_MEM;
        case PUSH_LOC8_RECOFF: return PUSH_LOC8;
        case PUSH_MD8_RECOFF: return PUSH_MD8;
        case PUSH_GLOBAL8_MEM_RECOFF: return PUSH_GLOBAL8_MEM;
        case PUSH_LOC_V_RECOFF: return PUSH_LOC_V;
        case PUSH_MD_V_RECOFF: return PUSH_MD_V;
        case PUSH_GLOBALV_MEM_RECOFF: return PUSH_GLOBALV_MEM;
        case PUSHA_TEMP_O_RECOFF: return PUSHA_TEMP_O;
        case ADD_RECOFF: return ADDL_CONST;
        case PUSH_ADDR_MEM_RECOFF: return PUSH_ADDR_MEM;
        case PUSHA_GLOBAL_MEM_RECOFF: return PUSHA_GLOBAL_MEM;
        default: return opcode;
    }
}

static_assert(
    [] {
        for (const OpcodeRow& row : opcodeTable)
            if (opcodeLength(row.number) != opcodeLength(plainForm(Opcode(row.number)))) return false;
        return true;
    }(),
    "an instruction that rewrites itself keeps its length");
