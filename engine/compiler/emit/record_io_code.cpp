#include "compiler/emit/record_io_code.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/lookup.h"
#include "core/symbols/type_descriptor.h"

struct orxRecordIoCode::Opcodes {
    orxOpcode bytes, string, variant, record, end;
    bool isGet;
};

void orxRecordIoCode::EmitPut(orxOperand& fileNumber, orxSavedOperand* recordNumber, orxOperand& value) {
    using enum orxOpcode;
    EmitRecordIo({PUT_BYTES, PUT_STRING, PUT_VARIANT, PUT_RECORD, PUT_TERM, false}, fileNumber, recordNumber,
                 value);
}

void orxRecordIoCode::EmitGet(orxOperand& fileNumber, orxSavedOperand* recordNumber, orxOperand& target) {
    using enum orxOpcode;
    EmitRecordIo({GET_BYTES, GET_STRING, GET_VARIANT, GET_RECORD, GET_TERM, true}, fileNumber, recordNumber,
                 target);
}

// The file number is on the stack and stays there for the transfer.
void orxRecordIoCode::EmitSeek(orxSavedOperand* recordNumber) {
    if (!recordNumber) return;
    compiler.code.Emit(orxOpcode::DUP2);
    uint16_t slot = compiler.storage.TemporaryOfType(ORX_DATATYPE_INTEGER);
    compiler.variables.PushLocalAddress(ORX_DATATYPE_INTEGER, slot);
    compiler.code.Emit(orxOpcode::STORE2);
    orxOperand number{};
    number.type = ORX_DATATYPE_INTEGER;
    number.codeOffset = compiler.code.Offset();
    compiler.variables.PushLocalArgument(ORX_DATATYPE_INTEGER, slot);
    compiler.builtins.CallBuiltinById(orxBuiltinId::SetSeek,
                                      {compiler.operands.MakeArgument(number), recordNumber});
}

// Only what can be assigned to: a variable, or a property that can be written.
bool orxRecordIoCode::BindGetTarget(orxOperand& target) {
    if (!compiler.assignments.BindTarget(target, ORX_DATATYPE_VARIANT)) return false;
    const orxNamePart& last = orxNameResolver::LastPart(*target.path);
    bool isConstant = target.path->symbol->kind == orxSymbolKind::Constant;
    if (!isConstant && (!last.member || last.member->IsPropertyPut())) return true;
    compiler.errors.RaiseError(Message::ExpectedVariable);
    return false;
}

void orxRecordIoCode::EmitRecordIo(const Opcodes& opcodes, orxOperand& fileNumber,
                                   orxSavedOperand* recordNumber, orxOperand& item) {
    item.flags |= orxOperandArgument;  // an object stands for itself here, so that its use is reported
    if (opcodes.isGet && !BindGetTarget(item)) return;
    bool isName = item.Is(orxOperandName);
    bool isAddressable = isName && compiler.references.IsAddressable(item);
    // The value may have been written behind the file number already.
    orxSavedOperand* value = isName ? nullptr : compiler.operands.MakeArgument(item);
    compiler.operands.MaterializeOperand(fileNumber);
    EmitSeek(recordNumber);
    ORX_DATATYPE type = compiler.operands.ValueType(item);
    orxTypeCode code = orxTypeCodeOf(type);
    if (orxIsObjectType(code) || code == orxTypeCode::Dialog) {
        compiler.errors.RaiseError(Message::IllegalUseOfObject);
    } else if (type & ORX_DATATYPE_ARRAY) {
        compiler.errors.RaiseError(Message::ArrayInExpression);
    } else if (isAddressable) {
        compiler.code.Emit(orxOpcode::DUP2);
        if (code == orxTypeCode::Record)
            TransferRecord(opcodes, item);
        else if (compiler.access.EmitNameAddress(item))
            EmitTransfer(opcodes, type, item);
    } else if (opcodes.isGet) {
        GetThroughTemporary(opcodes, item);
    } else {
        compiler.code.Emit(orxOpcode::DUP2);
        orxOperand& written = value ? value->operand : item;
        if (value && value->code.length) compiler.operands.PasteCode(value->code, written);
        compiler.operands.MaterializeOperand(written);
        compiler.arguments.ReferenceToTemporary(written);
        EmitTransfer(opcodes, written.type, written);
    }
    compiler.code.Emit(opcodes.end);
}

void orxRecordIoCode::GetThroughTemporary(const Opcodes& opcodes, orxOperand& target) {
    ORX_DATATYPE type = compiler.access.BuildAccessChain(target.path).assignedType;
    uint16_t slot = compiler.storage.TemporaryOfType(type);
    orxOperand read{};
    read.type = type;
    compiler.code.Emit(orxOpcode::DUP2);
    compiler.variables.PushLocalAddress(type, slot);
    EmitTransfer(opcodes, type, read);
    read.codeOffset = compiler.code.Offset();
    compiler.variables.PushLocalArgument(type, slot);
    compiler.assignments.EmitAssignment(target, *compiler.operands.MakeArgument(read), false);
}

// The item's address is on the stack.
void orxRecordIoCode::EmitTransfer(const Opcodes& opcodes, ORX_DATATYPE type, orxOperand& item) {
    orxTypeCode code = orxTypeCodeOf(type);
    if (code == orxTypeCode::String)
        compiler.operands.EmitInteger(0);
    else if (code != orxTypeCode::Variant)
        compiler.operands.EmitInteger(
            int16_t(compiler.declarations.TypeSize(type | ORX_DATATYPE_BYVAL, orxSizeKind::Packed)));
    bool locked = compiler.variables.EmitLock(item, 1);
    compiler.code.Emit(code == orxTypeCode::String    ? opcodes.string
                       : code == orxTypeCode::Variant ? opcodes.variant
                                                      : opcodes.bytes);
    compiler.variables.EmitUnlock(locked);
}

void orxRecordIoCode::TransferRecord(const Opcodes& opcodes, orxOperand& item) {
    orxTypeDescriptor& record = *DescriptorFromTypeHandle(compiler.instance, orxTypeHandleOf(item.type));
    uint16_t index = compiler.image.RegisterRecordType(record);
    if (!compiler.access.EmitNameAddress(item) || !CanTransfer(record)) return;
    bool locked = compiler.variables.EmitLock(item, 1);
    compiler.code.Emit(opcodes.record, index);
    compiler.variables.EmitUnlock(locked);
}

bool orxRecordIoCode::CanTransfer(const orxTypeDescriptor& record) {
    if (!(record.memberFlags & 3)) return true;
    for (const orxSymbol* member = record.members.First(); member; member = member->next) {
        orxTypeCode code = orxTypeCodeOf(member->type);
        if (code == orxTypeCode::Record) {
            if (!CanTransfer(*DescriptorFromTypeHandle(compiler.instance, orxTypeHandleOf(member->type))))
                return false;
        } else if (orxIsObjectType(code)) {
            compiler.errors.RaiseError(Message::IllegalUseOfObject);
            return false;
        }
    }
    return true;
}

void orxRecordIoCode::EmitErase(orxOperand& array) {
    if (!array.path) return;  // the name's error is reported
    const char* name = array.path->name;
    ORX_DATATYPE type = compiler.access.EmitNameAddress(array);
    if (type && !(type & ORX_DATATYPE_ARRAY)) compiler.errors.RaiseError(Message::NotAnArray, name);
    compiler.code.Emit(orxOpcode::ERASE);
}

uint16_t orxRecordIoCode::CheckOpenMode(uint16_t mode) {
    constexpr uint16_t lockBits = 0x0f00;
    uint16_t locks = mode & lockBits, rest = mode & uint16_t(~lockBits);
    switch (rest) {
        case orxOpenAppend | orxOpenReads:
        case orxOpenInput | orxOpenWrites:
        case orxOpenInput | orxOpenReads | orxOpenWrites:
        case orxOpenOutput | orxOpenReads:
        case orxOpenOutput | orxOpenReads | orxOpenWrites:
            compiler.errors.RaiseError(Message::SyntaxError);
            break;
        case orxOpenAppend: rest |= orxOpenWrites; break;
        case orxOpenInput: rest |= orxOpenReads; break;
        case orxOpenOutput: rest |= orxOpenWrites; break;
        default: break;
    }
    return rest | locks;
}
