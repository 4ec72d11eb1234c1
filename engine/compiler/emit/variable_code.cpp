/*
 * Chooses the opcodes that load, address, store and dereference variables, by their type, their
 * storage and the kind of symbol. EmitSymbolValue and PushSymbolAddress take a symbol and first
 * part Me, then symbols whose slot holds an address, then plain storage; the last go through
 * EmitLoad or EmitAddress to EmitAccess. UseVariable must have run before, since it gives the
 * symbol the offset that ends up in the code. Locks go in pairs: what EmitLock or EmitLockPair
 * returns is handed to EmitUnlock behind the access.
 */
#include "compiler/emit/variable_code.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/constant_symbol.h"
#include "core/symbols/lookup.h"
#include "core/symbols/type_descriptor.h"

namespace {

// Strings, arrays and dialog records have a descriptor of their own, apart from the other storage.
bool hasOwnDescriptor(ORX_DATATYPE type) {
    TypeCode code = typeCodeOf(type);
    return (type & ORX_DATATYPE_ARRAY) || code == TypeCode::String || code == TypeCode::DialogDescriptor;
}

// Tells whether the symbol's slot holds the address of the value and not the value itself. That is
// so for parameters, and for function results of type String, Variant or object; a Long result
// lies directly in its slot.
bool holdsAddress(const VariableSymbol& symbol) {
    if (symbol.kind == SymbolKind::Parameter) return true;
    TypeCode code = typeCodeOf(symbol.type);
    return symbol.kind == SymbolKind::FunctionResult &&
           (code == TypeCode::String || code == TypeCode::Variant || isObjectType(code));
}

// Picks the opcode by the size of the value behind the parameter: 2 bytes for Integer, 4 for Long
// and Single, 8 for Double, Currency and Date. Arrays and types without a case of their own give
// the address instead. The test for Nothing goes ahead of the type.
Opcode parameterOpcode(ORX_DATATYPE type, bool notNothing) {
    if (notNothing) return Opcode::PUSH_NONULL_PARAM;
    if (type & ORX_DATATYPE_ARRAY) return Opcode::PUSH_ADDR;
    switch (scalarTypeToVarType(typeCodeOf(type))) {
        case ORX_VT_INTEGER: return Opcode::PUSH_PARAM2;
        case ORX_VT_LONG:
        case ORX_VT_SINGLE: return Opcode::PUSH_PARAM4;
        case ORX_VT_DOUBLE:
        case ORX_VT_CURRENCY:
        case ORX_VT_DATE: return Opcode::PUSH_PARAM8;
        case ORX_VT_OBJECT: return Opcode::PUSH4_NEW_PARAM;
        case ORX_VT_VARIANT: return Opcode::PUSH_PARAMV;
        default: return Opcode::PUSH_ADDR;
    }
}

}  // namespace

void VariableCode::UseVariable(VariableSymbol& symbol) {
    // Set at every use, even if the storage is there already, so it names the procedure that used
    // the symbol last.
    symbol.usedIn = compiler.procedures.Number();
    // A second registration would give the symbol a second place, and a procedure needs no storage
    // here.
    if (symbol.offset != VariableSymbol::noStorage || symbol.kind == SymbolKind::Procedure) return;
    if (symbol.kind == SymbolKind::Constant)
        compiler.image.RegisterConstant(static_cast<ConstantSymbol&>(symbol));
    else
        compiler.image.RegisterVariable(symbol);
}

uint16_t VariableCode::EmitAccess(const AccessOpcodes& opcodes, StorageKind storage, uint16_t offset,
                                  OffsetPair member) {
    // A global member takes two values in the code, the variable's offset and the place of the
    // member's offset. For module and local variables both are added into one.
    if (storage == StorageKind::Global) {
        if (!member.packed) return compiler.code.Emit(opcodes.global, offset);
        return compiler.code.Emit(opcodes.globalMember, offset, compiler.module.AddRecordOffset(member));
    }
    bool isModule = storage == StorageKind::Module;
    if (!member.packed) return compiler.code.Emit(isModule ? opcodes.module : opcodes.local, offset);
    // A variable at 20 with a member at {4, 8} is recorded as {24, 28}, so the opcode needs no
    // offset of the variable.
    uint16_t place = compiler.module.AddRecordOffset(member + OffsetPair{offset, offset});
    return compiler.code.Emit(isModule ? opcodes.moduleMember : opcodes.localMember, place);
}

uint16_t VariableCode::EmitLoad(StorageKind storage, ORX_DATATYPE type, uint16_t offset, bool notNothing,
                                OffsetPair member) {
    // The member offset is dropped here, so a String or an array inside a record must not come
    // this way; EmitSymbolValue sees to that.
    if (hasOwnDescriptor(type)) return EmitAccess(loadDescriptor, storage, offset, {});
    const BaseType* row = findBaseType(type);
    // A type without a load opcode is represented by its address.
    if (!row || !row->load) return EmitAccess(loadAddress, storage, offset, member);
    if (typeCodeOf(type) == TypeCode::Variant) compiler.storage.NoteTemporary();
    return EmitAccess(notNothing ? loadNotNothing : *row->load, storage, offset, member);
}

uint16_t VariableCode::EmitAddress(StorageKind storage, ORX_DATATYPE type, uint16_t offset,
                                   bool temporaryObject, OffsetPair member) {
    if (hasOwnDescriptor(type)) return EmitAccess(loadDescriptor, storage, offset, {});
    // This opcode takes the offset alone and no storage kind, so the flag is meant for locals, as
    // PushLocalAddress uses it.
    if (temporaryObject && isObjectType(type)) return compiler.code.Emit(Opcode::PUSHA_TEMP_O, offset);
    return EmitAccess(loadAddress, storage, offset, member);
}

void VariableCode::EmitPop(ORX_DATATYPE type) {
    TypeCode code = typeCodeOf(type);
    if (code == TypeCode::String || code == TypeCode::FixedString || isObjectType(code)) {
        compiler.code.Emit(Opcode::POP4);
        return;
    }
    const BaseType* row = findBaseType(type);
    // HALT marks an empty cell of the table and must not be emitted; the same holds for the store
    // and dereference cells below.
    if (row && row->pop != Opcode::HALT) compiler.code.Emit(row->pop);
}

void VariableCode::EmitStore(ORX_DATATYPE type) {
    switch (typeCodeOf(type)) {
        case TypeCode::String: compiler.code.Emit(Opcode::STORE_DESCR); return;
        case TypeCode::FixedString: compiler.code.Emit(Opcode::STORE_FIXED, fixedLengthOf(type)); return;
        case TypeCode::Record:
        case TypeCode::Dialog: {
            TypeDescriptor& record = *descriptorFromTypeHandle(compiler.instance, typeHandleOf(type));
            // The type is registered in both cases, though a plain record is copied by its size
            // alone and does not use the index.
            uint16_t index = compiler.image.RegisterRecordType(record);
            // Strings, Variants and objects in it are copied one by one.
            if (record.memberFlags & 3)
                compiler.code.Emit(Opcode::COPY_RECSTR, index);
            else
                compiler.code.Emit(Opcode::COPY_REC, compiler.module.AddRecordOffset(record.size));
            return;
        }
        default: break;
    }
    // Objects have no single type code to switch on, so they are tested apart, before the table of
    // base types.
    if (isObjectType(type)) {
        compiler.image.RegisterClassReference(type);
        compiler.code.Emit(Opcode::STORE_OBJ, typeHandleOf(type));
        return;
    }
    const BaseType* row = findBaseType(type);
    if (row && row->store != Opcode::HALT) compiler.code.Emit(row->store);
}

uint16_t VariableCode::EmitDeref(ORX_DATATYPE type, bool notNothing, Operand& operand) {
    // The start is returned even if no code follows, so a caller can't tell from it whether
    // anything was emitted.
    uint16_t start = compiler.code.Offset();
    if (notNothing) {
        compiler.code.Emit(Opcode::DEREF_NONULL);
        return start;
    }
    const BaseType* row = type & ORX_DATATYPE_ARRAY ? nullptr : findBaseType(type);
    if (!row || row->dereference == Opcode::HALT) return start;
    // The lock spans just the one read; after it the value is on the stack and no longer depends
    // on the variable.
    bool locked = EmitLock(operand, 1);
    compiler.code.Emit(row->dereference);
    EmitUnlock(locked);
    compiler.storage.NoteTemporary();
    return start;
}

void VariableCode::SymbolOperand(Operand& result, Symbol& symbol) {
    result = {};
    result.type = symbol.type;
    result.codeOffset = compiler.code.Offset();
    if (symbol.kind == SymbolKind::Constant) {
        auto& constant = static_cast<ConstantSymbol&>(symbol);
        UseVariable(constant);
        result.flags = operandConstant;
        result.constant = constant.value;
    } else if (symbol.kind == SymbolKind::Variable || symbol.kind == SymbolKind::Parameter) {
        auto& variable = static_cast<VariableSymbol&>(symbol);
        // Must precede the load, which writes the symbol's offset into the code.
        UseVariable(variable);
        EmitSymbolValue(variable, variable.type, false, result);
        if (typeCodeOf(result.type) == TypeCode::FixedString) ReadFixedString(result);
    }
}

void VariableCode::EmitParameterValue(const VariableSymbol& symbol, ORX_DATATYPE type, bool notNothing,
                                      Operand& operand, OffsetPair member) {
    // A member of a record parameter is reached in two steps: its address is pushed, then read
    // through. The optional bit is taken off, as it belongs to the parameter and would disturb the
    // choice of the opcode.
    if (member != OffsetPair{}) {
        PushSymbolAddress(symbol, member);
        EmitDeref(type & ~ORX_DATATYPE_OPTIONAL, notNothing, operand);
        return;
    }
    if (typeCodeOf(type) == TypeCode::Variant) compiler.storage.NoteTemporary();
    compiler.code.Emit(parameterOpcode(type, notNothing), symbol.offset);
}

void VariableCode::EmitSymbolValue(const VariableSymbol& symbol, ORX_DATATYPE type, bool notNothing,
                                   Operand& operand, OffsetPair member) {
    // The first member of a record stands at offset 0 but is still no variable of its own.
    bool isMember = type != symbol.type && isRecordType(symbol.type);
    if (symbol.flags & variableMe) {
        compiler.code.Emit(Opcode::ME);
    } else if (holdsAddress(symbol)) {
        EmitParameterValue(symbol, type, notNothing, operand, member);
    } else if (isMember && hasOwnDescriptor(type)) {
        // The descriptor opcodes know no member offset and would reach the start of the record, so
        // the member's address is pushed instead.
        EmitAccess(loadAddress, symbol.storage, symbol.offset, member);
    } else {
        EmitLoad(symbol.storage, type, symbol.offset, notNothing, member);
    }
}

void VariableCode::PushSymbolAddress(const VariableSymbol& symbol, OffsetPair member) {
    if (symbol.flags & variableMe) {
        // Me is a value without a variable. The object is pushed and a temporary of its type
        // supplied, so that there is an address to pass.
        compiler.code.Emit(Opcode::ME);
        compiler.code.Emit(Opcode::GENREF_TEMP_O, compiler.storage.TemporaryOfType(symbol.type));
    } else if (!holdsAddress(symbol)) {
        EmitAddress(symbol.storage, symbol.type, symbol.offset, false, member);
    } else if (member.packed) {
        compiler.code.Emit(Opcode::PUSH_ADDR_MEM_RECOFF, symbol.offset,
                           compiler.module.AddRecordOffset(member));
    } else {
        // The slot already holds an address, so it is read and not addressed itself.
        compiler.code.Emit(Opcode::PUSH_ADDR, symbol.offset);
    }
}

void VariableCode::PushLocalAddress(ORX_DATATYPE type, uint16_t frameOffset) {
    EmitAddress(StorageKind::Local, type, frameOffset, true);
}

void VariableCode::PushLocalArgument(ORX_DATATYPE type, uint16_t frameOffset) {
    EmitLoad(StorageKind::Local, type, frameOffset);
}

void VariableCode::ReadFixedString(Operand& operand) {
    bool locked = EmitLock(operand, 1);
    uint16_t length = fixedLengthOf(operand.type);
    compiler.code.Emit(Opcode::GET_FIXED, length, compiler.storage.StringTemporary());
    EmitUnlock(locked);
    // Changed only now, because the length above is read from the old type.
    operand.type = ORX_DATATYPE_STRING;
}

// Grades how much a value needs its lock: 0 needs none, 1 is locked when level 1 is asked for, 2
// for level 1 as well as 2. EmitLock with level 2 therefore passes over a String but locks a
// Double.
uint8_t VariableCode::LockLevelOf(ORX_DATATYPE type) {
    switch (typeCodeOf(type)) {
        case TypeCode::String:
        case TypeCode::Record:
        case TypeCode::Dialog: return 1;
        case TypeCode::Integer:
        case TypeCode::Long: return 0;
        default: return 2;
    }
}

uint8_t VariableCode::LockIdOf(const VariableSymbol& symbol) {
    // The kind is tested before the storage: a parameter is locked by its position. Static
    // variables share the lock of the module's variables.
    if (symbol.kind == SymbolKind::Parameter) return uint8_t(symbol.position);
    if (symbol.storage == StorageKind::Global) return lockGlobal;
    if (symbol.storage == StorageKind::Module || (symbol.flags & variableStatic)) return lockModule;
    return lockNone;
}

bool VariableCode::EmitLock(Operand& operand, uint8_t level) {
    // The last test matters for level 0, which asks for any lock at all: a lockLevel of 0 is not
    // below it but still means that no lock is needed.
    if (!operand.Is(operandNeedsLock) || operand.lockLevel < level || !operand.lockLevel) return false;
    // Marks the lock as done, so that a second call for the same operand emits nothing.
    operand.lockLevel = 0;
    if (operand.lockId == lockGlobal)
        compiler.code.Emit(Opcode::LOCK_GLOBALVAR);
    else if (operand.lockId == lockModule)
        compiler.code.Emit(Opcode::LOCK_MODULEVAR);
    else
        compiler.code.Emit(Opcode::LOCK_PARAM, operand.lockId);
    return true;
}

bool VariableCode::EmitLockPair(Operand& first, Operand& second, uint8_t level) {
    auto needsLock = [level](const Operand& operand) {
        return operand.Is(operandNeedsLock) && operand.lockLevel && operand.lockLevel >= level;
    };
    // If at most one of the two needs a lock, the single form will do. Two single locks would face
    // just one UNLOCK.
    if (!needsLock(first) || !needsLock(second)) {
        bool locked = EmitLock(first, level);
        return EmitLock(second, level) || locked;
    }
    compiler.code.Emit(Opcode::LOCK_TWO_B);
    compiler.code.EmitByte(first.lockId);
    compiler.code.EmitByte(second.lockId);
    first.lockLevel = second.lockLevel = 0;
    return true;
}

void VariableCode::EmitUnlock(bool locked) {
    if (locked) compiler.code.Emit(Opcode::UNLOCK);
}
