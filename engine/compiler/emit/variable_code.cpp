#include "compiler/emit/variable_code.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/constant_symbol.h"
#include "core/symbols/lookup.h"
#include "core/symbols/type_descriptor.h"

namespace {

// Strings, arrays and dialog records have a descriptor of their own, apart from the other storage.
bool HasDescriptor(ORX_DATATYPE type) {
    orxTypeCode code = orxTypeCodeOf(type);
    return (type & ORX_DATATYPE_ARRAY) || code == orxTypeCode::String ||
           code == orxTypeCode::DialogDescriptor;
}

bool HoldsAddress(const orxVariableSymbol& symbol) {
    if (symbol.kind == orxSymbolKind::Parameter) return true;
    orxTypeCode code = orxTypeCodeOf(symbol.type);
    return symbol.kind == orxSymbolKind::FunctionResult &&
           (code == orxTypeCode::String || code == orxTypeCode::Variant || orxIsObjectType(code));
}

orxOpcode ParameterOpcode(ORX_DATATYPE type, bool notNothing) {
    if (notNothing) return orxOpcode::PUSH_NONULL_PARAM;
    if (type & ORX_DATATYPE_ARRAY) return orxOpcode::PUSH_ADDR;
    switch (ScalarTypeToVarType(orxTypeCodeOf(type))) {
        case ORX_VT_INTEGER: return orxOpcode::PUSH_PARAM2;
        case ORX_VT_LONG:
        case ORX_VT_SINGLE: return orxOpcode::PUSH_PARAM4;
        case ORX_VT_DOUBLE:
        case ORX_VT_CURRENCY:
        case ORX_VT_DATE: return orxOpcode::PUSH_PARAM8;
        case ORX_VT_OBJECT: return orxOpcode::PUSH4_NEW_PARAM;
        case ORX_VT_VARIANT: return orxOpcode::PUSH_PARAMV;
        default: return orxOpcode::PUSH_ADDR;
    }
}

}  // namespace

void orxVariableCode::UseVariable(orxVariableSymbol& symbol) {
    symbol.usedIn = compiler.procedures.Number();
    if (symbol.offset != orxVariableSymbol::noStorage || symbol.kind == orxSymbolKind::Procedure) return;
    if (symbol.kind == orxSymbolKind::Constant)
        compiler.image.RegisterConstant(static_cast<orxConstantSymbol&>(symbol));
    else
        compiler.image.RegisterVariable(symbol);
}

uint16_t orxVariableCode::EmitAccess(const orxAccessOpcodes& opcodes, orxStorageKind storage, uint16_t offset,
                                     orxOffsetPair member) {
    if (storage == orxStorageKind::Global) {
        if (!member.packed) return compiler.code.Emit(opcodes.global, offset);
        return compiler.code.Emit(opcodes.globalMember, offset, compiler.module.AddRecordOffset(member));
    }
    bool isModule = storage == orxStorageKind::Module;
    if (!member.packed) return compiler.code.Emit(isModule ? opcodes.module : opcodes.local, offset);
    uint16_t place = compiler.module.AddRecordOffset(member + orxOffsetPair{offset, offset});
    return compiler.code.Emit(isModule ? opcodes.moduleMember : opcodes.localMember, place);
}

uint16_t orxVariableCode::EmitLoad(orxStorageKind storage, ORX_DATATYPE type, uint16_t offset,
                                   bool notNothing, orxOffsetPair member) {
    if (HasDescriptor(type)) return EmitAccess(orxLoadDescriptor, storage, offset, {});
    const orxBaseType* row = orxFindBaseType(type);
    if (!row || !row->load) return EmitAccess(orxLoadAddress, storage, offset, member);
    if (orxTypeCodeOf(type) == orxTypeCode::Variant) compiler.storage.NoteTemporary();
    return EmitAccess(notNothing ? orxLoadNotNothing : *row->load, storage, offset, member);
}

uint16_t orxVariableCode::EmitAddress(orxStorageKind storage, ORX_DATATYPE type, uint16_t offset,
                                      bool temporaryObject, orxOffsetPair member) {
    if (HasDescriptor(type)) return EmitAccess(orxLoadDescriptor, storage, offset, {});
    if (temporaryObject && orxIsObjectType(type)) return compiler.code.Emit(orxOpcode::PUSHA_TEMP_O, offset);
    return EmitAccess(orxLoadAddress, storage, offset, member);
}

void orxVariableCode::EmitPop(ORX_DATATYPE type) {
    orxTypeCode code = orxTypeCodeOf(type);
    if (code == orxTypeCode::String || code == orxTypeCode::FixedString || orxIsObjectType(code)) {
        compiler.code.Emit(orxOpcode::POP4);
        return;
    }
    const orxBaseType* row = orxFindBaseType(type);
    if (row && row->pop != orxOpcode::HALT) compiler.code.Emit(row->pop);
}

void orxVariableCode::EmitStore(ORX_DATATYPE type) {
    switch (orxTypeCodeOf(type)) {
        case orxTypeCode::String: compiler.code.Emit(orxOpcode::STORE_DESCR); return;
        case orxTypeCode::FixedString:
            compiler.code.Emit(orxOpcode::STORE_FIXED, orxFixedLengthOf(type));
            return;
        case orxTypeCode::Record:
        case orxTypeCode::Dialog: {
            orxTypeDescriptor& record = *DescriptorFromTypeHandle(compiler.instance, orxTypeHandleOf(type));
            uint16_t index = compiler.image.RegisterRecordType(record);
            // Strings, Variants and objects in it are copied one by one.
            if (record.memberFlags & 3)
                compiler.code.Emit(orxOpcode::COPY_RECSTR, index);
            else
                compiler.code.Emit(orxOpcode::COPY_REC, compiler.module.AddRecordOffset(record.size));
            return;
        }
        default: break;
    }
    const orxBaseType* row = orxFindBaseType(type);
    if (row && row->store != orxOpcode::HALT) compiler.code.Emit(row->store);
}

uint16_t orxVariableCode::EmitDeref(ORX_DATATYPE type, bool notNothing, orxOperand& operand) {
    uint16_t start = compiler.code.Offset();
    if (notNothing) {
        compiler.code.Emit(orxOpcode::DEREF_NONULL);
        return start;
    }
    const orxBaseType* row = type & ORX_DATATYPE_ARRAY ? nullptr : orxFindBaseType(type);
    if (!row || row->dereference == orxOpcode::HALT) return start;
    bool locked = EmitLock(operand, 1);
    compiler.code.Emit(row->dereference);
    EmitUnlock(locked);
    compiler.storage.NoteTemporary();
    return start;
}

void orxVariableCode::SymbolOperand(orxOperand& result, orxSymbol& symbol) {
    result = {};
    result.type = symbol.type;
    result.codeOffset = compiler.code.Offset();
    if (symbol.kind == orxSymbolKind::Constant) {
        auto& constant = static_cast<orxConstantSymbol&>(symbol);
        UseVariable(constant);
        result.flags = orxOperandConstant;
        result.constant = constant.value;
    } else if (symbol.kind == orxSymbolKind::Variable || symbol.kind == orxSymbolKind::Parameter) {
        auto& variable = static_cast<orxVariableSymbol&>(symbol);
        UseVariable(variable);
        EmitSymbolValue(variable, variable.type, false, result);
        if (orxTypeCodeOf(result.type) == orxTypeCode::FixedString) ReadFixedString(result);
    }
}

void orxVariableCode::EmitParameterValue(const orxVariableSymbol& symbol, ORX_DATATYPE type, bool notNothing,
                                         orxOperand& operand, orxOffsetPair member) {
    if (member != orxOffsetPair{}) {
        PushSymbolAddress(symbol, member);
        EmitDeref(type & ~ORX_DATATYPE_OPTIONAL, notNothing, operand);
        return;
    }
    if (orxTypeCodeOf(type) == orxTypeCode::Variant) compiler.storage.NoteTemporary();
    compiler.code.Emit(ParameterOpcode(type, notNothing), symbol.offset);
}

void orxVariableCode::EmitSymbolValue(const orxVariableSymbol& symbol, ORX_DATATYPE type, bool notNothing,
                                      orxOperand& operand, orxOffsetPair member) {
    // The first member of a record stands at offset 0 but is still no variable of its own.
    bool isMember = type != symbol.type && orxIsRecordType(symbol.type);
    if (symbol.flags & orxVariableMe) {
        compiler.code.Emit(orxOpcode::ME);
    } else if (HoldsAddress(symbol)) {
        EmitParameterValue(symbol, type, notNothing, operand, member);
    } else if (isMember && HasDescriptor(type)) {
        EmitAccess(orxLoadAddress, symbol.storage, symbol.offset, member);
    } else {
        EmitLoad(symbol.storage, type, symbol.offset, notNothing, member);
    }
}

void orxVariableCode::PushSymbolAddress(const orxVariableSymbol& symbol, orxOffsetPair member) {
    if (symbol.flags & orxVariableMe) {
        compiler.code.Emit(orxOpcode::ME);
        compiler.code.Emit(orxOpcode::GENREF_TEMP_O, compiler.storage.TemporaryOfType(symbol.type));
    } else if (!HoldsAddress(symbol)) {
        EmitAddress(symbol.storage, symbol.type, symbol.offset, false, member);
    } else if (member.packed) {
        compiler.code.Emit(orxOpcode::PUSH_ADDR_MEM_RECOFF, symbol.offset,
                           compiler.module.AddRecordOffset(member));
    } else {
        compiler.code.Emit(orxOpcode::PUSH_ADDR, symbol.offset);
    }
}

void orxVariableCode::PushLocalAddress(ORX_DATATYPE type, uint16_t frameOffset) {
    EmitAddress(orxStorageKind::Local, type, frameOffset, true);
}

void orxVariableCode::PushLocalArgument(ORX_DATATYPE type, uint16_t frameOffset) {
    EmitLoad(orxStorageKind::Local, type, frameOffset);
}

void orxVariableCode::ReadFixedString(orxOperand& operand) {
    bool locked = EmitLock(operand, 1);
    uint16_t length = orxFixedLengthOf(operand.type);
    compiler.code.Emit(orxOpcode::GET_FIXED, length, compiler.storage.StringTemporary());
    EmitUnlock(locked);
    operand.type = ORX_DATATYPE_STRING;
}

uint8_t orxVariableCode::LockLevelOf(ORX_DATATYPE type) {
    switch (orxTypeCodeOf(type)) {
        case orxTypeCode::String:
        case orxTypeCode::Record:
        case orxTypeCode::Dialog: return 1;
        case orxTypeCode::Integer:
        case orxTypeCode::Long: return 0;
        default: return 2;
    }
}

uint8_t orxVariableCode::LockIdOf(const orxVariableSymbol& symbol) {
    if (symbol.kind == orxSymbolKind::Parameter) return uint8_t(symbol.position);
    if (symbol.storage == orxStorageKind::Global) return orxLockGlobal;
    if (symbol.storage == orxStorageKind::Module || (symbol.flags & orxVariableStatic)) return orxLockModule;
    return orxLockNone;
}

bool orxVariableCode::EmitLock(orxOperand& operand, uint8_t level) {
    if (!operand.Is(orxOperandNeedsLock) || operand.lockLevel < level || !operand.lockLevel) return false;
    operand.lockLevel = 0;
    if (operand.lockId == orxLockGlobal)
        compiler.code.Emit(orxOpcode::LOCK_GLOBALVAR);
    else if (operand.lockId == orxLockModule)
        compiler.code.Emit(orxOpcode::LOCK_MODULEVAR);
    else
        compiler.code.Emit(orxOpcode::LOCK_PARAM, operand.lockId);
    return true;
}

bool orxVariableCode::EmitLockPair(orxOperand& first, orxOperand& second, uint8_t level) {
    auto needsLock = [level](const orxOperand& operand) {
        return operand.Is(orxOperandNeedsLock) && operand.lockLevel && operand.lockLevel >= level;
    };
    if (!needsLock(first) || !needsLock(second)) {
        bool locked = EmitLock(first, level);
        return EmitLock(second, level) || locked;
    }
    compiler.code.Emit(orxOpcode::LOCK_TWO_B);
    compiler.code.EmitByte(first.lockId);
    compiler.code.EmitByte(second.lockId);
    first.lockLevel = second.lockLevel = 0;
    return true;
}

void orxVariableCode::EmitUnlock(bool locked) {
    if (locked) compiler.code.Emit(orxOpcode::UNLOCK);
}
