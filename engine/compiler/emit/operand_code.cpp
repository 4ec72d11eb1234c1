#include "compiler/emit/operand_code.h"

#include <cstring>

#include "compiler/emit/base_types.h"
#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/memory/cells.h"
#include "core/symbols/lookup.h"
#include "core/values/variant.h"

namespace {

void makeConstant(Operand& operand, ORX_DATATYPE type, ORX_VARTYPE varType) {
    operand = {};
    operand.type = type;
    operand.flags = operandConstant;
    operand.constant.type = varType;
}

ORX_VARTYPE varTypeOf(const Operand& operand) {
    return operand.Is(operandConstant) ? ORX_VARTYPE(operand.constant.type) : dataTypeToVarType(operand.type);
}

// Null and a missing argument are Variants on the stack.
ORX_DATATYPE typeOfConstant(const ORX_VARIANT& value) {
    bool isVariant = value.type == ORX_VT_NULL || value.type == ORX_VT_ERROR;
    return isVariant ? ORX_DATATYPE_VARIANT : baseTypeTable[value.type].type;
}

bool isBetween(ORX_VARTYPE type, ORX_VARTYPE low, ORX_VARTYPE high) {
    return type >= low && type <= high;
}

// Text becomes a number, and a number text, only where the macro asks for it.
bool isRefused(ORX_VARTYPE from, ORX_VARTYPE to) {
    if (to == ORX_VT_NULL) return true;
    if (from == ORX_VT_STRING) return to == ORX_VT_EMPTY || isBetween(to, ORX_VT_INTEGER, ORX_VT_DATE);
    return to == ORX_VT_STRING && isBetween(from, ORX_VT_INTEGER, ORX_VT_CURRENCY);
}

}  // namespace

void OperandCode::MakeNullOperand(Operand& operand) {
    makeConstant(operand, ORX_DATATYPE_VARIANT, ORX_VT_NULL);
}

void OperandCode::MakeNothingOperand(Operand& operand) {
    makeConstant(operand, ORX_DATATYPE_CLASS, ORX_VT_OBJECT);
    operand.flags |= operandObject;
}

void OperandCode::MakeIntegerOperand(Operand& operand, int16_t value) {
    makeConstant(operand, ORX_DATATYPE_INTEGER, ORX_VT_INTEGER);
    operand.constant.asInteger = value;
}

void OperandCode::MakeLongOperand(Operand& operand, int32_t value) {
    makeConstant(operand, ORX_DATATYPE_LONG, ORX_VT_LONG);
    operand.constant.asLong = value;
}

void OperandCode::MakeStringOperand(Operand& operand, std::string_view text) {
    makeConstant(operand, ORX_DATATYPE_STRING, ORX_VT_STRING);
    if (!text.empty()) operand.constant.asString = OrxAllocStringLen(text.data(), uint16_t(text.size()));
    HoldConstant(operand.constant);
}

void OperandCode::MakeErrorOperand(Operand& operand) {
    MakeLongOperand(operand, 0);
}

void OperandCode::ErrorOperand(Operand& operand) {
    operand = {};
    operand.type = ORX_DATATYPE_INTEGER;
    operand.codeOffset = EmitInteger(1);
}

void OperandCode::HoldConstant(const ORX_VARIANT& constant) {
    if (constant.type == ORX_VT_STRING && constant.asString) heldStrings.push_back(constant.asString);
}

void OperandCode::ReleaseConstants() {
    for (ORX_BSTR text : heldStrings) OrxFreeString(text);
    heldStrings.clear();
}

uint16_t OperandCode::EmitInteger(int16_t value) {
    if (value >= 0 && value <= 31) return compiler.code.Emit(Opcode(uint16_t(Opcode::PUSHI_0) + value));
    return compiler.code.Emit(Opcode::PUSHI2, uint16_t(value));
}

uint16_t OperandCode::EmitStringConstant(std::string_view text) {
    if (text.empty()) return compiler.code.Emit(Opcode::NULL_STRING);
    std::string stored(2, 0);
    writeAt<uint16_t>(stored.data(), uint16_t(text.size()));
    stored.append(text).push_back(0);
    uint32_t offset = compiler.module.AddConstant(stored.data(), uint32_t(stored.size()));
    uint16_t slot = compiler.storage.TemporaryOfSize(8);
    if (offset < 0xffff) return compiler.code.Emit(Opcode::CONST_STRING, slot, uint16_t(offset));
    uint16_t start = compiler.code.Emit(Opcode::CONST_STRING_L, slot);
    compiler.code.EmitLong(offset);
    return start;
}

void OperandCode::EmitConstant(const ORX_VARIANT& value) {
    CodeBuffer& code = compiler.code;
    switch (value.type) {
        case ORX_VT_INTEGER: EmitInteger(value.asInteger); break;
        case ORX_VT_LONG:
        case ORX_VT_SINGLE:
            if (value.type == ORX_VT_LONG ? value.asLong == 0 : value.asSingle == 0) {
                code.Emit(Opcode::PUSHZ4);
            } else {
                code.Emit(Opcode::PUSHI4);
                code.EmitLong(uint32_t(value.asLong));
            }
            break;
        case ORX_VT_DOUBLE:
        case ORX_VT_DATE:
        case ORX_VT_CURRENCY:
            if (value.type == ORX_VT_CURRENCY ? value.asCurrency == 0 : value.asDouble == 0) {
                code.Emit(Opcode::PUSHZ8);
            } else {
                code.Emit(value.type == ORX_VT_CURRENCY ? Opcode::PUSHCY : Opcode::PUSHI8);
                code.EmitBytes(&value.asCurrency, 8);
            }
            break;
        case ORX_VT_STRING:
            EmitStringConstant({static_cast<const char*>(value.asString), OrxStringLen(value.asString)});
            break;
        case ORX_VT_OBJECT: code.Emit(Opcode::PUSHZ4); break;
        case ORX_VT_NULL: code.Emit(Opcode::PUSH_NULL); break;
        case ORX_VT_ERROR: code.Emit(Opcode::PUSH_MISSING); break;
        default: break;
    }
}

void OperandCode::MaterializeOperand(Operand& operand) {
    if (operand.Is(operandName)) {
        compiler.access.LoadNameOperand(operand);
        return;
    }
    if (!operand.Is(operandConstant)) return;
    operand.codeOffset = compiler.code.Offset();
    operand.flags &= uint16_t(~operandConstant);
    operand.type = typeOfConstant(operand.constant);
    EmitConstant(operand.constant);
}

CodeFragment OperandCode::CutCode(const Operand& operand) {
    if (operand.Is(operandConstant | operandName)) return {};
    return compiler.code.Cut(operand.codeOffset);
}

void OperandCode::PasteCode(const CodeFragment& fragment, Operand& operand) {
    operand.codeOffset = compiler.code.Paste(fragment);
}

void OperandCode::EmitSaved(SavedOperand& saved) {
    if (saved.code.length) PasteCode(saved.code, saved.operand);
    MaterializeOperand(saved.operand);
}

void OperandCode::EmitSaved(SavedOperand& saved, ORX_DATATYPE type) {
    if (saved.code.length) PasteCode(saved.code, saved.operand);
    compiler.access.LoadNameOperand(saved.operand);
    Coerce(saved.operand, type);
    MaterializeOperand(saved.operand);
}

SavedOperand* OperandCode::MakeArgument(const Operand& operand) {
    auto* argument = compiler.arena.New<SavedOperand>();
    argument->code = CutCode(operand);
    argument->operand = operand;
    return argument;
}

SavedOperand* OperandCode::MakeIntegerArgument(int16_t value) {
    Operand operand;
    MakeIntegerOperand(operand, value);
    return MakeArgument(operand);
}

SavedOperand* OperandCode::MakeLongArgument(int32_t value) {
    Operand operand;
    MakeLongOperand(operand, value);
    return MakeArgument(operand);
}

SavedOperand* OperandCode::MissingArgument() {
    Operand operand;
    makeConstant(operand, missingArgument, ORX_VT_ERROR);
    operand.constant.asLong = int32_t(parameterNotFound);
    SavedOperand* argument = MakeArgument(operand);
    argument->argumentType = missingArgument;
    return argument;
}

ArgumentList* OperandCode::NewArgumentCell(SavedOperand* argument, ArgumentList* next) {
    return compiler.arena.New<ArgumentList>(argument, next);
}

int16_t OperandCode::ConvertConstant(Operand& operand, ORX_VARTYPE target) {
    ORX_VARIANT converted{};
    int16_t error = changeVariantType(compiler.context, converted, operand.constant, target);
    if (error == Message::TypeMismatch) return Message::CannotConvert;
    if (error) return error;
    HoldConstant(converted);
    operand.constant = converted;
    operand.type = baseTypeTable[converted.type].type;
    return 0;
}

int16_t OperandCode::ConvertOperand(Operand& operand, ORX_VARTYPE target) {
    ORX_VARTYPE source = varTypeOf(operand);
    if (source == target) return 0;
    if (source == noVarType || isRefused(source, target)) return Message::CannotConvert;
    if (target == ORX_VT_VARIANT) {
        MaterializeOperand(operand);
        if (operand.type == ORX_DATATYPE_VARIANT) return 0;
    } else if (source == ORX_VT_NULL) {
        return Message::CannotConvert;
    }
    if (operand.Is(operandConstant)) return ConvertConstant(operand, target);
    if (source == ORX_VT_EMPTY) {
        operand.type = baseTypeTable[uint16_t(target)].type;
        return 0;
    }
    return compiler.operators.EmitConversion(operand, source, target) ? 0 : Message::CannotConvert;
}

void OperandCode::Coerce(Operand& operand, ORX_DATATYPE target, bool condition) {
    ORX_DATATYPE source = ValueType(operand);
    TypeCode sourceCode = typeCodeOf(source), targetCode = typeCodeOf(target);
    if (source == target || sourceCode == TypeCode::Any) return;
    if (sourceCode == TypeCode::String && target == (ORX_DATATYPE_STRING | ORX_DATATYPE_BYVAL)) {
        EmitLocked(operand, Opcode::DEREF_DESCR);
        return;
    }
    if (condition && CoerceToCondition(operand, sourceCode)) return;
    int16_t error = 0;
    if (isObjectType(targetCode) && (isObjectType(sourceCode) || sourceCode == TypeCode::Variant)) {
        error = CoerceToObject(operand, source, target);
    } else if (isObjectType(sourceCode) && targetCode == TypeCode::Variant) {
        MaterializeOperand(operand);
        compiler.code.Emit(Opcode::CVT_OBJ2V, typeHandleOf(source));
        operand.type = ORX_DATATYPE_VARIANT;
        compiler.storage.NoteTemporary();
    } else if (source == missingArgument) {
        if (const BaseType* row = findBaseType(target)) compiler.code.Emit(row->pushZero);
        operand.flags &= uint16_t(~operandConstant);
        operand.codeOffset = compiler.code.Offset();
        operand.type = target;
    } else {
        ORX_VARTYPE targetVarType = dataTypeToVarType(target);
        compiler.storage.NoteTemporary();
        error = targetVarType == noVarType ? Message::CannotConvert : ConvertOperand(operand, targetVarType);
    }
    if (!error) return;
    MakeErrorOperand(operand);
    if (error == Message::CannotConvert)
        compiler.errors.RaiseErrorOnce(Message::CannotConvert, TypeNameText(source), TypeNameText(target));
    else if (error == Message::Overflow)
        compiler.errors.With("too large for " + TypeNameText(target)).RaiseErrorOnce(error);
    else
        compiler.errors.RaiseErrorOnce(error);
}

void OperandCode::EmitLocked(Operand& operand, Opcode opcode) {
    MaterializeOperand(operand);
    bool locked = compiler.variables.EmitLock(operand, 1);
    compiler.code.Emit(opcode);
    compiler.variables.EmitUnlock(locked);
}

// Null counts as false, and a Variant is tested by an instruction of its own.
bool OperandCode::CoerceToCondition(Operand& operand, TypeCode source) {
    if (operand.Is(operandConstant) && operand.constant.type == ORX_VT_NULL) {
        MakeIntegerOperand(operand, 0);
        return true;
    }
    if (isNumericType(source) && source != TypeCode::Integer) return CompareWithZero(operand);
    if (source != TypeCode::Variant) return false;
    EmitLocked(operand, Opcode::CVT_V_I_FORIF);
    operand.type = ORX_DATATYPE(TypeCode::Condition);
    return true;
}

// Conditions are Integers, and a larger number counts as true too. Fractions are rounded as for an Integer.
bool OperandCode::CompareWithZero(Operand& operand) {
    if (ConvertOperand(operand, ORX_VT_LONG)) return false;
    Operand number = operand, zero;
    MakeLongOperand(zero, 0);
    compiler.operators.BinaryOperator(operators::notEqual, operand, number, zero);
    return true;
}

int16_t OperandCode::CoerceToObject(Operand& operand, ORX_DATATYPE source, ORX_DATATYPE target) {
    uint16_t from = typeHandleOf(source), to = typeHandleOf(target);
    if (typeCodeOf(source) == TypeCode::Variant) {
        MaterializeOperand(operand);
        compiler.code.Emit(Opcode::CVT_V2OBJ, to);
    } else if (source != ORX_DATATYPE_CLASS && !isDerivedFrom(compiler.instance, from, to)) {
        if (!allowsCheckedObjectConversion(compiler.instance, from, to))
            return Message::IllegalObjectAssignment;
        MaterializeOperand(operand);
        compiler.image.RegisterClassReference(source);
        compiler.image.RegisterClassReference(target);
        compiler.code.Emit(Opcode::CVT_OBJ2OBJ, from, to);
        compiler.storage.NoteTemporary();
        compiler.storage.NoteTemporary();
    }
    operand.type = target;
    return 0;
}

bool OperandCode::ConstantInteger(Operand& operand, int16_t error, int16_t& value) {
    bool fits = operand.Is(operandConstant) && ConvertOperand(operand, ORX_VT_INTEGER) == 0;
    value = fits ? operand.constant.asInteger : int16_t{0};
    if (!fits) compiler.errors.RaiseError(error);
    MakeErrorOperand(operand);
    return fits;
}

ORX_DATATYPE OperandCode::ValueType(const Operand& operand) const {
    if (!operand.Is(operandConstant) || operand.type == missingArgument) return operand.type;
    return typeOfConstant(operand.constant);
}

std::string OperandCode::TypeNameText(ORX_DATATYPE type) {
    TypeCode code = typeCodeOf(type);
    if (code == TypeCode::String) return compiler.instance.Text(Message::StringWord);
    if (const BaseType* row = findBaseType(type)) return row->name;
    if (code == TypeCode::Record) return compiler.instance.Text(Message::StructureWord);
    if (code == TypeCode::Dialog) return compiler.instance.Text(Message::UserDialogWords);
    return compiler.instance.Text(Message::UnknownWord);
}
