#include "compiler/emit/jumps.h"

#include <algorithm>

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "platform/letter_case.h"

namespace {

bool isTrueConstant(const ORX_VARIANT& value) {
    return value.type == ORX_VT_LONG ? value.asLong != 0 : value.asInteger != 0;
}

}  // namespace

int32_t Jumps::EmitJump(Operand* condition, Opcode opcode) {
    // Later rewriting must not move code that lies before a jump.
    compiler.code.OptimizeStatement();
    if (condition && opcode == Opcode::JUMP) {
        compiler.operands.MaterializeOperand(*condition);
        condition->type = 0;
    } else if (condition) {
        compiler.operands.Coerce(*condition, ORX_DATATYPE(TypeCode::Condition), true);
        if (condition->Is(operandConstant)) {
            bool isTrue = isTrueConstant(condition->constant);
            compiler.operands.MakeErrorOperand(*condition);
            if (isTrue != (opcode == Opcode::JUMPIF_TRUE)) return noJump;
            opcode = Opcode::JUMP;
        } else {
            compiler.operands.MaterializeOperand(*condition);
        }
    }
    return compiler.code.Emit(opcode, 0) + 2;
}

void Jumps::PatchJump(int32_t jump, uint16_t target) {
    if (jump != noJump) compiler.code.PutJump(uint16_t(jump), target);
}

Jumps::Label& Jumps::Find(std::string_view name) {
    auto found =
        std::ranges::find_if(named, [&](const Label& label) { return compiler.SameName(label.name, name); });
    if (found != named.end()) return *found;
    return named.emplace_back(Label{std::string(name), compiler.scanner.LinesRead()});
}

void Jumps::JumpTo(Label& label, int32_t jump) {
    if (label.position >= 0)
        PatchJump(jump, uint16_t(label.position));
    else
        label.pending.push_back(jump);
}

void Jumps::Define(Label& label, uint16_t position) {
    label.position = position;
    for (int32_t jump : label.pending) PatchJump(jump, position);
}

void Jumps::EmitJumpToLabel(Operand* condition, Opcode opcode, std::string_view label) {
    JumpToLabel(EmitJump(condition, opcode), label);
}

void Jumps::EmitJumpToNumberedLabel(Operand* condition, Opcode opcode, int32_t label) {
    JumpTo(numbered[label], EmitJump(condition, opcode));
}

void Jumps::JumpToLabel(int32_t jump, std::string_view label) {
    JumpTo(Find(label), jump);
}

void Jumps::DefineLabel(std::string_view name, uint16_t position) {
    Label& label = Find(name);
    if (label.position >= 0)
        compiler.errors.RaiseError(Message::LabelRedefinition, label.name);
    else
        Define(label, position);
}

void Jumps::DefineNumberedLabel(int32_t label, uint16_t position) {
    Define(numbered[label], position);
}

void Jumps::EndProcedure() {
    for (const Label& label : named)
        if (label.position < 0)
            compiler.errors.With(compiler.source.PlaceOf(label.firstLine) + " goes there")
                .RaiseError(Message::MissingLabel, label.name);
    named.clear();
    numbered.clear();
}
