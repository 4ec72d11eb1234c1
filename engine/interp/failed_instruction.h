#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/codes/builtins.h"
#include "core/codes/opcodes.h"
#include "interp/code/prepared_code.h"

struct Activation;
class Interpreter;
struct OperationShape;

// The instruction that raised an error, with its operands and the instruction that would have used its
// result.
class FailedInstruction {
public:
    struct Operand {
        ORX_VARTYPE type;
        std::string shown;             // as messages have it: 50000, "n/a", Null
        std::optional<double> number;  // of a number, also in a text
        std::string name;              // of the variable that it is; empty for other values
    };
    struct Element {
        std::string array;  // its name; empty when it has none
        std::vector<ORX_BOUNDS> bounds;
        std::vector<int64_t> indices;
    };

    explicit FailedInstruction(Interpreter& stoppedRun);
    void ReadValues();  // fills `operands` and `element`

    Opcode opcode = Opcode::NOP;  // NOP: the error occurred between two instructions
    Opcode taker = Opcode::NOP;
    uint32_t builtin = noBuiltin;        // that it calls
    uint32_t takingBuiltin = noBuiltin;  // that was to take its result
    std::vector<Operand> operands;
    Element element;              // that it looks for
    const char decimalSeparator;  // of the settings

private:
    bool Find();
    bool IsRoutine() const;
    void ReadShape(const OperationShape& shape);
    void ReadStack();
    void ReadElement(const void* array, std::vector<int64_t> indices);
    void Add(const ORX_VARIANT& value, const void* place);
    void AddValue(ORX_VARTYPE type, const uint8_t* place);
    void AddText(const ORX_DESCR& text);
    const uint8_t* AddressIn(const OperationShape& shape, const Instruction& of) const;
    std::string NameOf(const uint8_t* place) const;

    Interpreter& run;
    const Activation& running;
    const Instruction* const instruction;
    const PreparedCode::Block* block = nullptr;
    size_t index = 0;  // in the block
};
