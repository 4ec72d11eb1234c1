#include "compiler/emit/operator_code.h"

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/values/variant.h"

namespace {

ORX_VARTYPE VarTypeOf(const orxOperand& operand) {
    return operand.Is(orxOperandConstant) ? ORX_VARTYPE(operand.constant.type)
                                          : DataTypeToVarType(operand.type);
}

orxTypeCode ValueCode(const orxOperand& operand) {
    return operand.Is(orxOperandConstant) && operand.constant.type == ORX_VT_STRING
               ? orxTypeCode::String
               : orxTypeCodeOf(operand.type);
}

}  // namespace

// Operators of objects are members of their class.
bool orxOperatorCode::IsClassOperand(const orxOperand& operand) {
    return !operand.Is(orxOperandNeverClass) && orxIsObjectType(operand.type) &&
           orxTypeHandleOf(operand.type) != 0;
}

bool orxOperatorCode::RefuseArrays(orxOperand& result, const orxOperand& left, const orxOperand& right) {
    if (!((left.type | right.type) & ORX_DATATYPE_ARRAY)) return false;
    compiler.operands.MakeErrorOperand(result);
    compiler.errors.RaiseErrorOnce(Message::ArrayInExpression);
    return true;
}

void orxOperatorCode::CallMember(const char* member, orxOperand& result, orxOperand& object,
                                 orxOperand& argument) {
    orxNamePart* part = compiler.names.NewNamePart(member);
    part->arguments = compiler.operands.NewArgumentCell(compiler.operands.MakeArgument(argument), nullptr);
    if (!object.Is(orxOperandName)) {  // a value that was computed has no name to add a member to
        compiler.operands.MakeErrorOperand(result);
        compiler.errors.RaiseErrorOnce(Message::OperationNotSupportedForTypes);
        return;
    }
    orxNameResolver::LastPart(*object.path).next = part;
    result = object;
    result.flags |= orxOperandSpecialTarget;
    int16_t error = compiler.names.ResolveName(result, orxResolveDeclare);
    if (!error) error = compiler.access.EmitNameValue(result);
    if (!error) return;
    compiler.operands.MakeErrorOperand(result);
    if (error != Message::AlreadyReported) compiler.errors.RaiseErrorOnce(error);
}

// A name has no code yet: the left one's has to come before the right side's.
void orxOperatorCode::CompleteNames(orxOperand& left, orxOperand& right) {
    if (left.Is(orxOperandName)) {
        orxCodeFragment rightCode = compiler.operands.CutCode(right);
        compiler.access.LoadNameOperand(left);
        if (rightCode.length) compiler.operands.PasteCode(rightCode, right);
    }
    compiler.access.LoadNameOperand(right);
}

void orxOperatorCode::BinaryOperator(const orxOperator& operation, orxOperand& result, orxOperand& left,
                                     orxOperand& right) {
    if (RefuseArrays(result, left, right)) return;
    if (operation.memberName && IsClassOperand(left))
        return CallMember(operation.memberName, result, left, right);
    if (operation.reverseMemberName && IsClassOperand(right))
        return CallMember(operation.reverseMemberName, result, right, left);
    CompleteNames(left, right);
    bool folds = left.Is(orxOperandConstant) && right.Is(orxOperandConstant);
    int16_t error = folds ? Fold(operation, result, left, &right) : GenBinary(operation, result, left, right);
    Report(error, operation, result);
}

void orxOperatorCode::UnaryOperator(const orxOperator& operation, orxOperand& result, orxOperand& operand) {
    if (RefuseArrays(result, operand, operand)) return;
    if (operation.memberName && IsClassOperand(operand)) {
        orxOperand argument = operand;
        if (operand.path) argument.path = compiler.names.CopyNameChain(operand.path);
        operand.flags |= orxOperandUnaryMember;
        return CallMember(operation.memberName, result, operand, argument);
    }
    compiler.access.LoadNameOperand(operand);
    int16_t error = operand.Is(orxOperandConstant) ? Fold(operation, result, operand, nullptr)
                                                   : GenUnary(operation, result, operand);
    Report(error, operation, result);
}

void orxOperatorCode::Report(int16_t error, const orxOperator& operation, orxOperand& result) {
    if (!error) return;
    compiler.operands.MakeErrorOperand(result);
    if (error == Message::IllegalArguments)
        compiler.errors.RaiseError(error, operation.name);
    else
        compiler.errors.Raise(error == Message::CannotConvert ? Message::ExpressionTypeMismatch : error);
}

int16_t orxOperatorCode::Fold(const orxOperator& operation, orxOperand& result, const orxOperand& left,
                              const orxOperand* right) {
    ORX_VARIANT value{};
    int16_t error =
        right ? ApplyBinaryOperator(compiler.context, operation, value, left.constant, right->constant)
              : ApplyUnaryOperator(compiler.context, operation, value, left.constant);
    if (error) return error;
    compiler.operands.HoldConstant(value);
    result = {};
    result.flags = orxOperandConstant;
    result.constant = value;
    result.type = value.type == ORX_VT_NULL ? ORX_DATATYPE_VARIANT : orxBaseTypeTable[value.type].type;
    return 0;
}

int16_t orxOperatorCode::GenBinary(const orxOperator& operation, orxOperand& result, orxOperand& left,
                                   orxOperand& right) {
    ORX_VARTYPE computing = operation.ComputingType(VarTypeOf(left), VarTypeOf(right));
    const orxOperatorRow& row = operation.Row(computing);
    if (!row.IsAllowed()) return Message::IllegalArguments;
    int16_t rightError = compiler.operands.ConvertOperand(right, computing);
    compiler.operands.MaterializeOperand(right);
    int16_t leftError = 0;
    if (left.Is(orxOperandConstant) || VarTypeOf(left) != computing) {
        // The left side's conversion belongs behind its own code.
        orxCodeFragment rightCode = compiler.operands.CutCode(right);
        leftError = compiler.operands.ConvertOperand(left, computing);
        compiler.operands.MaterializeOperand(left);
        compiler.operands.PasteCode(rightCode, right);
    }
    result = {};
    result.codeOffset = left.codeOffset;
    bool locked = compiler.variables.EmitLockPair(left, right, 1);
    EmitOperatorRow(row, result);
    compiler.variables.EmitUnlock(locked);
    compiler.storage.NoteTemporary();
    return rightError ? rightError : leftError;
}

int16_t orxOperatorCode::GenUnary(const orxOperator& operation, orxOperand& result, orxOperand& operand) {
    ORX_VARTYPE computing = operation.ComputingType(VarTypeOf(operand));
    const orxOperatorRow& row = operation.Row(computing);
    if (!row.IsAllowed()) return Message::IllegalArguments;
    int16_t error = compiler.operands.ConvertOperand(operand, computing);
    compiler.operands.MaterializeOperand(operand);
    bool locked = compiler.variables.EmitLock(operand, 1);
    result = {};
    result.codeOffset = operand.codeOffset;
    EmitOperatorRow(row, result);
    compiler.variables.EmitUnlock(locked);
    compiler.storage.NoteTemporary();
    return error == Message::CannotConvert ? Message::IllegalArguments : error;
}

void orxOperatorCode::EmitOperatorRow(const orxOperatorRow& row, orxOperand& result) {
    result.type = orxBaseTypeTable[row.result].type;
    if (row.opcode == orxOpcode::HALT) return;
    if (!row.takesTemporary) {
        compiler.code.Emit(row.opcode);
        return;
    }
    bool isString = row.result == ORX_VT_STRING;
    uint16_t slot = isString ? compiler.storage.StringTemporary()
                             : compiler.storage.TemporaryOfType(ORX_DATATYPE_VARIANT);
    if (!isString) compiler.storage.NoteTemporary();
    compiler.code.Emit(row.opcode, slot);
}

bool orxOperatorCode::EmitConversion(orxOperand& operand, ORX_VARTYPE from, ORX_VARTYPE to) {
    const orxOperator* conversion = orxConversionTo(to);
    if (!conversion || !conversion->Row(from).IsAllowed()) return false;
    compiler.operands.MaterializeOperand(operand);
    bool locked = compiler.variables.EmitLock(operand, 1);
    EmitOperatorRow(conversion->Row(from), operand);
    compiler.variables.EmitUnlock(locked);
    compiler.storage.NoteTemporary();
    operand.flags = 0;
    return true;
}

void orxOperatorCode::ToVariant(orxOperand& result, orxOperand& operand) {
    compiler.access.LoadNameOperand(operand);
    Report(GenUnary(orxOperators::toVariant, result, operand), orxOperators::toVariant, result);
}

void orxOperatorCode::Concatenate(orxOperand& result, orxOperand& left, orxOperand& right) {
    bool anyVariant = ValueCode(left) == orxTypeCode::Variant || ValueCode(right) == orxTypeCode::Variant;
    bool bothStrings = ValueCode(left) == orxTypeCode::String && ValueCode(right) == orxTypeCode::String;
    if (!anyVariant && !bothStrings && !IsClassOperand(left) && !IsClassOperand(right) &&
        !((left.type | right.type) & ORX_DATATYPE_ARRAY)) {
        CompleteNames(left, right);
        compiler.operands.Coerce(right, ORX_DATATYPE_VARIANT);
    }
    BinaryOperator(orxOperators::concatenation, result, left, right);
}

void orxOperatorCode::AddOperator(orxOperand& result, orxOperand& left, orxOperand& right) {
    auto isString = [](orxTypeCode code) {
        return code == orxTypeCode::String || code == orxTypeCode::FixedString;
    };
    auto joins = [&](orxTypeCode text, orxTypeCode other) {
        return isString(text) && (isString(other) || other == orxTypeCode::Variant);
    };
    orxTypeCode leftCode = ValueCode(left), rightCode = ValueCode(right);
    bool isText = joins(leftCode, rightCode) || joins(rightCode, leftCode);
    BinaryOperator(isText ? orxOperators::concatenation : orxOperators::addition, result, left, right);
}

void orxOperatorCode::CompareOperator(const orxOperator& operation, orxOperand& result, orxOperand& left,
                                      orxOperand& right) {
    auto comparesItself = [this](const orxOperand& operand) {
        return orxIsObjectType(operand.type) &&
               HasClassFlag(compiler.instance, operand.type, orxClassOperators);
    };
    CompleteNames(left, right);
    if (left.Is(orxOperandConstant))
        compiler.operands.ConvertOperand(right, ORX_VARTYPE(left.constant.type));
    else if (!comparesItself(left) && !comparesItself(right))
        compiler.operands.Coerce(right, left.type);
    BinaryOperator(operation, result, left, right);
    compiler.access.LoadNameOperand(result);
}

void orxOperatorCode::LikeOperator(orxOperand& result, orxOperand& left, orxOperand& right) {
    if (RefuseArrays(result, left, right)) return;
    orxCodeFragment rightCode = compiler.operands.CutCode(right);
    for (orxOperand* operand : {&left, &right}) {
        if (operand == &right && rightCode.length) compiler.operands.PasteCode(rightCode, right);
        compiler.operands.MaterializeOperand(*operand);
        compiler.operands.Coerce(*operand, ORX_DATATYPE_VARIANT);
        compiler.operands.MaterializeOperand(*operand);
    }
    bool locked = compiler.variables.EmitLockPair(left, right, 1);
    bool ignoresCase = compiler.options.compare == orxOptionCompare::Text;
    compiler.code.Emit(ignoresCase ? orxOpcode::LIKE_V : orxOpcode::LIKE_V_BIN);
    compiler.variables.EmitUnlock(locked);
    result = {};
    result.type = ORX_DATATYPE_VARIANT;
    result.codeOffset = left.codeOffset;
}
