#include "compiler/emit/argument_code.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/lookup.h"
#include "core/symbols/procedure_descriptor.h"

namespace {

bool IsText(orxTypeCode code) {
    return code == orxTypeCode::String || code == orxTypeCode::FixedString;
}

bool IsNumber(orxTypeCode code) {
    return orxIsNumericType(code) || code == orxTypeCode::Condition;
}

bool IsBasicProcedure(const orxSavedOperand& argument) {
    return argument.procedure && orxIsInternalConvention(argument.procedure->convention) &&
           argument.procedure->convention != int32_t(orxCallingConvention::Builtin);
}

bool IsObjectOnly(const orxSavedOperand& argument) {
    return argument.procedure && orxIsObjectOnlyConvention(argument.procedure->convention);
}

}  // namespace

uint8_t orxArgumentCode::ReferenceSlotCode(ORX_DATATYPE type) {
    if (type & ORX_DATATYPE_ARRAY) return uint8_t(orxSlotCode::Reference);
    switch (orxTypeCodeOf(type)) {
        case orxTypeCode::String:
        case orxTypeCode::FixedString: return uint8_t(orxSlotCode::StringByReference);
        case orxTypeCode::Variant: return uint8_t(orxSlotCode::VariantByReference);
        case orxTypeCode::Double: return uint8_t(orxSlotCode::DoubleByReference);
        case orxTypeCode::Currency: return uint8_t(orxSlotCode::CurrencyByReference);
        default: return uint8_t(orxSlotCode::Reference);
    }
}

uint8_t orxArgumentCode::ValueSlotCode(ORX_DATATYPE type) {
    switch (orxTypeCodeOf(type)) {
        case orxTypeCode::String:
        case orxTypeCode::FixedString: return uint8_t(orxSlotCode::StringByValue);
        case orxTypeCode::Variant: return uint8_t(orxSlotCode::VariantByValue);
        case orxTypeCode::Single: return uint8_t(orxSlotCode::Single);
        case orxTypeCode::Double:
        case orxTypeCode::Date: return uint8_t(orxSlotCode::Double);
        case orxTypeCode::Currency: return uint8_t(orxSlotCode::Currency);
        default:
            return uint8_t(compiler.declarations.TypeSize(type | ORX_DATATYPE_BYVAL, orxSizeKind::Stored));
    }
}

// What an optional parameter receives when the call leaves it out.
int16_t orxArgumentCode::ReplaceMissing(orxSavedOperand& argument) {
    bool isOptional = argument.parameterType & ORX_DATATYPE_OPTIONAL;
    argument.parameterType &= ~ORX_DATATYPE_OPTIONAL;
    if (argument.argumentType != orxMissingArgument) return 0;
    if (!isOptional) return Message::ParameterTypeMismatch;
    orxTypeCode code = orxTypeCodeOf(argument.parameterType);
    if (orxIsNumericType(code))
        compiler.operands.MakeIntegerOperand(argument.operand, 0);
    else if (code == orxTypeCode::String)
        compiler.operands.MakeStringOperand(argument.operand, {});
    else if (orxIsObjectType(code))
        compiler.operands.MakeNothingOperand(argument.operand);
    return 0;
}

int16_t orxArgumentCode::PassArgument(orxSavedOperand& argument) {
    if (int16_t error = ReplaceMissing(argument)) return error;
    bool isObjectOutput = orxTypeCodeOf(argument.parameterType) == orxTypeCode::ObjectOutput;
    const orxOperand& operand = argument.operand;
    if (!operand.Is(orxOperandName))
        return isObjectOutput ? Message::ObjectOutputNeedsVariable : PassExpression(argument);
    if (isObjectOutput && operand.path->next) return Message::ObjectOutputNeedsVariable;
    if (IsObjectOnly(argument) && argument.parameterType == (ORX_DATATYPE_VARIANT | ORX_DATATYPE_BYVAL))
        return PassVariantReference(argument);
    bool isBuiltin =
        argument.procedure && argument.procedure->convention == int32_t(orxCallingConvention::Builtin);
    int16_t error = compiler.references.EmitReferenceArgument(argument, !isBuiltin);
    return error ? error : KeepArgumentCopy(argument);
}

int16_t orxArgumentCode::PassExpression(orxSavedOperand& argument) {
    orxOperand& operand = argument.operand;
    bool isTextConstant = operand.Is(orxOperandConstant) && operand.constant.type == ORX_VT_STRING;
    compiler.operands.EmitSaved(argument);
    if (isTextConstant) compiler.code.Emit(orxOpcode::GENREF_DESCR, compiler.storage.StringTemporary());
    int16_t error = CheckByVal(argument);
    if (error) return error;
    if (argument.flags & orxArgumentByValue) {
        error = PassByValue(argument);
    } else {
        error = PassByReference(argument);
        if (!error && !(operand.type & ORX_DATATYPE_ARRAY)) ReferenceToTemporary(operand);
    }
    return error ? error : KeepArgumentCopy(argument);
}

int16_t orxArgumentCode::CheckByVal(orxSavedOperand& argument) {
    argument.argumentType = argument.operand.type;
    orxTypeCode parameter = orxTypeCodeOf(argument.parameterType);
    bool parameterByValue = argument.parameterType & ORX_DATATYPE_BYVAL;
    if (argument.flags & orxArgumentByValue) {
        if (argument.argumentType & (ORX_DATATYPE_STRUCTURE | ORX_DATATYPE_ARRAY))
            return Message::ByValueNotAllowed;
        if (!parameterByValue && parameter != orxTypeCode::Any) return Message::ParameterTypeMismatch;
        if (orxTypeCodeOf(argument.argumentType) == orxTypeCode::Variant &&
            (parameter == orxTypeCode::None || parameter == orxTypeCode::Any))
            return Message::ByValueNotAllowed;
    }
    if (parameterByValue) {
        argument.flags |= orxArgumentByValue;
        argument.parameterType &= ~ORX_DATATYPE_BYVAL;
    }
    return 0;
}

bool orxArgumentCode::CanConvert(ORX_DATATYPE given, ORX_DATATYPE wanted) const {
    orxTypeCode from = orxTypeCodeOf(given), to = orxTypeCodeOf(wanted);
    if (from == orxTypeCode::Variant || to == orxTypeCode::Variant) return true;
    if (!orxIsObjectType(from) || !orxIsObjectType(to)) return IsNumber(from) && IsNumber(to);
    uint16_t fromClass = orxTypeHandleOf(given), toClass = orxTypeHandleOf(wanted);
    return IsDerivedFrom(compiler.instance, fromClass, toClass) ||
           AllowsCheckedObjectConversion(compiler.instance, fromClass, toClass);
}

int16_t orxArgumentCode::PassByValue(orxSavedOperand& argument) {
    orxOperand& operand = argument.operand;
    if (argument.argumentType & ORX_DATATYPE_ARRAY) return Message::ParameterTypeMismatch;
    if (orxTypeCodeOf(operand.type) == orxTypeCode::FixedString) compiler.variables.ReadFixedString(operand);
    ORX_DATATYPE wanted = argument.parameterType, given = operand.type;
    orxTypeCode wantedCode = orxTypeCodeOf(wanted), givenCode = orxTypeCodeOf(given);
    bool isAny = wantedCode == orxTypeCode::Any;
    argument.slotCode = ValueSlotCode(isAny ? given : wanted);

    if (wantedCode == orxTypeCode::String || (isAny && givenCode == orxTypeCode::String)) {
        if (givenCode != orxTypeCode::String && givenCode != orxTypeCode::Variant)
            return Message::ParameterTypeMismatch;
        compiler.operands.Coerce(operand, ORX_DATATYPE_STRING);
        if (argument.flags & orxArgumentKeepCopy) KeepText(operand);
        if (!IsObjectOnly(argument))
            compiler.operands.Coerce(operand, ORX_DATATYPE_STRING | ORX_DATATYPE_BYVAL);
        return 0;
    }
    if (wantedCode == orxTypeCode::Variant && !IsBasicProcedure(argument)) {
        compiler.operands.Coerce(operand, ORX_DATATYPE_VARIANT);
        bool locked = compiler.variables.EmitLock(operand, 1);
        compiler.code.Emit(orxOpcode::DEREF_BYVAL_V);
        compiler.variables.EmitUnlock(locked);
        return 0;
    }
    if (wanted == given || isAny) return 0;
    if (wantedCode == orxTypeCode::Me && orxIsObjectType(givenCode)) return 0;
    if (!CanConvert(given, wanted)) return Message::ParameterTypeMismatch;
    compiler.operands.Coerce(operand, wanted);
    return 0;
}

int16_t orxArgumentCode::PassByReference(orxSavedOperand& argument) {
    orxOperand& operand = argument.operand;
    ORX_DATATYPE wanted = argument.parameterType, given = operand.type;
    orxTypeCode wantedCode = orxTypeCodeOf(wanted), givenCode = orxTypeCodeOf(given);
    argument.slotCode = ReferenceSlotCode(wantedCode == orxTypeCode::Any ? given : wanted);
    if (wanted == given || wantedCode == orxTypeCode::Any) return 0;
    if ((wanted | given) & ORX_DATATYPE_ARRAY) {
        bool bothArrays = wanted & given & ORX_DATATYPE_ARRAY;
        bool sameElements = wantedCode == orxTypeCode::None ||
                            (wantedCode == givenCode && orxTypeHandleOf(wanted) == orxTypeHandleOf(given));
        return bothArrays && sameElements ? int16_t{0} : Message::ParameterTypeMismatch;
    }
    if (IsText(wantedCode) && IsText(givenCode)) return 0;
    if (!CanConvert(given, wanted)) return Message::ParameterTypeMismatch;
    compiler.operands.Coerce(operand, wanted);
    return 0;
}

std::optional<uint16_t> orxArgumentCode::ReferenceToTemporary(orxOperand& operand) {
    compiler.operands.MaterializeOperand(operand);
    orxTypeCode code = orxTypeCodeOf(operand.type);
    if (IsText(code) || code == orxTypeCode::Record || code == orxTypeCode::Dialog) {
        // A fresh text is the callee's own already; a variable's has to be copied.
        if (code != orxTypeCode::String || !operand.Is(orxOperandLoaded)) return {};
        uint16_t slot = compiler.storage.StringTemporary();
        bool locked = compiler.variables.EmitLock(operand, 1);
        compiler.code.Emit(orxOpcode::GENREF_DESCR, slot);
        compiler.variables.EmitUnlock(locked);
        return slot;
    }
    const orxBaseType* row = orxFindBaseType(operand.type);
    if (!row || row->reference == orxOpcode::HALT) return {};
    uint16_t slot = compiler.storage.TemporaryOfType(operand.type);
    compiler.code.Emit(orxIsObjectType(code) ? orxOpcode::GENREF_TEMP_O : row->reference, slot);
    if (code == orxTypeCode::Variant) compiler.storage.NoteTemporary();
    return slot;
}

// The call that writes a property back must find the same text, whatever has become of the variable.
void orxArgumentCode::KeepText(orxOperand& operand) {
    bool locked = compiler.variables.EmitLock(operand, 1);
    compiler.code.Emit(orxOpcode::GENREF_DESCR, compiler.storage.StringTemporary());
    compiler.variables.EmitUnlock(locked);
}

int16_t orxArgumentCode::KeepArgumentCopy(orxSavedOperand& argument) {
    if (!(argument.flags & orxArgumentKeepCopy)) return 0;
    ORX_DATATYPE kept = ORX_DATATYPE_LONG;
    if (argument.flags & orxArgumentByValue)
        kept = argument.parameterType == ORX_DATATYPE_ANY ? argument.argumentType : argument.parameterType;
    orxOpcode keep = orxOpcode::NOPOP_4, push = orxOpcode::PUSH_LOC4;
    switch (orxTypeCodeOf(kept)) {
        case orxTypeCode::Integer: keep = orxOpcode::NOPOP_2, push = orxOpcode::PUSH_LOC2; break;
        case orxTypeCode::Double:
        case orxTypeCode::Currency:
        case orxTypeCode::Date: keep = orxOpcode::NOPOP_8, push = orxOpcode::PUSH_LOC8; break;
        case orxTypeCode::Handle:
        case orxTypeCode::Class: keep = orxOpcode::NOPOP_O; break;
        case orxTypeCode::Variant:
        case orxTypeCode::Record: return Message::ParameterTypeMismatch;  // no instruction keeps these
        default: break;
    }
    uint16_t slot = compiler.storage.TemporaryOfType(kept == ORX_DATATYPE_STRING ? ORX_DATATYPE_LONG : kept);
    compiler.code.Emit(keep, slot);
    argument.copyCode = compiler.code.Cut(compiler.code.Emit(push, slot));
    return 0;
}

int16_t orxArgumentCode::PassExtraArgument(orxSavedOperand& argument) {
    argument.parameterType = ORX_DATATYPE_ANY;
    orxOperand& operand = argument.operand;
    if (operand.Is(orxOperandName)) return compiler.references.EmitReferenceArgument(argument, false);
    compiler.operands.EmitSaved(argument);
    argument.argumentType = operand.type;
    argument.slotCode = ReferenceSlotCode(operand.type);
    if (!(operand.type & ORX_DATATYPE_ARRAY)) ReferenceToTemporary(operand);
    return 0;
}

// Host methods see variables of the macro as Variants that point to them.
int16_t orxArgumentCode::PassVariantReference(orxSavedOperand& argument) {
    orxOperand& operand = argument.operand;
    argument.slotCode = uint8_t(orxSlotCode::VariantByValue);
    argument.argumentType = ORX_DATATYPE_VARIANT;
    orxTypeCode code = orxTypeCodeOf(operand.type);
    if ((operand.type & ORX_DATATYPE_ARRAY) || code == orxTypeCode::Record)
        return Message::ParameterTypeMismatch;
    if (compiler.references.IsAddressable(operand) && !orxIsObjectType(code) &&
        code != orxTypeCode::FixedString) {
        ORX_VARTYPE varType = DataTypeToVarType(operand.type);
        if (!compiler.access.EmitNameAddress(operand)) return Message::AlreadyReported;
        compiler.code.Emit(orxOpcode::CVT_BYREF_V, uint16_t(varType));
        compiler.storage.NoteTemporary();
    } else {
        compiler.operands.MaterializeOperand(operand);
        compiler.operands.Coerce(operand, ORX_DATATYPE_VARIANT);
    }
    bool locked = compiler.variables.EmitLock(operand, 1);
    compiler.code.Emit(orxOpcode::DEREF_BYVAL_V);
    compiler.variables.EmitUnlock(locked);
    return 0;
}
