/*
 * Emits the code of Put and Get, and also of Erase and the check of an Open mode. EmitPut and
 * EmitGet differ in their set of opcodes and share EmitRecordIo, which writes the file number, an
 * optional seek, the transfer and the end instruction. The file number stays on the stack until
 * that end, so steps that use it up work on a copy made by DUP2. An item with an address is
 * transferred in place; other values of Put are written from a temporary, and other targets of Get
 * are read into one and then assigned.
 */
#include "compiler/emit/record_io_code.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/lookup.h"
#include "core/symbols/type_descriptor.h"

struct RecordIoCode::Opcodes {
    Opcode bytes, string, variant, record, end;
    bool isGet;
};

void RecordIoCode::EmitPut(Operand& fileNumber, SavedOperand* recordNumber, Operand& value) {
    using enum Opcode;
    EmitRecordIo({PUT_BYTES, PUT_STRING, PUT_VARIANT, PUT_RECORD, PUT_TERM, false}, fileNumber, recordNumber,
                 value);
}

void RecordIoCode::EmitGet(Operand& fileNumber, SavedOperand* recordNumber, Operand& target) {
    using enum Opcode;
    EmitRecordIo({GET_BYTES, GET_STRING, GET_VARIANT, GET_RECORD, GET_TERM, true}, fileNumber, recordNumber,
                 target);
}

// The file number is on the stack and stays there for the transfer.
void RecordIoCode::EmitSeek(SavedOperand* recordNumber) {
    if (!recordNumber) return;
    // SetSeek needs the file number as an argument with code of its own. A copy is therefore
    // stored in an Integer temporary and pushed again from there, while the original stays on the
    // stack.
    compiler.code.Emit(Opcode::DUP2);
    uint16_t slot = compiler.storage.TemporaryOfType(ORX_DATATYPE_INTEGER);
    compiler.variables.PushLocalAddress(ORX_DATATYPE_INTEGER, slot);
    compiler.code.Emit(Opcode::STORE2);
    Operand number{};
    number.type = ORX_DATATYPE_INTEGER;
    // The offset is taken before the push, so that MakeArgument cuts out the code of that push and
    // not the store in front of it.
    number.codeOffset = compiler.code.Offset();
    compiler.variables.PushLocalArgument(ORX_DATATYPE_INTEGER, slot);
    compiler.builtins.CallBuiltinById(BuiltinId::SetSeek,
                                      {compiler.operands.MakeArgument(number), recordNumber});
}

// Only what can be assigned to: a variable, or a property that can be written.
bool RecordIoCode::BindGetTarget(Operand& target) {
    if (!compiler.assignments.BindTarget(target, ORX_DATATYPE_VARIANT)) return false;
    const NamePart& last = NameResolver::LastPart(*target.path);
    // A last part without a member is accepted as a variable, and one with a member must be a
    // property put. A constant is refused whatever its last part is.
    bool isConstant = target.path->symbol->kind == SymbolKind::Constant;
    if (!isConstant && (!last.member || last.member->IsPropertyPut())) return true;
    compiler.errors.RaiseError(Message::ExpectedVariable);
    return false;
}

void RecordIoCode::EmitRecordIo(const Opcodes& opcodes, Operand& fileNumber, SavedOperand* recordNumber,
                                Operand& item) {
    item.flags |= operandArgument;  // an object stands for itself here, so that its use is reported
    // The target is bound before any code is written, so a refused one leaves neither a file
    // number nor an end instruction behind.
    if (opcodes.isGet && !BindGetTarget(item)) return;
    bool isName = item.Is(operandName);
    bool isAddressable = isName && compiler.references.IsAddressable(item);
    // The value may have been written behind the file number already.
    SavedOperand* value = isName ? nullptr : compiler.operands.MakeArgument(item);
    // With the value's code cut out, the file number comes first and lies beneath everything that
    // follows.
    compiler.operands.MaterializeOperand(fileNumber);
    EmitSeek(recordNumber);
    ORX_DATATYPE type = compiler.operands.ValueType(item);
    TypeCode code = typeCodeOf(type);
    // The errors below don't return: the end instruction is still emitted, to match the file
    // number already written.
    if (isObjectType(code) || code == TypeCode::Dialog) {
        compiler.errors.RaiseError(Message::IllegalUseOfObject);
    } else if (type & ORX_DATATYPE_ARRAY) {
        compiler.errors.RaiseError(Message::ArrayInExpression);
    } else if (isAddressable) {
        compiler.code.Emit(Opcode::DUP2);
        if (code == TypeCode::Record)
            TransferRecord(opcodes, item);
        else if (compiler.access.EmitNameAddress(item))
            EmitTransfer(opcodes, type, item);
    } else if (opcodes.isGet) {
        GetThroughTemporary(opcodes, item);
    } else {
        compiler.code.Emit(Opcode::DUP2);
        // A computed value comes back from its saved argument. A name without an address has none
        // and is written from the item itself.
        Operand& written = value ? value->operand : item;
        if (value && value->code.length) compiler.operands.PasteCode(value->code, written);
        compiler.operands.MaterializeOperand(written);
        // The transfer works on an address, so a value that was only computed has to be put in a
        // temporary first.
        compiler.arguments.ReferenceToTemporary(written);
        EmitTransfer(opcodes, written.type, written);
    }
    compiler.code.Emit(opcodes.end);
}

// For a target without an address, such as a property: the data is read into a temporary of the
// type the target is assigned, and then an ordinary assignment stores it.
void RecordIoCode::GetThroughTemporary(const Opcodes& opcodes, Operand& target) {
    ORX_DATATYPE type = compiler.access.BuildAccessChain(target.path).assignedType;
    uint16_t slot = compiler.storage.TemporaryOfType(type);
    Operand read{};
    read.type = type;
    compiler.code.Emit(Opcode::DUP2);
    compiler.variables.PushLocalAddress(type, slot);
    EmitTransfer(opcodes, type, read);
    // Taken behind the transfer, so that the assignment's argument holds only the push of the
    // temporary and not the reading.
    read.codeOffset = compiler.code.Offset();
    compiler.variables.PushLocalArgument(type, slot);
    compiler.assignments.EmitAssignment(target, *compiler.operands.MakeArgument(read), false);
}

// The item's address is on the stack.
void RecordIoCode::EmitTransfer(const Opcodes& opcodes, ORX_DATATYPE type, Operand& item) {
    TypeCode code = typeCodeOf(type);
    // A String gets a length of 0 and a Variant none at all; other types push their packed size.
    // That size travels as an Integer, so it has to fit in 16 bits with a sign.
    if (code == TypeCode::String)
        compiler.operands.EmitInteger(0);
    else if (code != TypeCode::Variant)
        compiler.operands.EmitInteger(int16_t(sizeOfType(compiler.instance, type).packed));
    bool locked = compiler.variables.EmitLock(item, 1);
    compiler.code.Emit(code == TypeCode::String    ? opcodes.string
                       : code == TypeCode::Variant ? opcodes.variant
                                                   : opcodes.bytes);
    compiler.variables.EmitUnlock(locked);
}

void RecordIoCode::TransferRecord(const Opcodes& opcodes, Operand& item) {
    TypeDescriptor& record = *descriptorFromTypeHandle(compiler.instance, typeHandleOf(item.type));
    uint16_t index = compiler.image.RegisterRecordType(record);
    // If the address fails, the members aren't examined, which avoids a second message. The
    // address is written before CanTransfer can refuse the record.
    if (!compiler.access.EmitNameAddress(item) || !CanTransfer(record)) return;
    bool locked = compiler.variables.EmitLock(item, 1);
    compiler.code.Emit(opcodes.record, index);
    compiler.variables.EmitUnlock(locked);
}

// Looks for objects among the members, also inside nested records. The innermost record that holds
// one raises the error, and the outer calls only pass false on, so it is reported once.
bool RecordIoCode::CanTransfer(const TypeDescriptor& record) {
    // A record with neither of the two lowest flag bits set is accepted without a walk through its
    // members.
    if (!(record.memberFlags & 3)) return true;
    for (const Symbol* member = record.members.First(); member; member = member->next) {
        TypeCode code = typeCodeOf(member->type);
        if (code == TypeCode::Record) {
            if (!CanTransfer(*descriptorFromTypeHandle(compiler.instance, typeHandleOf(member->type))))
                return false;
        } else if (isObjectType(code)) {
            compiler.errors.RaiseError(Message::IllegalUseOfObject);
            return false;
        }
    }
    return true;
}

void RecordIoCode::EmitErase(Operand& array) {
    if (!array.path) return;  // the name's error is reported
    const char* name = array.path->name;
    ORX_DATATYPE type = compiler.access.EmitNameAddress(array);
    // A type of 0 means that no address could be emitted, and it gets no further message here.
    if (type && !(type & ORX_DATATYPE_ARRAY)) compiler.errors.RaiseError(Message::NotAnArray, name);
    compiler.code.Emit(Opcode::ERASE);
}

// Fills in the access that a mode implies: Append and Output write, Input reads. Access that
// contradicts the mode is a SyntaxError, and the mode is then returned unchanged.
uint16_t RecordIoCode::CheckOpenMode(uint16_t mode) {
    constexpr uint16_t lockBits = 0x0f00;
    // The lock bits are set aside so that the cases compare only mode and access, and are put back
    // at the end. openInput with 0x0100 matches openInput alone and returns openInput, openReads
    // and 0x0100 together.
    uint16_t locks = mode & lockBits, rest = mode & uint16_t(~lockBits);
    switch (rest) {
        case openAppend | openReads:
        case openInput | openWrites:
        case openInput | openReads | openWrites:
        case openOutput | openReads:
        case openOutput | openReads | openWrites: compiler.errors.RaiseError(Message::SyntaxError); break;
        case openAppend: rest |= openWrites; break;
        case openInput: rest |= openReads; break;
        case openOutput: rest |= openWrites; break;
        default: break;
    }
    return rest | locks;
}
