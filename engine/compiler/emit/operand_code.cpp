#include "compiler/emit/operand_code.h"

#include <cstring>

#include "compiler/emit/base_types.h"
#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/memory/cells.h"
#include "core/symbols/lookup.h"
#include "core/values/variant.h"

namespace {

void MakeConstant(orxOperand& operand, ORX_DATATYPE type, ORX_VARTYPE varType) {
    operand = {};
    operand.type = type;
    operand.flags = orxOperandConstant;
    operand.constant.type = varType;
}

ORX_VARTYPE VarTypeOf(const orxOperand& operand) {
    return operand.Is(orxOperandConstant) ? ORX_VARTYPE(operand.constant.type)
                                          : DataTypeToVarType(operand.type);
}

// Null and a missing argument are Variants on the stack.
ORX_DATATYPE TypeOfConstant(const ORX_VARIANT& value) {
    bool isVariant = value.type == ORX_VT_NULL || value.type == ORX_VT_ERROR;
    return isVariant ? ORX_DATATYPE_VARIANT : orxBaseTypeTable[value.type].type;
}

bool IsBetween(ORX_VARTYPE type, ORX_VARTYPE low, ORX_VARTYPE high) {
    return type >= low && type <= high;
}

// Text becomes a number, and a number text, only where the macro asks for it.
bool IsRefused(ORX_VARTYPE from, ORX_VARTYPE to) {
    if (to == ORX_VT_NULL) return true;
    if (from == ORX_VT_STRING) return to == ORX_VT_EMPTY || IsBetween(to, ORX_VT_INTEGER, ORX_VT_DATE);
    return to == ORX_VT_STRING && IsBetween(from, ORX_VT_INTEGER, ORX_VT_CURRENCY);
}

}  // namespace

void orxOperandCode::MakeNullOperand(orxOperand& operand) {
    MakeConstant(operand, ORX_DATATYPE_VARIANT, ORX_VT_NULL);
}

void orxOperandCode::MakeNothingOperand(orxOperand& operand) {
    MakeConstant(operand, ORX_DATATYPE_CLASS, ORX_VT_OBJECT);
    operand.flags |= orxOperandObject;
}

void orxOperandCode::MakeIntegerOperand(orxOperand& operand, int16_t value) {
    MakeConstant(operand, ORX_DATATYPE_INTEGER, ORX_VT_INTEGER);
    operand.constant.asInteger = value;
}

void orxOperandCode::MakeLongOperand(orxOperand& operand, int32_t value) {
    MakeConstant(operand, ORX_DATATYPE_LONG, ORX_VT_LONG);
    operand.constant.asLong = value;
}

void orxOperandCode::MakeStringOperand(orxOperand& operand, std::string_view text) {
    MakeConstant(operand, ORX_DATATYPE_STRING, ORX_VT_STRING);
    if (!text.empty()) operand.constant.asString = OrxAllocStringLen(text.data(), uint16_t(text.size()));
    HoldConstant(operand.constant);
}

void orxOperandCode::MakeErrorOperand(orxOperand& operand) {
    MakeLongOperand(operand, 0);
}

void orxOperandCode::ErrorOperand(orxOperand& operand) {
    operand = {};
    operand.type = ORX_DATATYPE_INTEGER;
    operand.codeOffset = EmitInteger(1);
}

void orxOperandCode::HoldConstant(const ORX_VARIANT& constant) {
    if (constant.type == ORX_VT_STRING && constant.asString) heldStrings.push_back(constant.asString);
}

void orxOperandCode::ReleaseConstants() {
    for (ORX_BSTR text : heldStrings) OrxFreeString(text);
    heldStrings.clear();
}

uint16_t orxOperandCode::EmitInteger(int16_t value) {
    if (value >= 0 && value <= 31) return compiler.code.Emit(orxOpcode(uint16_t(orxOpcode::PUSHI_0) + value));
    return compiler.code.Emit(orxOpcode::PUSHI2, uint16_t(value));
}

uint16_t orxOperandCode::EmitStringConstant(std::string_view text) {
    if (text.empty()) return compiler.code.Emit(orxOpcode::NULL_STRING);
    std::string stored(2, 0);
    orxWrite<uint16_t>(stored.data(), uint16_t(text.size()));
    stored.append(text).push_back(0);
    uint32_t offset = compiler.module.AddConstant(stored.data(), uint32_t(stored.size()));
    uint16_t slot = compiler.storage.TemporaryOfSize(8);
    if (offset < 0xffff) return compiler.code.Emit(orxOpcode::CONST_STRING, slot, uint16_t(offset));
    uint16_t start = compiler.code.Emit(orxOpcode::CONST_STRING_L, slot);
    compiler.code.EmitLong(offset);
    return start;
}

void orxOperandCode::EmitConstant(const ORX_VARIANT& value) {
    orxCodeBuffer& code = compiler.code;
    switch (value.type) {
        case ORX_VT_INTEGER: EmitInteger(value.asInteger); break;
        case ORX_VT_LONG:
        case ORX_VT_SINGLE:
            if (value.type == ORX_VT_LONG ? value.asLong == 0 : value.asSingle == 0) {
                code.Emit(orxOpcode::PUSHZ4);
            } else {
                code.Emit(orxOpcode::PUSHI4);
                code.EmitLong(uint32_t(value.asLong));
            }
            break;
        case ORX_VT_DOUBLE:
        case ORX_VT_DATE:
        case ORX_VT_CURRENCY:
            if (value.type == ORX_VT_CURRENCY ? value.asCurrency == 0 : value.asDouble == 0) {
                code.Emit(orxOpcode::PUSHZ8);
            } else {
                code.Emit(value.type == ORX_VT_CURRENCY ? orxOpcode::PUSHCY : orxOpcode::PUSHI8);
                code.EmitBytes(&value.asCurrency, 8);
            }
            break;
        case ORX_VT_STRING:
            EmitStringConstant({static_cast<const char*>(value.asString), OrxStringLen(value.asString)});
            break;
        case ORX_VT_OBJECT: code.Emit(orxOpcode::PUSHZ4); break;
        case ORX_VT_NULL: code.Emit(orxOpcode::PUSH_NULL); break;
        case ORX_VT_ERROR: code.Emit(orxOpcode::PUSH_MISSING); break;
        default: break;
    }
}

void orxOperandCode::MaterializeOperand(orxOperand& operand) {
    if (operand.Is(orxOperandName)) {
        compiler.access.LoadNameOperand(operand);
        return;
    }
    if (!operand.Is(orxOperandConstant)) return;
    operand.codeOffset = compiler.code.Offset();
    operand.flags &= uint16_t(~orxOperandConstant);
    operand.type = TypeOfConstant(operand.constant);
    EmitConstant(operand.constant);
}

orxCodeFragment orxOperandCode::CutCode(const orxOperand& operand) {
    if (operand.Is(orxOperandConstant | orxOperandName)) return {};
    return compiler.code.Cut(operand.codeOffset);
}

void orxOperandCode::PasteCode(const orxCodeFragment& fragment, orxOperand& operand) {
    operand.codeOffset = compiler.code.Paste(fragment);
}

void orxOperandCode::EmitSaved(orxSavedOperand& saved) {
    if (saved.code.length) PasteCode(saved.code, saved.operand);
    MaterializeOperand(saved.operand);
}

void orxOperandCode::EmitSaved(orxSavedOperand& saved, ORX_DATATYPE type) {
    if (saved.code.length) PasteCode(saved.code, saved.operand);
    compiler.access.LoadNameOperand(saved.operand);
    Coerce(saved.operand, type);
    MaterializeOperand(saved.operand);
}

orxSavedOperand* orxOperandCode::MakeArgument(const orxOperand& operand) {
    auto* argument = compiler.arena.New<orxSavedOperand>();
    argument->code = CutCode(operand);
    argument->operand = operand;
    return argument;
}

orxSavedOperand* orxOperandCode::MakeIntegerArgument(int16_t value) {
    orxOperand operand;
    MakeIntegerOperand(operand, value);
    return MakeArgument(operand);
}

orxSavedOperand* orxOperandCode::MakeLongArgument(int32_t value) {
    orxOperand operand;
    MakeLongOperand(operand, value);
    return MakeArgument(operand);
}

orxSavedOperand* orxOperandCode::MissingArgument() {
    orxOperand operand;
    MakeConstant(operand, orxMissingArgument, ORX_VT_ERROR);
    operand.constant.asLong = int32_t(orxParameterNotFound);
    orxSavedOperand* argument = MakeArgument(operand);
    argument->argumentType = orxMissingArgument;
    return argument;
}

orxArgumentList* orxOperandCode::NewArgumentCell(orxSavedOperand* argument, orxArgumentList* next) {
    return compiler.arena.New<orxArgumentList>(argument, next);
}

int16_t orxOperandCode::ConvertConstant(orxOperand& operand, ORX_VARTYPE target) {
    ORX_VARIANT converted{};
    int16_t error = ChangeVariantType(compiler.context, converted, operand.constant, target);
    if (error == Message::TypeMismatch) return Message::CannotConvert;
    if (error) return error;
    HoldConstant(converted);
    operand.constant = converted;
    operand.type = orxBaseTypeTable[converted.type].type;
    return 0;
}

int16_t orxOperandCode::ConvertOperand(orxOperand& operand, ORX_VARTYPE target) {
    ORX_VARTYPE source = VarTypeOf(operand);
    if (source == target) return 0;
    if (source == orxNoVarType || IsRefused(source, target)) return Message::CannotConvert;
    if (target == ORX_VT_VARIANT) {
        MaterializeOperand(operand);
        if (operand.type == ORX_DATATYPE_VARIANT) return 0;
    } else if (source == ORX_VT_NULL) {
        return Message::CannotConvert;
    }
    if (operand.Is(orxOperandConstant)) return ConvertConstant(operand, target);
    if (source == ORX_VT_EMPTY) {
        operand.type = orxBaseTypeTable[uint16_t(target)].type;
        return 0;
    }
    return compiler.operators.EmitConversion(operand, source, target) ? 0 : Message::CannotConvert;
}

void orxOperandCode::Coerce(orxOperand& operand, ORX_DATATYPE target, bool condition) {
    ORX_DATATYPE source = ValueType(operand);
    orxTypeCode sourceCode = orxTypeCodeOf(source), targetCode = orxTypeCodeOf(target);
    if (source == target || sourceCode == orxTypeCode::Any) return;
    if (sourceCode == orxTypeCode::String && target == (ORX_DATATYPE_STRING | ORX_DATATYPE_BYVAL)) {
        EmitLocked(operand, orxOpcode::DEREF_DESCR);
        return;
    }
    if (condition && CoerceToCondition(operand, sourceCode)) return;
    int16_t error = 0;
    if (orxIsObjectType(targetCode) && (orxIsObjectType(sourceCode) || sourceCode == orxTypeCode::Variant)) {
        error = CoerceToObject(operand, source, target);
    } else if (orxIsObjectType(sourceCode) && targetCode == orxTypeCode::Variant) {
        MaterializeOperand(operand);
        compiler.code.Emit(orxOpcode::CVT_OBJ2V, orxTypeHandleOf(source));
        operand.type = ORX_DATATYPE_VARIANT;
        compiler.storage.NoteTemporary();
    } else if (source == orxMissingArgument) {
        if (const orxBaseType* row = orxFindBaseType(target)) compiler.code.Emit(row->pushZero);
        operand.flags &= uint16_t(~orxOperandConstant);
        operand.codeOffset = compiler.code.Offset();
        operand.type = target;
    } else {
        ORX_VARTYPE targetVarType = DataTypeToVarType(target);
        compiler.storage.NoteTemporary();
        error =
            targetVarType == orxNoVarType ? Message::CannotConvert : ConvertOperand(operand, targetVarType);
    }
    if (!error) return;
    MakeErrorOperand(operand);
    if (error == Message::CannotConvert && !compiler.errors.Failed())
        compiler.errors.With(ErrorAdvice::AboutConversion(source, target));
    if (error == Message::CannotConvert)
        compiler.errors.RaiseErrorOnce(Message::CannotConvert, TypeNameText(source), TypeNameText(target));
    else
        compiler.errors.RaiseErrorOnce(error);
}

void orxOperandCode::EmitLocked(orxOperand& operand, orxOpcode opcode) {
    MaterializeOperand(operand);
    bool locked = compiler.variables.EmitLock(operand, 1);
    compiler.code.Emit(opcode);
    compiler.variables.EmitUnlock(locked);
}

// Null counts as false, and a Variant is tested by an instruction of its own.
bool orxOperandCode::CoerceToCondition(orxOperand& operand, orxTypeCode source) {
    if (operand.Is(orxOperandConstant) && operand.constant.type == ORX_VT_NULL) {
        MakeIntegerOperand(operand, 0);
        return true;
    }
    if (orxIsNumericType(source) && source != orxTypeCode::Integer) return CompareWithZero(operand);
    if (source != orxTypeCode::Variant) return false;
    EmitLocked(operand, orxOpcode::CVT_V_I_FORIF);
    operand.type = ORX_DATATYPE(orxTypeCode::Condition);
    return true;
}

// Conditions are Integers, and a larger number counts as true too. Fractions are rounded as for an Integer.
bool orxOperandCode::CompareWithZero(orxOperand& operand) {
    if (ConvertOperand(operand, ORX_VT_LONG)) return false;
    orxOperand number = operand, zero;
    MakeLongOperand(zero, 0);
    compiler.operators.BinaryOperator(orxOperators::notEqual, operand, number, zero);
    return true;
}

int16_t orxOperandCode::CoerceToObject(orxOperand& operand, ORX_DATATYPE source, ORX_DATATYPE target) {
    uint16_t from = orxTypeHandleOf(source), to = orxTypeHandleOf(target);
    if (orxTypeCodeOf(source) == orxTypeCode::Variant) {
        MaterializeOperand(operand);
        compiler.code.Emit(orxOpcode::CVT_V2OBJ, to);
    } else if (source != ORX_DATATYPE_CLASS && !IsDerivedFrom(compiler.instance, from, to)) {
        if (!AllowsCheckedObjectConversion(compiler.instance, from, to))
            return Message::IllegalObjectAssignment;
        MaterializeOperand(operand);
        compiler.image.RegisterClassReference(source);
        compiler.image.RegisterClassReference(target);
        compiler.code.Emit(orxOpcode::CVT_OBJ2OBJ, from, to);
        compiler.storage.NoteTemporary();
        compiler.storage.NoteTemporary();
    }
    operand.type = target;
    return 0;
}

bool orxOperandCode::ConstantInteger(orxOperand& operand, int16_t error, int16_t& value) {
    bool fits = operand.Is(orxOperandConstant) && ConvertOperand(operand, ORX_VT_INTEGER) == 0;
    value = fits ? operand.constant.asInteger : int16_t{0};
    if (!fits) compiler.errors.RaiseError(error);
    MakeErrorOperand(operand);
    return fits;
}

ORX_DATATYPE orxOperandCode::ValueType(const orxOperand& operand) const {
    if (!operand.Is(orxOperandConstant) || operand.type == orxMissingArgument) return operand.type;
    return TypeOfConstant(operand.constant);
}

std::string orxOperandCode::TypeNameText(ORX_DATATYPE type) {
    orxTypeCode code = orxTypeCodeOf(type);
    if (code == orxTypeCode::String) return compiler.instance.Text(Message::StringWord);
    if (const orxBaseType* row = orxFindBaseType(type)) return row->name;
    if (code == orxTypeCode::Record) return compiler.instance.Text(Message::StructureWord);
    if (code == orxTypeCode::Dialog) return compiler.instance.Text(Message::UserDialogWords);
    return compiler.instance.Text(Message::UnknownWord);
}
