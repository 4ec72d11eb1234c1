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
    std::string key(name);
    if (!compiler.HasCaseSensitiveNames())
        std::transform(key.begin(), key.end(), key.begin(), [](char c) { return platform::toLower(c); });
    auto [place, isNew] = placeOf.try_emplace(std::move(key), labels.size());
    if (isNew) {
        labels.emplace_back().name = name;
        labels.back().firstLine = compiler.scanner.LinesRead();
    }
    return labels[place->second];
}

Jumps::Label& Jumps::Find(int32_t number) {
    if (placeOfNumber.size() <= size_t(number)) placeOfNumber.resize(size_t(number) + 1, -1);
    int32_t& place = placeOfNumber[size_t(number)];
    if (place < 0) {
        place = int32_t(labels.size());
        labels.emplace_back().number = number;
    }
    return labels[size_t(place)];
}

void Jumps::JumpTo(Label& label, int32_t jump) {
    if (label.position >= 0) {
        PatchJump(jump, uint16_t(label.position));
        return;
    }
    pending.push_back({jump, label.lastPending});
    label.lastPending = int32_t(pending.size()) - 1;
}

void Jumps::Define(Label& label, uint16_t position) {
    if (label.position >= 0) {
        compiler.errors.RaiseError(Message::LabelRedefinition, label.Text());
        return;
    }
    label.position = position;
    for (int32_t i = label.lastPending; i >= 0; i = pending[size_t(i)].before)
        PatchJump(pending[size_t(i)].jump, position);
}

void Jumps::EmitJumpToLabel(Operand* condition, Opcode opcode, std::string_view label) {
    JumpToLabel(EmitJump(condition, opcode), label);
}

void Jumps::EmitJumpToNumberedLabel(Operand* condition, Opcode opcode, int32_t label) {
    int32_t jump = EmitJump(condition, opcode);
    if (jump != noJump) JumpTo(Find(label), jump);
}

void Jumps::JumpToLabel(int32_t jump, std::string_view label) {
    if (jump != noJump) JumpTo(Find(label), jump);
}

void Jumps::DefineLabel(std::string_view label, uint16_t position) {
    Define(Find(label), position);
}

void Jumps::DefineNumberedLabel(int32_t label, uint16_t position) {
    Define(Find(label), position);
}

void Jumps::EndProcedure() {
    for (const Label& label : labels) {
        // Blocks without an end leave numbered ones behind.
        bool isMissing = label.position < 0 && (label.number < 0 || !compiler.errors.count);
        if (isMissing)
            compiler.errors.With(compiler.source.PlaceOf(label.firstLine) + " goes there")
                .RaiseError(Message::MissingLabel, label.Text());
        if (label.number >= 0) placeOfNumber[size_t(label.number)] = -1;
    }
    labels.clear();
    placeOf.clear();
    pending.clear();
}
