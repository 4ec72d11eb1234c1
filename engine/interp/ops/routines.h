#pragma once

#include <array>
#include <initializer_list>

#include "core/codes/opcodes.h"
#include "core/memory/cells.h"
#include "core/memory/layout.h"
#include "core/orx.h"
#include "interp/code/instruction.h"

class orxInterpreter;

// The working stack as an instruction finds it, with the instruction's operands.
class orxStack {
public:
    orxStack(orxInterpreter& interpreter, uint8_t* frame, const orxInstruction* instruction,
             const uint8_t* pcode)
        : interpreter(interpreter),
          instruction(instruction),
          frame(frame),
          top(frame + instruction->b),
          operands(pcode + instruction->c) {}

    uint8_t Byte(int offset) const { return operands[offset]; }
    uint16_t Word(int offset = 0) const { return orxRead<uint16_t>(operands + offset); }
    int16_t SignedWord(int offset = 0) const { return orxRead<int16_t>(operands + offset); }
    uint32_t Long(int offset = 0) const { return orxRead<uint32_t>(operands + offset); }
    uint16_t OperandsOffset() const { return uint16_t(instruction->c); }  // in the p-code

    template <typename T>
    T Pop() {
        top -= orxRoundToCells(sizeof(T));
        return orxRead<T>(top);
    }
    template <typename T = void>
    T* PopAddress() {
        return orxAddressIn<T>(Pop<uint32_t>());
    }
    template <typename T = void>
    T* TopAddress() const {
        return orxReadAddress<T>(top - orxCellSize);
    }
    template <typename T>
    T* Top() const {
        return reinterpret_cast<T*>(top - sizeof(T));
    }
    template <typename T>
    void Push(std::type_identity_t<T> value) {
        orxWrite<T>(top, value);
        top += orxRoundToCells(sizeof(T));
    }
    void PushAddress(const void* address) { Push<uint32_t>(orxCellOf(address)); }

    // An item of the procedure's frame.
    template <typename T = void>
    T* Frame(int offset) const {
        return reinterpret_cast<T*>(frame + offset);
    }

    // The instruction behind this one, with the stack as it is now.
    const orxInstruction* GoOnBehind(int operandBytes) const;
    // The descriptor of the frame that an operand names.
    ORX_DESCR& Descriptor(int operandOffset = 0) const;

    orxInterpreter& interpreter;
    const orxInstruction* const instruction;
    uint8_t* const frame;
    uint8_t* top;
    const uint8_t* const operands;
};

// Where an instruction leaves its result.
enum class orxResultPlace : uint8_t {
    Stack,
    Descriptor,    // a descriptor of the frame, whose address it pushes
    Variable,      // a variable of the frame, whose address it pushes
    VariantValue,  // a Variant of the frame, whose value it pushes
    Unknown,       // only the run shows how much is left on the stack
};

// An instruction that the loop leaves to a function of its own, as macros spend little time in it. Either
// kind may throw an orxError.
struct orxRoutine {
    orxOpcode opcode{};
    uint8_t pops = 0;    // cells
    uint8_t pushes = 0;  // cells, when the result stands on the stack
    void (*run)(orxStack& stack) = nullptr;
    // In place of `run`, for those that may end the procedure or go on elsewhere: gives the next instruction.
    const orxInstruction* (*control)(orxStack& stack) = nullptr;
    orxResultPlace result = orxResultPlace::Stack;
    uint8_t resultOperand = 0;  // offset of the operand that names the result's place
    bool jumps = false;         // the jumps that it decides about stand behind it
};

// Each family of instructions enters its own when the library loads.
class orxRoutines {
public:
    orxRoutines(std::initializer_list<orxRoutine> family);

    // Null for instructions that need none, and for numbers that no instruction has.
    static const orxRoutine* Find(orxOpcode opcode) {
        if (uint16_t(opcode) >= orxOpcodeCount) return nullptr;
        const orxRoutine& routine = table[uint16_t(opcode)];
        return routine.run || routine.control ? &routine : nullptr;
    }
    static const orxRoutine& Of(const orxInstruction& instruction) { return table[size_t(instruction.a)]; }

private:
    static inline constinit std::array<orxRoutine, orxOpcodeCount> table{};
};
