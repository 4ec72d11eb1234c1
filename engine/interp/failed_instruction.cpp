#include "interp/failed_statement.h"

#include <algorithm>
#include <initializer_list>
#include <utility>
#include <vector>

#include "core/codes/builtins.h"
#include "core/codes/opcodes.h"

using enum Opcode;

static bool isOneOf(Opcode opcode, std::initializer_list<Opcode> others) {
    return std::ranges::find(others, opcode) != others.end();
}

template <typename Visit>
void FailedStatement::ForEachInstruction(Visit visit) const {
    auto wordAt = [this](size_t offset) {
        return offset + 2 <= code.size() ? uint16_t(code[offset] | code[offset + 1] << 8) : uint16_t(0);
    };
    for (size_t at = 0; at < code.size(); at += instructionLength(&code[at], uint32_t(code.size() - at)))
        visit(Opcode(wordAt(at)), wordAt(at + 2));
}

bool FailedStatement::Calls(BuiltinId routine) const {
    bool found = false;
    ForEachInstruction(
        [&](Opcode opcode, uint16_t operand) { found |= opcode == BUILTIN && operand == uint16_t(routine); });
    return found;
}

bool FailedStatement::TakesWholeNumbers() const {
    bool found = false;
    ForEachInstruction([&](Opcode opcode, uint16_t) {
        found |= isOneOf(opcode, {MOD_V, IDIV_V, AND_V, OR_V, XOR_V, IMP_V, EQV_V, NOT_V});
    });
    return found;
}

// Each operation that a too large number can reach, after the conversion for it or by itself.
std::string FailedStatement::AboutOverflow() const {
    std::vector<std::string> reasons;
    auto add = [&](std::string reason) {
        if (std::ranges::find(reasons, reason) == reasons.end()) reasons.push_back(std::move(reason));
    };
    bool narrowsToInteger = false, narrowsToLong = false, hasOther = false;
    ForEachInstruction([&](Opcode opcode, uint16_t) {
        if (isOneOf(opcode, {CVT_L_I, CVT_F_I, CVT_D_I, CVT_C_I, CVT_DT_I, CVT_V_I, CVT_STR_I})) {
            narrowsToInteger = true;
        } else if (isOneOf(opcode, {CVT_F_L, CVT_D_L, CVT_C_L, CVT_DT_L, CVT_V_L, CVT_STR_L})) {
            narrowsToLong = true;
        } else if (isOneOf(opcode, {ARRAY_INDEX, DYNARRAY_INDEX, ARRAY_INDEX_SAVE, DYNARRAY_INDEX_SAVE, REDIM,
                                    REDIM_PRESERVE})) {
            if (std::exchange(narrowsToInteger, false)) add("indices end at 32767");
        } else if (opcode == BUILTIN) {
            if (std::exchange(narrowsToInteger, false)) add("whole numbers for functions end at 32767");
        } else if (isOneOf(opcode, {MOD_L, DIV_L, AND_L, OR_L, XOR_L, EQV_L, IMP_L, NOT_L})) {
            if (std::exchange(narrowsToLong, false)) add(wholeNumbers);
        } else if (isOneOf(opcode, {DIV_F, DIV_D, DIV_V})) {
            add("0 is divided by 0, or the result is too large");
        } else if (isOneOf(opcode, {FOR_NEXT_I, FOR_NEXT_L})) {
            add("the loop counts beyond its last value: declare its variable As Long or As Double");
        } else if (isOneOf(opcode, {ADD_I, SUB_I, MUL_I, MINUS_I, INC_I})) {
            add("Integers give an Integer, up to 32767: declare one As Long");
        } else {
            hasOther |= opcode == CVT_D_F;
        }
    });
    if (hasOther || narrowsToInteger || narrowsToLong || reasons.empty())
        add("the value is too large for its type; Long and Double take larger ones");
    std::string text;
    for (const std::string& reason : reasons) text += (text.empty() ? "" : "; or ") + reason;
    return text;
}
