#pragma once

#include <array>
#include <initializer_list>

#include "core/codes/opcodes.h"
#include "core/memory/cells.h"
#include "core/memory/layout.h"
#include "core/orx.h"
#include "interp/code/instruction.h"

class Interpreter;

// The working stack and the operands of an instruction.
class Stack {
public:
    Stack(Interpreter& interpreter, uint8_t* frame, const Instruction* instruction, const uint8_t* pcode)
        : interpreter(interpreter),
          instruction(instruction),
          frame(frame),
          top(frame + instruction->b),
          operands(pcode + instruction->c) {}

    uint8_t Byte(int offset) const { return operands[offset]; }
    uint16_t Word(int offset = 0) const { return readAt<uint16_t>(operands + offset); }
    int16_t SignedWord(int offset = 0) const { return readAt<int16_t>(operands + offset); }
    uint32_t Long(int offset = 0) const { return readAt<uint32_t>(operands + offset); }
    uint16_t OperandsOffset() const { return uint16_t(instruction->c); }  // in the p-code

    template <typename T>
    T Pop() {
        top -= roundToCells(sizeof(T));
        return readAt<T>(top);
    }
    template <typename T = void>
    T* PopAddress() {
        return orxAddressIn<T>(Pop<uint32_t>());
    }
    template <typename T = void>
    T* TopAddress() const {
        return readAddress<T>(top - cellSize);
    }
    template <typename T>
    T* Top() const {
        return reinterpret_cast<T*>(top - sizeof(T));
    }
    template <typename T>
    void Push(std::type_identity_t<T> value) {
        writeAt<T>(top, value);
        top += roundToCells(sizeof(T));
    }
    void PushAddress(const void* address) { Push<uint32_t>(orxCellOf(address)); }

    // An item of the procedure's frame.
    template <typename T = void>
    T* Frame(int offset) const {
        return reinterpret_cast<T*>(frame + offset);
    }

    // The next instruction for the present stack.
    const Instruction* GoOnBehind(int operandBytes) const;
    // The descriptor in the frame at the offset in an operand.
    ORX_DESCR& Descriptor(int operandOffset = 0) const;

    Interpreter& interpreter;
    const Instruction* const instruction;
    uint8_t* const frame;
    uint8_t* top;
    const uint8_t* const operands;
};

// The place of an instruction's result.
enum class ResultPlace : uint8_t {
    Stack,
    Descriptor,    // a descriptor of the frame, whose address it pushes
    Variable,      // a variable of the frame, whose address it pushes
    VariantValue,  // a Variant of the frame, whose value it pushes
    Unknown,       // only the run shows how much is left on the stack
};

// An instruction that is executed by a function outside of the interpreter loop. It may throw an orxError.
struct Routine {
    Opcode opcode{};
    uint8_t pops = 0;    // cells
    uint8_t pushes = 0;  // cells, when the result stands on the stack
    void (*run)(Stack& stack) = nullptr;
    // In place of `run` for instructions that jump or end the procedure. Returns the next instruction.
    const Instruction* (*control)(Stack& stack) = nullptr;
    ResultPlace result = ResultPlace::Stack;
    uint8_t resultOperand = 0;  // the offset of the operand for the result's place
    bool jumps = false;         // the jumps that it decides about stand behind it
};

// Adds instructions to the table when the library is loaded.
class Routines {
public:
    Routines(std::initializer_list<Routine> family);

    // Null: the loop executes the instruction itself, or the opcode is unknown.
    static const Routine* Find(Opcode opcode) {
        if (uint16_t(opcode) >= opcodeCount) return nullptr;
        const Routine& routine = table[uint16_t(opcode)];
        return routine.run || routine.control ? &routine : nullptr;
    }
    static const Routine& Of(const Instruction& instruction) { return table[size_t(instruction.a)]; }

private:
    static inline constinit std::array<Routine, opcodeCount> table{};
};
