#include "compiler/emit/object_code.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"

namespace {

bool IsObjectOrVariant(ORX_DATATYPE type) {
    return orxIsObjectType(type) || orxTypeCodeOf(type) == orxTypeCode::Variant;
}

}  // namespace

void orxObjectCode::NewObjectOperand(orxOperand& result, const char* className) {
    result = {};
    orxTypeDescriptor* found = LookupType(className, compiler.instance);
    if (found) result.type = found->type;
    if (!found || !orxIsObjectType(found->type))
        compiler.errors.RaiseError(Message::NotAClass, className);
    else if (!HasClassFlag(compiler.instance, found->type, orxClassSupportsNew))
        compiler.errors.RaiseError(Message::ClassWithoutNew);
    else
        compiler.image.RegisterClassReference(found->type);
    result.codeOffset = compiler.code.Emit(orxOpcode::NEW, orxTypeHandleOf(result.type));
    compiler.storage.NoteTemporary();
}

void orxObjectCode::ApplyNewArguments(orxOperand& result, const orxOperand& newOperand,
                                      orxArgumentList* arguments) {
    result = newOperand;
    bool takesArguments = orxIsObjectType(newOperand.type) &&
                          HasClassFlag(compiler.instance, newOperand.type, orxClassNewTakesArguments);
    if (takesArguments) {
        result.flags |= orxOperandNewArguments;
        result.newArguments = arguments;
    } else if (arguments || !orxIsObjectType(newOperand.type)) {
        compiler.errors.RaiseError(Message::SyntaxError);
    }
}

void orxObjectCode::FoldTest(orxOperand& result, orxOperand& operand, bool outcome) {
    compiler.errors.RaiseError(outcome ? Message::ConditionAlwaysTrue : Message::ConditionAlwaysFalse);
    // What was written for the operand is not needed; a name has no code yet.
    if (!operand.Is(orxOperandName | orxOperandConstant)) compiler.variables.EmitPop(operand.type);
    compiler.operands.MakeIntegerOperand(result, outcome ? 1 : 0);
    result.type = ORX_DATATYPE(orxTypeCode::Condition);
}

void orxObjectCode::TypeOfTest(orxOperand& result, orxOperand& operand, const char* className) {
    operand.flags |= orxOperandObject;
    if (operand.Is(orxOperandName) && compiler.names.ResolveName(operand, orxResolveDeclare))
        compiler.operands.ErrorOperand(operand);
    result = operand;
    orxTypeDescriptor* tested = LookupType(className, compiler.instance);
    if (!tested || !orxIsObjectType(tested->type)) compiler.errors.RaiseError(Message::NotAClass, className);
    if (!tested) return;
    if (orxClass* type = ClassFromType(compiler.instance, operand.type)) {
        if (type->classFlags & orxClassNoSubclasses)
            return FoldTest(result, operand, type->handle == tested->handle);
        if (!IsDerivedFrom(compiler.instance, tested->handle, type->handle))
            return FoldTest(result, operand, false);
        compiler.operands.MaterializeOperand(operand);
        if (!type->SpecialMember(orxSpecialMember::TypeOf))
            compiler.errors.RaiseErrorOnce(Message::ClassWithoutTypeOf);
        compiler.code.Emit(orxOpcode::TYPEOF, type->handle, tested->handle);
    } else {
        compiler.operands.MaterializeOperand(operand);
        if (orxTypeCodeOf(operand.type) != orxTypeCode::Variant)
            compiler.errors.RaiseErrorOnce(Message::TypeMismatch);
        compiler.code.Emit(orxOpcode::TYPEOFVAR, tested->handle);
    }
    compiler.image.RegisterClassReference(tested->type);
    result = {};
    result.type = ORX_DATATYPE(orxTypeCode::Condition);
    result.codeOffset = operand.codeOffset;
}

void orxObjectCode::ObjectIsTest(orxOperand& result, orxOperand& left, orxOperand& right) {
    result = left;
    if (!left.Is(orxOperandObject) || !right.Is(orxOperandObject)) return;
    if (!IsObjectOrVariant(left.type) || !IsObjectOrVariant(right.type))
        compiler.errors.RaiseErrorOnce(Message::InvalidObjectReference);
    uint16_t leftClass = orxTypeHandleOf(left.type), rightClass = orxTypeHandleOf(right.type);
    if (leftClass && rightClass && !IsDerivedFrom(compiler.instance, leftClass, rightClass) &&
        !IsDerivedFrom(compiler.instance, rightClass, leftClass))
        compiler.errors.RaiseError(Message::IncompatibleClassesCompared);
    PushObject(right, left);
    compiler.code.Emit(orxOpcode::EQ_L);
    result = {};
    result.type = ORX_DATATYPE_INTEGER;
    result.codeOffset = left.codeOffset;
}

// The right operand's code may stand behind the left one's already: both are completed in their place.
void orxObjectCode::PushObject(orxOperand& right, orxOperand& left) {
    orxCodeFragment rightCode = compiler.operands.CutCode(right);
    for (orxOperand* operand : {&left, &right}) {
        if (operand == &right && rightCode.length) compiler.operands.PasteCode(rightCode, right);
        compiler.operands.MaterializeOperand(*operand);
        if (orxTypeCodeOf(operand->type) == orxTypeCode::Variant)
            compiler.operands.Coerce(*operand, ORX_DATATYPE_CLASS);
    }
}
