#include <algorithm>

#include "core/memory/layout.h"
#include "interp/code/code_preparer.h"
#include "interp/ops/strings.h"

// Optimises statements such as s = s + t: the rest of the expression is computed and appended to s, so that a
// long text isn't copied.

// Whether an instruction changes no variable, and keeps the first text of a concatenation at the start of the
// result.
bool CodePreparer::KeepsTexts(Opcode opcode, const uint8_t* instruction) {
    using enum Opcode;
    if (opcode >= PUSHI_0 && opcode <= PUSHI_31) return true;
    switch (opcode) {
        case STRCAT:
        case CAT_V:
        case CVT_STR_V:
        case CVT_V_STR:
        case CVT_I_V:
        case CVT_L_V:
        case CVT_F_V:
        case CVT_D_V:
        case CVT_C_V:
        case CVT_DT_V:
        case CONST_STRING:
        case CONST_STRING_L:
        case NULL_STRING:
        case PUSHI2:
        case PUSHI4:
        case PUSHI8:
        case PUSHCY:
        case PUSHZ4:
        case PUSHZ8:
        case PUSH_CONTEXT:
        case GENREF_DESCR:
        case GENREF_V:
        case FREE_DESCR:
        case CLEARV:
        case ADDL_CONST:
        case ARRAY_INDEX:
        case DYNARRAY_INDEX:
        case MAKE_LOCKLIST:
        case LOCK_PARAM:
        case LOCK_MODULEVAR:
        case LOCK_GLOBALVAR:
        case UNLOCK: return true;
        case BUILTIN: {
            uint16_t id = readAt<uint16_t>(instruction + 2);
            return id < builtinCount && builtinTable[id].work != BuiltinWork::MayWait;
        }
        default: return IsLoad(opcode) || IsNumeric(opcode);
    }
}

// The code for the address of the String is repeated before the store.
bool CodePreparer::AppendsToFirst() {
    if (Following() == Opcode::ADDL_CONST) return false;  // another field of the record
    uint32_t length = next - statement, offset = next;
    std::vector<uint32_t> offsets;
    for (Opcode opcode; (opcode = Following(offset - next)) != Opcode::STORE_DESCR;) {
        if (!KeepsTexts(opcode, code.pcode + offset)) return false;
        offsets.push_back(offset);
        offset += instructionLength(code.pcode + offset, code.size - offset);
    }
    if (offsets.empty()) return false;
    Opcode last{readAt<uint16_t>(code.pcode + offsets.back())};
    bool isLocked =
        last == Opcode::LOCK_PARAM || last == Opcode::LOCK_MODULEVAR || last == Opcode::LOCK_GLOBALVAR;
    uint32_t target = (isLocked ? offsets.back() : offset) - length;
    return std::ranges::find(offsets, target) != offsets.end() &&
           std::equal(code.pcode + statement, code.pcode + next, code.pcode + target);
}

// The same for a Variant of the frame and several & operators. With a text among the operands, Null becomes a
// text.
bool CodePreparer::AppendsToFirstVariant() const {
    int joins = 0, texts = 0;
    uint32_t offset = next, last = next;
    for (Opcode opcode; (opcode = Following(offset - next)) != Opcode::STORE_V;) {
        bool isText =
            opcode == Opcode::STRCAT || opcode == Opcode::CVT_V_STR || opcode == Opcode::ARRAY_INDEX;
        if (isText || !KeepsTexts(opcode, code.pcode + offset)) return false;
        joins += opcode == Opcode::CAT_V;
        texts += opcode == Opcode::CVT_STR_V;
        last = offset;
        offset += instructionLength(code.pcode + offset, code.size - offset);
    }
    return joins > 1 && texts > 0 && Opcode(readAt<uint16_t>(code.pcode + last)) == Opcode::PUSHA_LOC &&
           readAt<uint16_t>(code.pcode + last + 2) == readAt<uint16_t>(code.pcode + statement + 2);
}

// Behind each instruction that may have pushed the address.
void CodePreparer::BeginAppending() {
    if (appends || stack.size() != 1) return;
    const Entry& first = stack.back();
    bool isVariant =
        first.kind == Kind::Frame && first.cells == 4 && next == statement + opcodeLength(Opcode::PUSH_LOC_V);
    appends = isVariant ? AppendsToFirstVariant() : first.cells == 1 && AppendsToFirst();
    if (!appends) return;
    Pop(first.cells);
    if (isVariant)
        Push(Kind::VariantValue, 4, ORX_VT_STRING);
    else
        Push(Kind::Constant, 1, 0, orxCellOf(emptyText()));
    stack.back().isLeftOut = !isVariant;
}

bool CodePreparer::PrepareAppending(Opcode opcode) {
    if (!appends) return false;
    switch (opcode) {
        case Opcode::CVT_STR_V:
            if (stack.empty() || !stack.back().isLeftOut) return false;
            Pop(1);
            Push(Kind::VariantValue, 4, ORX_VT_STRING);
            return true;
        case Opcode::STRCAT: {
            // Another text has to be copied under its lock.
            if (stack.size() != 2 || !stack[0].isLeftOut || Following() == Opcode::UNLOCK) return false;
            Entry text = Pop(1);
            Pop(1);
            // Its own cell may hold the address of its record. It moves down, and the cell will be used
            // again.
            if (text.kind == Kind::Pointer && text.offset == text.position) Spill(text);
            if (text.kind == Kind::Stack) {
                Emit(Operation::LOAD_FRAME4, Top(), text.position);
                Push(Kind::Stack, 1);
            } else {
                Push(text);
            }
            return true;
        }
        case Opcode::STORE_DESCR: {
            Entry to = Pop(1);
            Entry text = Pop(1);
            int32_t textPlace = PlaceOf(text);
            Emit(Operation::APPEND_TEXT, PlaceOf(to), textPlace);
            return true;
        }
        case Opcode::STORE_V: {
            Entry to = Pop(1);
            Entry text = Pop(4);
            int32_t textPlace = PlaceOf(text);
            Emit(Operation::CAT_V_TO, to.offset, to.offset, textPlace);
            return true;
        }
        default: return false;
    }
}
