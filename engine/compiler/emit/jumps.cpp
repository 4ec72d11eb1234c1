#include "compiler/emit/jumps.h"

#include <algorithm>

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/values/letter_case.h"

namespace {

bool IsTrue(const ORX_VARIANT& value) {
    return value.type == ORX_VT_LONG ? value.asLong != 0 : value.asInteger != 0;
}

std::string NumberedName(int32_t label) {
    return "$" + std::to_string(label);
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
        std::transform(key.begin(), key.end(), key.begin(), [](char c) { return orxToLower(c); });
    auto [entry, isNew] = labels.try_emplace(std::move(key));
    if (isNew) {
        entry->second.name = name;
        order.push_back(&entry->second);
    }
    return entry->second;
}

void orxJumps::EmitJumpToLabel(orxOperand* condition, orxOpcode opcode, std::string_view label) {
    JumpToLabel(EmitJump(condition, opcode), label);
}

void orxJumps::EmitJumpToNumberedLabel(orxOperand* condition, orxOpcode opcode, int32_t label) {
    EmitJumpToLabel(condition, opcode, NumberedName(label));
}

void orxJumps::JumpToLabel(int32_t jump, std::string_view label) {
    if (jump == noJump) return;
    Label& found = Find(label);
    if (found.position >= 0)
        PatchJump(jump, uint16_t(found.position));
    else
        found.pending.push_back(jump);
}

void orxJumps::DefineLabel(std::string_view label, uint16_t position) {
    Label& found = Find(label);
    if (found.position >= 0) {
        compiler.errors.RaiseError(-2122, found.name.c_str());
        return;
    }
    found.position = position;
    for (int32_t jump : found.pending) PatchJump(jump, position);
    found.pending.clear();
}

void orxJumps::DefineNumberedLabel(int32_t label, uint16_t position) {
    DefineLabel(NumberedName(label), position);
}

void orxJumps::EndProcedure() {
    for (const Label* label : order)
        if (label->position < 0) compiler.errors.RaiseError(-2030, label->name.c_str());
    labels.clear();
    order.clear();
}
