#pragma once

#include <deque>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "compiler/compiler_part.h"
#include "compiler/emit/operand.h"
#include "core/codes/opcodes.h"

// Jumps and labels of the procedure being compiled. A jump is known by the offset of its operand word.
class Jumps : public CompilerPart {
public:
    static constexpr int32_t noJump = -1;

    using CompilerPart::CompilerPart;

    // noJump when a constant condition makes the jump unnecessary. The condition may be null.
    int32_t EmitJump(Operand* condition, Opcode opcode);
    void PatchJump(int32_t jump, uint16_t target);

    void EmitJumpToLabel(Operand* condition, Opcode opcode, std::string_view label);
    void EmitJumpToNumberedLabel(Operand* condition, Opcode opcode, int32_t label);
    void JumpToLabel(int32_t jump, std::string_view label);  // patches now, or when the label is defined
    void DefineLabel(std::string_view label, uint16_t position);
    void DefineNumberedLabel(int32_t label, uint16_t position);

    int32_t NextLabelNumber() { return ++lastNumber; }
    void EndProcedure();  // reports the labels that are missing and forgets all

private:
    struct Label {
        std::string name;                // as first written; empty for a numbered one
        uint32_t firstLine = 0;          // Scanner::LinesRead
        int32_t position = -1;           // -1: not defined yet
        std::vector<int32_t> pending{};  // jumps to it until then
    };
    Label& Find(std::string_view name);
    void JumpTo(Label& label, int32_t jump);
    void Define(Label& label, uint16_t position);

    std::deque<Label> named;  // in the order of their first mention
    std::unordered_map<int32_t, Label> numbered;
    int32_t lastNumber = 0;
};
