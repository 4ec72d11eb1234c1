#include "compiler/emit/copy_back.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/procedure_descriptor.h"

namespace {

// What COPYBK stores.
uint8_t valueKind(ORX_DATATYPE type) {
    switch (typeCodeOf(type)) {
        case TypeCode::FixedString: return 1;
        case TypeCode::String: return 2;
        case TypeCode::Integer: return 3;
        case TypeCode::Long:
        case TypeCode::Single: return 4;
        case TypeCode::Double:
        case TypeCode::Currency:
        case TypeCode::Date: return 5;
        default: return 0;
    }
}

}  // namespace

void CopyBackCode::PushValue(ORX_DATATYPE passed, uint16_t slot, ORX_DATATYPE wanted) {
    Operand value{};
    value.type = passed;
    value.codeOffset = compiler.code.Offset();
    compiler.variables.PushLocalArgument(passed, slot);
    bool isFixed = typeCodeOf(wanted) == TypeCode::FixedString;
    compiler.operands.Coerce(value, isFixed ? ORX_DATATYPE_STRING : wanted);
}

void CopyBackCode::WriteVariable(const AccessChain& chain, ORX_DATATYPE passed, uint16_t slot) {
    PushValue(passed, slot, chain.type);
    uint8_t levels = 0;
    OffsetPair offset{};
    for (int i = chain.last; i >= 0; i--) {
        const AccessEntry& entry = chain.entries[i];
        if (entry.Is(accessElement)) {
            compiler.operands.EmitInteger(int16_t(compiler.module.AddRecordOffset(offset)));
            compiler.variables.PushLocalArgument(ORX_DATATYPE_INTEGER, entry.indexTemporary);
            offset = {};
            levels++;
        }
        if (i && !entry.Is(accessMerged)) offset = offset + entry.recordOffset;
    }
    const AccessEntry& first = chain.entries[0];
    compiler.variables.PushSymbolAddress(*static_cast<const VariableSymbol*>(first.part->symbol),
                                         first.recordOffset);
    compiler.code.Emit(Opcode::COPYBK);
    compiler.code.EmitByte(levels);
    compiler.code.EmitByte(valueKind(chain.type));
    compiler.code.EmitWord(offset.packed);
    compiler.code.EmitWord(fixedLengthOf(chain.type));
}

void CopyBackCode::WriteProperty(const AccessChain& chain, ProcDescriptor& put, ORX_DATATYPE passed,
                                 uint16_t slot) {
    const AccessEntry &get = chain.entries[chain.last], &owner = chain.entries[chain.last - 1];
    Operand value{};
    value.type = passed;
    value.codeOffset = compiler.code.Offset();
    compiler.variables.PushLocalArgument(passed, slot);
    SavedOperand* assigned = compiler.operands.MakeArgument(value);

    AccessEntry entry = get;
    entry.part = compiler.arena.New<NamePart>(*get.part);
    entry.part->member = &put;
    entry.part->declaredType = ORX_DATATYPE_VOID;
    if (put.resultType != ORX_DATATYPE_VOID) compiler.calls.PushNewTemporary(put.resultType);
    if (!compiler.calls.EmitPutArguments(entry, get, assigned)) return;
    compiler.variables.PushLocalArgument(owner.type, owner.temporary);
    compiler.calls.EmitCallOpcode(entry);
    if (put.resultType != ORX_DATATYPE_VOID) compiler.variables.EmitPop(put.resultType);
}

void CopyBackCode::WriteLateBound(uint16_t bindingSlot, ORX_DATATYPE passed, uint16_t slot) {
    PushValue(passed, slot, ORX_DATATYPE_VARIANT);
    compiler.code.Emit(Opcode::DYNBIND_COPYBACK, bindingSlot);
    compiler.storage.NoteTemporary();
}
