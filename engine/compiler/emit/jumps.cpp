#include "compiler/emit/jumps.h"

#include <algorithm>

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "platform/letter_case.h"

namespace {

bool IsTrue(const ORX_VARIANT& value) {
    return value.type == ORX_VT_LONG ? value.asLong != 0 : value.asInteger != 0;
}

}  // namespace

int32_t orxJumps::EmitJump(orxOperand* condition, orxOpcode opcode) {
    // Later rewriting must not move code that lies before a jump.
    compiler.code.OptimizeStatement();
    if (condition && opcode == orxOpcode::JUMP) {
        compiler.operands.MaterializeOperand(*condition);
        condition->type = 0;
    } else if (condition) {
        compiler.operands.Coerce(*condition, ORX_DATATYPE(orxTypeCode::Condition), true);
        if (condition->Is(orxOperandConstant)) {
            bool isTrue = IsTrue(condition->constant);
            compiler.operands.MakeErrorOperand(*condition);
            if (isTrue != (opcode == orxOpcode::JUMPIF_TRUE)) return noJump;
            opcode = orxOpcode::JUMP;
        } else {
            compiler.operands.MaterializeOperand(*condition);
        }
    }
    return compiler.code.Emit(opcode, 0) + 2;
}

void orxJumps::PatchJump(int32_t jump, uint16_t target) {
    if (jump != noJump) compiler.code.PutJump(uint16_t(jump), target);
}

orxJumps::Label& orxJumps::Find(std::string_view name) {
    std::string key(name);
    if (!compiler.HasCaseSensitiveNames())
        std::transform(key.begin(), key.end(), key.begin(), [](char c) { return platform::toLower(c); });
    auto [place, isNew] = placeOf.try_emplace(std::move(key), labels.size());
    if (isNew) {
        labels.emplace_back().name = name;
        labels.back().firstLine = compiler.scanner.Line();
    }
    return labels[place->second];
}

orxJumps::Label& orxJumps::Find(int32_t number) {
    if (placeOfNumber.size() <= size_t(number)) placeOfNumber.resize(size_t(number) + 1, -1);
    int32_t& place = placeOfNumber[size_t(number)];
    if (place < 0) {
        place = int32_t(labels.size());
        labels.emplace_back().number = number;
    }
    return labels[size_t(place)];
}

void orxJumps::JumpTo(Label& label, int32_t jump) {
    if (label.position >= 0) {
        PatchJump(jump, uint16_t(label.position));
        return;
    }
    pending.push_back({jump, label.lastPending});
    label.lastPending = int32_t(pending.size()) - 1;
}

void orxJumps::Define(Label& label, uint16_t position) {
    if (label.position >= 0) {
        compiler.errors.RaiseError(Message::LabelRedefinition, label.Text());
        return;
    }
    label.position = position;
    for (int32_t i = label.lastPending; i >= 0; i = pending[size_t(i)].before)
        PatchJump(pending[size_t(i)].jump, position);
}

void orxJumps::EmitJumpToLabel(orxOperand* condition, orxOpcode opcode, std::string_view label) {
    JumpToLabel(EmitJump(condition, opcode), label);
}

void orxJumps::EmitJumpToNumberedLabel(orxOperand* condition, orxOpcode opcode, int32_t label) {
    int32_t jump = EmitJump(condition, opcode);
    if (jump != noJump) JumpTo(Find(label), jump);
}

void orxJumps::JumpToLabel(int32_t jump, std::string_view label) {
    if (jump != noJump) JumpTo(Find(label), jump);
}

void orxJumps::DefineLabel(std::string_view label, uint16_t position) {
    Define(Find(label), position);
}

void orxJumps::DefineNumberedLabel(int32_t label, uint16_t position) {
    Define(Find(label), position);
}

void orxJumps::EndProcedure() {
    for (const Label& label : labels) {
        // Blocks without an end leave numbered ones behind.
        bool isMissing = label.position < 0 && (label.number < 0 || !compiler.errors.count);
        if (isMissing)
            compiler.errors.With("line " + std::to_string(label.firstLine) + " goes there")
                .RaiseError(Message::MissingLabel, label.Text());
        if (label.number >= 0) placeOfNumber[size_t(label.number)] = -1;
    }
    labels.clear();
    placeOf.clear();
    pending.clear();
}
