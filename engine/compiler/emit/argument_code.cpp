#include "compiler/emit/argument_code.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/lookup.h"
#include "core/symbols/procedure_descriptor.h"

namespace {

bool isText(TypeCode code) {
    return code == TypeCode::String || code == TypeCode::FixedString;
}

bool isNumber(TypeCode code) {
    return isNumericType(code) || code == TypeCode::Condition;
}

bool isBasicProcedure(const SavedOperand& argument) {
    return argument.procedure && isInternalConvention(argument.procedure->convention) &&
           argument.procedure->convention != int32_t(CallingConvention::Builtin);
}

bool isObjectOnly(const SavedOperand& argument) {
    return argument.procedure && isObjectOnlyConvention(argument.procedure->convention);
}

}  // namespace

uint8_t ArgumentCode::ReferenceSlotCode(ORX_DATATYPE type) {
    if (type & ORX_DATATYPE_ARRAY) return uint8_t(SlotCode::Reference);
    switch (typeCodeOf(type)) {
        case TypeCode::String:
        case TypeCode::FixedString: return uint8_t(SlotCode::StringByReference);
        case TypeCode::Variant: return uint8_t(SlotCode::VariantByReference);
        case TypeCode::Double: return uint8_t(SlotCode::DoubleByReference);
        case TypeCode::Currency: return uint8_t(SlotCode::CurrencyByReference);
        default: return uint8_t(SlotCode::Reference);
    }
}

uint8_t ArgumentCode::ValueSlotCode(ORX_DATATYPE type) {
    switch (typeCodeOf(type)) {
        case TypeCode::String:
        case TypeCode::FixedString: return uint8_t(SlotCode::StringByValue);
        case TypeCode::Variant: return uint8_t(SlotCode::VariantByValue);
        case TypeCode::Single: return uint8_t(SlotCode::Single);
        case TypeCode::Double:
        case TypeCode::Date: return uint8_t(SlotCode::Double);
        case TypeCode::Currency: return uint8_t(SlotCode::Currency);
        default: return uint8_t(isObjectType(type) ? slotWidth(SlotCode::Cell) : valueSize(type));
    }
}

// What an optional parameter receives when the call leaves it out.
int16_t ArgumentCode::ReplaceMissing(SavedOperand& argument) {
    bool isOptional = argument.parameterType & ORX_DATATYPE_OPTIONAL;
    argument.parameterType &= ~ORX_DATATYPE_OPTIONAL;
    if (argument.argumentType != missingArgument) return 0;
    if (!isOptional) return Message::ParameterTypeMismatch;
    TypeCode code = typeCodeOf(argument.parameterType);
    if (isNumericType(code))
        compiler.operands.MakeIntegerOperand(argument.operand, 0);
    else if (code == TypeCode::String)
        compiler.operands.MakeStringOperand(argument.operand, {});
    else if (isObjectType(code))
        compiler.operands.MakeNothingOperand(argument.operand);
    return 0;
}

int16_t ArgumentCode::PassArgument(SavedOperand& argument) {
    if (int16_t error = ReplaceMissing(argument)) return error;
    bool isObjectOutput = typeCodeOf(argument.parameterType) == TypeCode::ObjectOutput;
    const Operand& operand = argument.operand;
    if (!operand.Is(operandName))
        return isObjectOutput ? Message::ObjectOutputNeedsVariable : PassExpression(argument);
    if (isObjectOutput && operand.path->next) return Message::ObjectOutputNeedsVariable;
    if (isObjectOnly(argument) && argument.parameterType == (ORX_DATATYPE_VARIANT | ORX_DATATYPE_BYVAL))
        return PassVariantReference(argument);
    bool isBuiltin =
        argument.procedure && argument.procedure->convention == int32_t(CallingConvention::Builtin);
    int16_t error = compiler.references.EmitReferenceArgument(argument, !isBuiltin);
    return error ? error : KeepArgumentCopy(argument);
}

int16_t ArgumentCode::PassExpression(SavedOperand& argument) {
    Operand& operand = argument.operand;
    bool isTextConstant = operand.Is(operandConstant) && operand.constant.type == ORX_VT_STRING;
    compiler.operands.EmitSaved(argument);
    if (isTextConstant) compiler.code.Emit(Opcode::GENREF_DESCR, compiler.storage.StringTemporary());
    int16_t error = CheckByVal(argument);
    if (error) return error;
    if (argument.flags & argumentByValue) {
        error = PassByValue(argument);
    } else {
        error = PassByReference(argument);
        if (!error && !(operand.type & ORX_DATATYPE_ARRAY)) ReferenceToTemporary(operand);
    }
    return error ? error : KeepArgumentCopy(argument);
}

int16_t ArgumentCode::CheckByVal(SavedOperand& argument) {
    argument.argumentType = argument.operand.type;
    TypeCode parameter = typeCodeOf(argument.parameterType);
    bool parameterByValue = argument.parameterType & ORX_DATATYPE_BYVAL;
    if (argument.flags & argumentByValue) {
        if (argument.argumentType & (ORX_DATATYPE_STRUCTURE | ORX_DATATYPE_ARRAY))
            return Message::ByValueNotAllowed;
        if (!parameterByValue && parameter != TypeCode::Any) return Message::ParameterTypeMismatch;
        if (typeCodeOf(argument.argumentType) == TypeCode::Variant &&
            (parameter == TypeCode::None || parameter == TypeCode::Any))
            return Message::ByValueNotAllowed;
    }
    if (parameterByValue) {
        argument.flags |= argumentByValue;
        argument.parameterType &= ~ORX_DATATYPE_BYVAL;
    }
    return 0;
}

bool ArgumentCode::CanConvert(ORX_DATATYPE given, ORX_DATATYPE wanted) const {
    TypeCode from = typeCodeOf(given), to = typeCodeOf(wanted);
    if (from == TypeCode::Variant || to == TypeCode::Variant) return true;
    if (!isObjectType(from) || !isObjectType(to)) return isNumber(from) && isNumber(to);
    uint16_t fromClass = typeHandleOf(given), toClass = typeHandleOf(wanted);
    return isDerivedFrom(compiler.instance, fromClass, toClass) ||
           allowsCheckedObjectConversion(compiler.instance, fromClass, toClass);
}

int16_t ArgumentCode::PassByValue(SavedOperand& argument) {
    Operand& operand = argument.operand;
    if (argument.argumentType & ORX_DATATYPE_ARRAY) return Message::ParameterTypeMismatch;
    if (typeCodeOf(operand.type) == TypeCode::FixedString) compiler.variables.ReadFixedString(operand);
    ORX_DATATYPE wanted = argument.parameterType, given = operand.type;
    TypeCode wantedCode = typeCodeOf(wanted), givenCode = typeCodeOf(given);
    bool isAny = wantedCode == TypeCode::Any;
    argument.slotCode = ValueSlotCode(isAny ? given : wanted);

    if (wantedCode == TypeCode::String || (isAny && givenCode == TypeCode::String)) {
        if (givenCode != TypeCode::String && givenCode != TypeCode::Variant)
            return Message::ParameterTypeMismatch;
        compiler.operands.Coerce(operand, ORX_DATATYPE_STRING);
        if (argument.flags & (argumentKeepCopy | argumentBehindCall)) KeepText(operand);
        if (!isObjectOnly(argument))
            compiler.operands.Coerce(operand, ORX_DATATYPE_STRING | ORX_DATATYPE_BYVAL);
        return 0;
    }
    if (wantedCode == TypeCode::Variant && !isBasicProcedure(argument)) {
        compiler.operands.Coerce(operand, ORX_DATATYPE_VARIANT);
        bool locked = compiler.variables.EmitLock(operand, 1);
        compiler.code.Emit(Opcode::DEREF_BYVAL_V);
        compiler.variables.EmitUnlock(locked);
        return 0;
    }
    if (wanted == given || isAny) return 0;
    if (wantedCode == TypeCode::Me && isObjectType(givenCode)) return 0;
    if (!CanConvert(given, wanted)) return Message::ParameterTypeMismatch;
    compiler.operands.Coerce(operand, wanted);
    return 0;
}

int16_t ArgumentCode::PassByReference(SavedOperand& argument) {
    Operand& operand = argument.operand;
    ORX_DATATYPE wanted = argument.parameterType, given = operand.type;
    TypeCode wantedCode = typeCodeOf(wanted), givenCode = typeCodeOf(given);
    argument.slotCode = ReferenceSlotCode(wantedCode == TypeCode::Any ? given : wanted);
    if (wanted == given || wantedCode == TypeCode::Any) return 0;
    if ((wanted | given) & ORX_DATATYPE_ARRAY) {
        bool bothArrays = wanted & given & ORX_DATATYPE_ARRAY;
        bool sameElements = wantedCode == TypeCode::None ||
                            (wantedCode == givenCode && typeHandleOf(wanted) == typeHandleOf(given));
        return bothArrays && sameElements ? int16_t{0} : Message::ParameterTypeMismatch;
    }
    if (isText(wantedCode) && isText(givenCode)) return 0;
    if (!CanConvert(given, wanted)) return Message::ParameterTypeMismatch;
    compiler.operands.Coerce(operand, wanted);
    return 0;
}

std::optional<uint16_t> ArgumentCode::ReferenceToTemporary(Operand& operand) {
    compiler.operands.MaterializeOperand(operand);
    TypeCode code = typeCodeOf(operand.type);
    if (isText(code) || code == TypeCode::Record || code == TypeCode::Dialog) {
        // A fresh text is the callee's own already; a variable's has to be copied.
        if (code != TypeCode::String || !operand.Is(operandLoaded)) return {};
        uint16_t slot = compiler.storage.StringTemporary();
        bool locked = compiler.variables.EmitLock(operand, 1);
        compiler.code.Emit(Opcode::GENREF_DESCR, slot);
        compiler.variables.EmitUnlock(locked);
        return slot;
    }
    const BaseType* row = findBaseType(operand.type);
    if (!row || row->reference == Opcode::HALT) return {};
    uint16_t slot = compiler.storage.TemporaryOfType(operand.type);
    compiler.code.Emit(isObjectType(code) ? Opcode::GENREF_TEMP_O : row->reference, slot);
    if (code == TypeCode::Variant) compiler.storage.NoteTemporary();
    return slot;
}

// The call, or the one that writes a property back, must find the same text, whatever has become of the
// variable.
void ArgumentCode::KeepText(Operand& operand) {
    bool locked = compiler.variables.EmitLock(operand, 1);
    compiler.code.Emit(Opcode::GENREF_DESCR, compiler.storage.StringTemporary());
    compiler.variables.EmitUnlock(locked);
}

int16_t ArgumentCode::KeepArgumentCopy(SavedOperand& argument) {
    if (!(argument.flags & argumentKeepCopy)) return 0;
    ORX_DATATYPE kept = ORX_DATATYPE_LONG;
    if (argument.flags & argumentByValue)
        kept = argument.parameterType == ORX_DATATYPE_ANY ? argument.argumentType : argument.parameterType;
    Opcode keep = Opcode::NOPOP_4, push = Opcode::PUSH_LOC4;
    switch (typeCodeOf(kept)) {
        case TypeCode::Integer: keep = Opcode::NOPOP_2, push = Opcode::PUSH_LOC2; break;
        case TypeCode::Double:
        case TypeCode::Currency:
        case TypeCode::Date: keep = Opcode::NOPOP_8, push = Opcode::PUSH_LOC8; break;
        case TypeCode::Handle:
        case TypeCode::Class: keep = Opcode::NOPOP_O; break;
        case TypeCode::Variant:
        case TypeCode::Record: return Message::ParameterTypeMismatch;  // no instruction keeps these
        default: break;
    }
    uint16_t slot = compiler.storage.TemporaryOfType(kept == ORX_DATATYPE_STRING ? ORX_DATATYPE_LONG : kept);
    compiler.code.Emit(keep, slot);
    argument.copyCode = compiler.code.Cut(compiler.code.Emit(push, slot));
    return 0;
}

int16_t ArgumentCode::PassExtraArgument(SavedOperand& argument) {
    argument.parameterType = ORX_DATATYPE_ANY;
    Operand& operand = argument.operand;
    if (operand.Is(operandName)) return compiler.references.EmitReferenceArgument(argument, false);
    compiler.operands.EmitSaved(argument);
    argument.argumentType = operand.type;
    argument.slotCode = ReferenceSlotCode(operand.type);
    if (!(operand.type & ORX_DATATYPE_ARRAY)) ReferenceToTemporary(operand);
    return 0;
}

// Host methods see variables of the macro as Variants that point to them.
int16_t ArgumentCode::PassVariantReference(SavedOperand& argument) {
    Operand& operand = argument.operand;
    argument.slotCode = uint8_t(SlotCode::VariantByValue);
    argument.argumentType = ORX_DATATYPE_VARIANT;
    TypeCode code = typeCodeOf(operand.type);
    if ((operand.type & ORX_DATATYPE_ARRAY) || code == TypeCode::Record)
        return Message::ParameterTypeMismatch;
    if (compiler.references.IsAddressable(operand) && !isObjectType(code) && code != TypeCode::FixedString) {
        ORX_VARTYPE varType = dataTypeToVarType(operand.type);
        if (!compiler.access.EmitNameAddress(operand)) return Message::AlreadyReported;
        compiler.code.Emit(Opcode::CVT_BYREF_V, uint16_t(varType));
        compiler.storage.NoteTemporary();
    } else {
        compiler.operands.MaterializeOperand(operand);
        compiler.operands.Coerce(operand, ORX_DATATYPE_VARIANT);
    }
    bool locked = compiler.variables.EmitLock(operand, 1);
    compiler.code.Emit(Opcode::DEREF_BYVAL_V);
    compiler.variables.EmitUnlock(locked);
    return 0;
}
