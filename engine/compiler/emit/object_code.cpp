#include "compiler/emit/object_code.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"

namespace {

bool isObjectOrVariant(ORX_DATATYPE type) {
    return isObjectType(type) || typeCodeOf(type) == TypeCode::Variant;
}

}  // namespace

void ObjectCode::NewObjectOperand(Operand& result, const char* className) {
    result = {};
    TypeDescriptor* found = lookupType(className, compiler.instance);
    if (found) result.type = found->type;
    if (!found || !isObjectType(found->type))
        compiler.errors.RaiseError(Message::NotAClass, className);
    else if (!hasClassFlag(compiler.instance, found->type, classSupportsNew))
        compiler.errors.RaiseError(Message::ClassWithoutNew);
    else
        compiler.image.RegisterClassReference(found->type);
    result.codeOffset = compiler.code.Emit(Opcode::NEW, typeHandleOf(result.type));
    compiler.storage.NoteTemporary();
}

void ObjectCode::ApplyNewArguments(Operand& result, const Operand& newOperand, ArgumentList* arguments) {
    result = newOperand;
    bool takesArguments = isObjectType(newOperand.type) &&
                          hasClassFlag(compiler.instance, newOperand.type, classNewTakesArguments);
    if (takesArguments) {
        result.flags |= operandNewArguments;
        result.newArguments = arguments;
    } else if (arguments && isObjectType(newOperand.type)) {
        compiler.errors.RaiseError(Message::SyntaxError);
    }
}

void ObjectCode::FoldTest(Operand& result, Operand& operand, bool outcome) {
    compiler.errors.RaiseError(outcome ? Message::ConditionAlwaysTrue : Message::ConditionAlwaysFalse);
    // What was written for the operand is not needed; a name has no code yet.
    if (!operand.Is(operandName | operandConstant)) compiler.variables.EmitPop(operand.type);
    compiler.operands.MakeIntegerOperand(result, outcome ? 1 : 0);
    result.type = ORX_DATATYPE(TypeCode::Condition);
}

void ObjectCode::TypeOfTest(Operand& result, Operand& operand, const char* className) {
    operand.flags |= operandObject;
    if (operand.Is(operandName) && compiler.names.ResolveName(operand, resolveDeclare))
        compiler.operands.ErrorOperand(operand);
    result = operand;
    TypeDescriptor* tested = lookupType(className, compiler.instance);
    if (!tested || !isObjectType(tested->type)) compiler.errors.RaiseError(Message::NotAClass, className);
    if (!tested) return;
    if (HostClass* type = classFromType(compiler.instance, operand.type)) {
        if (type->classFlags & classNoSubclasses)
            return FoldTest(result, operand, type->handle == tested->handle);
        if (!isDerivedFrom(compiler.instance, tested->handle, type->handle))
            return FoldTest(result, operand, false);
        compiler.operands.MaterializeOperand(operand);
        if (!type->FindSpecialMember(SpecialMember::TypeOf))
            compiler.errors.RaiseErrorOnce(Message::ClassWithoutTypeOf);
        compiler.code.Emit(Opcode::TYPEOF, type->handle, tested->handle);
    } else {
        compiler.operands.MaterializeOperand(operand);
        if (typeCodeOf(operand.type) != TypeCode::Variant || (operand.type & ORX_DATATYPE_ARRAY))
            compiler.errors.RaiseErrorOnce(Message::TypeMismatch);
        compiler.code.Emit(Opcode::TYPEOFVAR, tested->handle);
    }
    compiler.image.RegisterClassReference(tested->type);
    result = {};
    result.type = ORX_DATATYPE(TypeCode::Condition);
    result.codeOffset = operand.codeOffset;
}

void ObjectCode::ObjectIsTest(Operand& result, Operand& left, Operand& right) {
    result = left;
    if (!left.Is(operandObject) || !right.Is(operandObject)) return;
    if (!isObjectOrVariant(left.type) || !isObjectOrVariant(right.type))
        compiler.errors.RaiseErrorOnce(Message::InvalidObjectReference);
    uint16_t leftClass = typeHandleOf(left.type), rightClass = typeHandleOf(right.type);
    if (leftClass && rightClass && !isDerivedFrom(compiler.instance, leftClass, rightClass) &&
        !isDerivedFrom(compiler.instance, rightClass, leftClass))
        compiler.errors.RaiseError(Message::IncompatibleClassesCompared);
    PushObject(right, left);
    compiler.code.Emit(Opcode::EQ_L);
    result = {};
    result.type = ORX_DATATYPE_INTEGER;
    result.codeOffset = left.codeOffset;
}

// The right operand's code may stand behind the left one's already: both are completed in their place.
void ObjectCode::PushObject(Operand& right, Operand& left) {
    CodeFragment rightCode = compiler.operands.CutCode(right);
    for (Operand* operand : {&left, &right}) {
        if (operand == &right && rightCode.length) compiler.operands.PasteCode(rightCode, right);
        compiler.operands.MaterializeOperand(*operand);
        if (typeCodeOf(operand->type) == TypeCode::Variant)
            compiler.operands.Coerce(*operand, ORX_DATATYPE_CLASS);
    }
}
