#include "compiler/emit/copy_back.h"

#include "compiler/emit/base_types.h"
#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/procedure_descriptor.h"

static Opcode comparisonOf(ORX_DATATYPE type) {
    switch (typeCodeOf(type)) {
        case TypeCode::Integer: return Opcode::EQ_I;
        case TypeCode::Long: return Opcode::EQ_L;
        case TypeCode::Single: return Opcode::EQ_F;
        case TypeCode::Double:
        case TypeCode::Date: return Opcode::EQ_D;
        case TypeCode::Currency: return Opcode::EQ_C;
        case TypeCode::String: return Opcode::EQ_STR_BIN;
        default: return Opcode::SAME_V;
    }
}

std::optional<PassedCopy> CopyBackCode::Pass(Operand& value) {
    value.flags |= operandLoaded;  // so that a text is copied too
    std::optional<uint16_t> original = compiler.arguments.ReferenceToTemporary(value);
    if (!original) return {};
    if (const BaseType* row = findBaseType(value.type)) compiler.code.Emit(row->dereference);
    return PassedCopy{value.type, *compiler.arguments.ReferenceToTemporary(value), *original};
}

uint16_t CopyBackCode::BeginIfChanged(const PassedCopy& copy) {
    compiler.variables.PushLocalArgument(copy.type, copy.slot);
    compiler.variables.PushLocalArgument(copy.type, copy.original);
    compiler.code.Emit(comparisonOf(copy.type));
    return uint16_t(compiler.code.Emit(Opcode::JUMPIF_TRUE, 0) + 2);
}

void CopyBackCode::EndIfChanged(uint16_t jump) {
    compiler.code.PutJump(jump, compiler.code.Offset());
}

void CopyBackCode::PushValue(const PassedCopy& copy, ORX_DATATYPE wanted) {
    Operand value{};
    value.type = copy.type;
    value.codeOffset = compiler.code.Offset();
    compiler.variables.PushLocalArgument(copy.type, copy.slot);
    bool isFixed = typeCodeOf(wanted) == TypeCode::FixedString;
    compiler.operands.Coerce(value, isFixed ? ORX_DATATYPE_STRING : wanted);
}

// An element is the one that was passed. The engine takes care that its address leads there, or nowhere when
// the element is gone.
void CopyBackCode::WriteVariable(const AccessChain& chain, const PassedCopy& copy) {
    PushValue(copy, chain.type);
    const AccessEntry &first = chain.entries[0], &last = chain.entries[chain.last];
    if (last.Is(accessKeepAddress))
        compiler.variables.PushLocalArgument(ORX_DATATYPE_LONG, last.temporary);
    else
        compiler.variables.PushSymbolAddress(*static_cast<const VariableSymbol*>(first.part->symbol),
                                             first.recordOffset);
    if (typeCodeOf(chain.type) != TypeCode::Variant) return compiler.variables.EmitStore(chain.type);
    // The statement may be using an object, which the Variant must not take away with its old value. The
    // operands once told how to find the place again; older modules still have them.
    compiler.code.Emit(Opcode::COPYBK);
    compiler.code.EmitByte(0);  // levels of elements to go through: the address is that of the variable
    compiler.code.EmitByte(0);  // the kind of the value: a Variant
    compiler.code.EmitWord(0);  // the member's offset
    compiler.code.EmitWord(0);  // the length of a fixed String
}

void CopyBackCode::WriteProperty(const AccessChain& chain, ProcDescriptor& put, const PassedCopy& copy) {
    const AccessEntry &get = chain.entries[chain.last], &owner = chain.OwnerOf(chain.last);
    Operand value{};
    value.type = copy.type;
    value.codeOffset = compiler.code.Offset();
    compiler.variables.PushLocalArgument(copy.type, copy.slot);
    SavedOperand* assigned = compiler.operands.MakeArgument(value);

    AccessEntry entry = get;
    entry.part = compiler.arena.New<NamePart>(*get.part);
    entry.part->member = &put;
    entry.part->declaredType = ORX_DATATYPE_VOID;
    if (put.resultType != ORX_DATATYPE_VOID) compiler.calls.PushNewTemporary(put.resultType);
    if (!compiler.calls.EmitPutArguments(entry, get, assigned)) return;
    compiler.variables.PushLocalArgument(owner.ValueType(), owner.temporary);
    compiler.calls.EmitCallOpcode(entry);
    if (put.resultType != ORX_DATATYPE_VOID) compiler.variables.EmitPop(put.resultType);
}

void CopyBackCode::WriteLateBound(uint16_t bindingSlot, const PassedCopy& copy) {
    PushValue(copy, ORX_DATATYPE_VARIANT);
    compiler.code.Emit(Opcode::DYNBIND_COPYBACK, bindingSlot);
    compiler.storage.NoteTemporary();
}
