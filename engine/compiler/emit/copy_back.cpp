#include "compiler/emit/copy_back.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/procedure_descriptor.h"

namespace {

// What COPYBK stores.
uint8_t ValueKind(ORX_DATATYPE type) {
    switch (orxTypeCodeOf(type)) {
        case orxTypeCode::FixedString: return 1;
        case orxTypeCode::String: return 2;
        case orxTypeCode::Integer: return 3;
        case orxTypeCode::Long:
        case orxTypeCode::Single: return 4;
        case orxTypeCode::Double:
        case orxTypeCode::Currency:
        case orxTypeCode::Date: return 5;
        default: return 0;
    }
}

}  // namespace

void orxCopyBackCode::PushValue(ORX_DATATYPE passed, uint16_t slot, ORX_DATATYPE wanted) {
    orxOperand value{};
    value.type = passed;
    value.codeOffset = compiler.code.Offset();
    compiler.variables.PushLocalArgument(passed, slot);
    bool isFixed = orxTypeCodeOf(wanted) == orxTypeCode::FixedString;
    compiler.operands.Coerce(value, isFixed ? ORX_DATATYPE_STRING : wanted);
}

void orxCopyBackCode::WriteVariable(const orxAccessChain& chain, ORX_DATATYPE passed, uint16_t slot) {
    PushValue(passed, slot, chain.type);
    uint8_t levels = 0;
    orxOffsetPair offset{};
    for (int i = chain.last; i >= 0; i--) {
        const orxAccessEntry& entry = chain.entries[i];
        if (entry.Is(orxAccessElement)) {
            compiler.operands.EmitInteger(int16_t(compiler.module.AddRecordOffset(offset)));
            compiler.variables.PushLocalArgument(ORX_DATATYPE_INTEGER, entry.indexTemporary);
            offset = {};
            levels++;
        }
        if (i && !entry.Is(orxAccessMerged)) offset = offset + entry.recordOffset;
    }
    const orxAccessEntry& first = chain.entries[0];
    compiler.variables.PushSymbolAddress(*static_cast<const orxVariableSymbol*>(first.part->symbol),
                                         first.recordOffset);
    compiler.code.Emit(orxOpcode::COPYBK);
    compiler.code.EmitByte(levels);
    compiler.code.EmitByte(ValueKind(chain.type));
    compiler.code.EmitWord(offset.packed);
    compiler.code.EmitWord(orxFixedLengthOf(chain.type));
}

void orxCopyBackCode::WriteProperty(const orxAccessChain& chain, orxProcDescriptor& put, ORX_DATATYPE passed,
                                    uint16_t slot) {
    const orxAccessEntry &get = chain.entries[chain.last], &owner = chain.entries[chain.last - 1];
    orxOperand value{};
    value.type = passed;
    value.codeOffset = compiler.code.Offset();
    compiler.variables.PushLocalArgument(passed, slot);
    orxSavedOperand* assigned = compiler.operands.MakeArgument(value);

    orxAccessEntry entry = get;
    entry.part = compiler.arena.New<orxNamePart>(*get.part);
    entry.part->member = &put;
    entry.part->declaredType = ORX_DATATYPE_VOID;
    if (put.resultType != ORX_DATATYPE_VOID) compiler.calls.PushNewTemporary(put.resultType);
    if (!compiler.calls.EmitPutArguments(entry, get, assigned)) return;
    compiler.variables.PushLocalArgument(owner.type, owner.temporary);
    compiler.calls.EmitCallOpcode(entry);
    if (put.resultType != ORX_DATATYPE_VOID) compiler.variables.EmitPop(put.resultType);
}

void orxCopyBackCode::WriteLateBound(uint16_t bindingSlot, ORX_DATATYPE passed, uint16_t slot) {
    PushValue(passed, slot, ORX_DATATYPE_VARIANT);
    compiler.code.Emit(orxOpcode::DYNBIND_COPYBACK, bindingSlot);
    compiler.storage.NoteTemporary();
}
