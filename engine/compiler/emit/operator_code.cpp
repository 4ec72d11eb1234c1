/*
 * Turns an operator and its operands into a folded constant, a member call on an object, or
 * instructions. BinaryOperator and UnaryOperator choose in a fixed order: arrays are refused,
 * class members are tried, names are loaded, and only then are constants folded or code generated.
 * Concatenate, AddOperator and CompareOperator prepare their operands and end in BinaryOperator.
 * The code of both operands lies in one buffer, left before right, so code for the left side can
 * be added only while the right side's is cut out. Fold, GenBinary and GenUnary hand back an error
 * number, which Report turns into a message and an error operand.
 */
#include "compiler/emit/operator_code.h"

#include "compiler/emit/procedure_calls.h"
#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/values/variant.h"

namespace {

// A constant goes by the type of its value, which can differ from the operand's type: Fold types a
// Null constant as Variant while its value stays ORX_VT_NULL.
ORX_VARTYPE varTypeOf(const Operand& operand) {
    return operand.Is(operandConstant) ? ORX_VARTYPE(operand.constant.type) : dataTypeToVarType(operand.type);
}

TypeCode valueCode(const Operand& operand) {
    return operand.Is(operandConstant) && operand.constant.type == ORX_VT_STRING ? TypeCode::String
                                                                                 : typeCodeOf(operand.type);
}

}  // namespace

// Operators of objects are members of their class.
bool OperatorCode::IsClassOperand(const Operand& operand) {
    // An object type without a handle doesn't count, so such an operand goes on to the ordinary
    // operator rows.
    return !operand.Is(operandNeverClass) && isObjectType(operand.type) && typeHandleOf(operand.type) != 0;
}

bool OperatorCode::RefuseArrays(Operand& result, const Operand& left, const Operand& right) {
    // The array bit of either side is enough. After true the result already holds the error
    // operand, so the caller returns without going through Report.
    if (!((left.type | right.type) & ORX_DATATYPE_ARRAY)) return false;
    compiler.operands.MakeErrorOperand(result);
    compiler.errors.RaiseErrorOnce(Message::ArrayInExpression);
    return true;
}

// Treats the operation as a name: the member, with its one argument, is linked behind the object's
// last part, and the longer name is resolved and emitted. This changes the object's own chain, so
// whoever still needs the plain chain has to copy it first.
void OperatorCode::CallMember(const char* member, Operand& result, Operand& object, Operand& argument) {
    NamePart* part = compiler.names.NewNamePart(member);
    part->arguments = compiler.operands.NewArgumentCell(compiler.operands.MakeArgument(argument), nullptr);
    if (!object.Is(operandName)) {  // a value that was computed has no name to add a member to
        compiler.operands.MakeErrorOperand(result);
        compiler.errors.RaiseErrorOnce(Message::OperationNotSupportedForTypes);
        return;
    }
    NameResolver::LastPart(*object.path).next = part;
    result = object;
    result.flags |= operandSpecialTarget;
    int16_t error = compiler.names.ResolveName(result, resolveDeclare);
    if (!error) error = compiler.access.EmitNameValue(result);
    if (!error) return;
    compiler.operands.MakeErrorOperand(result);
    // The error operand is set in either case; AlreadyReported only keeps a second message away.
    if (error != Message::AlreadyReported) compiler.errors.RaiseErrorOnce(error);
}

// A name has no code yet: the left one's has to come before the right side's.
void OperatorCode::CompleteNames(Operand& left, Operand& right) {
    if (left.Is(operandName)) {
        // The fragment is empty when the right side is a constant or a name, and then nothing is
        // pasted back. A name on the right gets its code last, behind the left one's.
        CodeFragment rightCode = compiler.operands.CutCode(right);
        compiler.access.LoadNameOperand(left);
        if (rightCode.length) compiler.operands.PasteCode(rightCode, right);
    }
    compiler.access.LoadNameOperand(right);
}

// Members are tried before CompleteNames, because CallMember can extend only an operand that is
// still a name. The left side's member goes first; a reverse member is called on the right operand
// with the left one as its argument, as for 5 + obj.
void OperatorCode::BinaryOperator(const Operator& anyOperation, Operand& result, Operand& left,
                                  Operand& right) {
    if (RefuseArrays(result, left, right)) return;
    bool ignoresCase = anyOperation.underCompareText && compiler.options.compare == OptionCompare::Text;
    const Operator& operation = ignoresCase ? *anyOperation.underCompareText : anyOperation;
    if (operation.memberName && IsClassOperand(left))
        return CallMember(operation.memberName, result, left, right);
    if (operation.reverseMemberName && IsClassOperand(right))
        return CallMember(operation.reverseMemberName, result, right, left);
    CompleteNames(left, right);
    // Both sides have to be constants. In 2 + x the 2 is written as code by GenBinary.
    bool folds = left.Is(operandConstant) && right.Is(operandConstant);
    int16_t error = folds ? Fold(operation, result, left, &right) : GenBinary(operation, result, left, right);
    Report(error, operation, result);
}

void OperatorCode::UnaryOperator(const Operator& operation, Operand& result, Operand& operand) {
    if (RefuseArrays(result, operand, operand)) return;
    if (operation.memberName && IsClassOperand(operand)) {
        // The operand is both the object and the argument of its own member. CallMember links the
        // member into the object's chain, so with a shared chain the argument would contain the
        // call itself.
        Operand argument = operand;
        if (operand.path) argument.path = compiler.names.CopyNameChain(operand.path);
        operand.flags |= operandUnaryMember;
        return CallMember(operation.memberName, result, operand, argument);
    }
    compiler.access.LoadNameOperand(operand);
    int16_t error = operand.Is(operandConstant) ? Fold(operation, result, operand, nullptr)
                                                : GenUnary(operation, result, operand);
    Report(error, operation, result);
}

// The result becomes the error operand even if an earlier error keeps this one quiet, so the
// caller can go on with a usable operand.
void OperatorCode::Report(int16_t error, const Operator& operation, Operand& result) {
    if (!error) return;
    compiler.operands.MakeErrorOperand(result);
    if (compiler.errors.Failed()) return;  // it follows from an operand's error
    if (error == Message::IllegalArguments)
        compiler.errors.RaiseError(error, operation.name);
    else
        compiler.errors.Raise(error == Message::CannotConvert ? Message::ExpressionTypeMismatch : error);
}

// A null right operand selects the unary form. On an error the result isn't touched; Report fills
// it in.
int16_t OperatorCode::Fold(const Operator& operation, Operand& result, const Operand& left,
                           const Operand* right) {
    ORX_VARIANT value{};
    int16_t error =
        right ? applyBinaryOperator(compiler.context, operation, value, left.constant, right->constant)
              : applyUnaryOperator(compiler.context, operation, value, left.constant);
    if (error) return error;
    // Operands don't own their strings, so a String computed here needs a holder before the
    // operand refers to it.
    compiler.operands.HoldConstant(value);
    result = {};
    result.flags = operandConstant;
    result.constant = value;
    result.type = value.type == ORX_VT_NULL ? ORX_DATATYPE_VARIANT : baseTypeTable[value.type].type;
    return 0;
}

// A String is read from its variable, which the right side's procedures may give another text.
bool OperatorCode::MayChange(const Operand& left, const Operand& right) {
    if (typeCodeOf(left.type) != TypeCode::String || !left.Is(operandLoaded)) return false;
    const uint8_t* code = compiler.code.Bytes();
    // The left code reaches up to the right operand's offset and the right code up to the end of
    // the buffer. With offsets 40 and 44 and the buffer at 60 these are 40 to 44 and 44 to 60, so
    // the right side must follow directly and come last.
    return mayChangeText({code + left.codeOffset, code + right.codeOffset},
                         {code + right.codeOffset, code + compiler.code.Offset()});
}

// Brings both sides to the one type the operator computes in. The right side ends the buffer and
// is converted in place; the left one needs the right side's code out of the way. The result must
// be another object than the operands, which are still read after it is cleared.
int16_t OperatorCode::GenBinary(const Operator& operation, Operand& result, Operand& left, Operand& right) {
    ORX_VARTYPE computing = operation.ComputingType(varTypeOf(left), varTypeOf(right));
    const OperatorRow& row = operation.Row(computing);
    if (!row.IsAllowed()) return Message::IllegalArguments;
    // Conversion comes before writing, so that a constant is converted as a value and not by
    // instructions.
    int16_t rightError = compiler.operands.ConvertOperand(right, computing);
    compiler.operands.MaterializeOperand(right);
    int16_t leftError = 0;
    // A constant on the left has no code yet. It counts as converting even when its type fits,
    // because it has to be written in front of the right side's code.
    bool converts = left.Is(operandConstant) || varTypeOf(left) != computing;
    if (converts || MayChange(left, right)) {
        // What the left side needs belongs behind its own code.
        CodeFragment rightCode = compiler.operands.CutCode(right);
        if (converts) leftError = compiler.operands.ConvertOperand(left, computing);
        compiler.operands.MaterializeOperand(left);
        // Without a conversion only MayChange leads here, so the String goes to a temporary before
        // the calls of the right side run.
        if (!converts) compiler.arguments.ReferenceToTemporary(left);
        compiler.operands.PasteCode(rightCode, right);
    }
    result = {};
    result.codeOffset = left.codeOffset;
    bool locked = compiler.variables.EmitLockPair(left, right, 1);
    EmitOperatorRow(row, result);
    compiler.variables.EmitUnlock(locked);
    compiler.storage.NoteTemporary();
    // The operator is emitted even after a failed conversion. If both sides fail, the right side's
    // error is the one returned.
    return rightError ? rightError : leftError;
}

int16_t OperatorCode::GenUnary(const Operator& operation, Operand& result, Operand& operand) {
    ORX_VARTYPE computing = operation.ComputingType(varTypeOf(operand));
    const OperatorRow& row = operation.Row(computing);
    if (!row.IsAllowed()) return Message::IllegalArguments;
    int16_t error = compiler.operands.ConvertOperand(operand, computing);
    compiler.operands.MaterializeOperand(operand);
    bool locked = compiler.variables.EmitLock(operand, 1);
    result = {};
    result.codeOffset = operand.codeOffset;
    EmitOperatorRow(row, result);
    compiler.variables.EmitUnlock(locked);
    compiler.storage.NoteTemporary();
    // With a single operand, a failed conversion is reported as IllegalArguments, so that Report
    // names the operator instead of giving ExpressionTypeMismatch.
    return error == Message::CannotConvert ? Message::IllegalArguments : error;
}

void OperatorCode::EmitOperatorRow(const OperatorRow& row, Operand& result) {
    result.type = baseTypeTable[row.result].type;
    // A row with HALT needs no instruction; only the type of the result changes.
    if (row.opcode == Opcode::HALT) return;
    if (!row.takesTemporary) {
        compiler.code.Emit(row.opcode);
        return;
    }
    bool isString = row.result == ORX_VT_STRING;
    // The slot becomes the instruction's operand. A row that takes a temporary and doesn't give a
    // String gets a Variant slot.
    uint16_t slot = isString ? compiler.storage.StringTemporary()
                             : compiler.storage.TemporaryOfType(ORX_DATATYPE_VARIANT);
    if (!isString) compiler.storage.NoteTemporary();
    compiler.code.Emit(row.opcode, slot);
}

// The row is checked before anything is written, so after false the operand and the code are as
// they were.
bool OperatorCode::EmitConversion(Operand& operand, ORX_VARTYPE from, ORX_VARTYPE to) {
    const Operator* conversion = conversionTo(to);
    if (!conversion || !conversion->Row(from).IsAllowed()) return false;
    compiler.operands.MaterializeOperand(operand);
    // The lock has to be emitted while the operand still has its old type, since EmitOperatorRow
    // overwrites the type in place.
    bool locked = compiler.variables.EmitLock(operand, 1);
    EmitOperatorRow(conversion->Row(from), operand);
    compiler.variables.EmitUnlock(locked);
    compiler.storage.NoteTemporary();
    // The operand is now a computed value. If operandLoaded stayed set, MayChange would still take
    // a converted String for one read from its variable.
    operand.flags = 0;
    return true;
}

// Goes to GenUnary without trying Fold, so even a constant is written as code and converted by
// instructions.
void OperatorCode::ToVariant(Operand& result, Operand& operand) {
    compiler.access.LoadNameOperand(operand);
    Report(GenUnary(operators::toVariant, result, operand), operators::toVariant, result);
}

// Two Strings, or any Variant, go straight to the operator. Otherwise the right side is made a
// Variant first: 5 & "a" has one String and no Variant, so "a" is coerced. Class operands and
// arrays are left for BinaryOperator to handle.
void OperatorCode::Concatenate(Operand& result, Operand& left, Operand& right) {
    bool anyVariant = valueCode(left) == TypeCode::Variant || valueCode(right) == TypeCode::Variant;
    bool bothStrings = valueCode(left) == TypeCode::String && valueCode(right) == TypeCode::String;
    if (!anyVariant && !bothStrings && !IsClassOperand(left) && !IsClassOperand(right) &&
        !((left.type | right.type) & ORX_DATATYPE_ARRAY)) {
        // Once the names are loaded the right side's code ends the buffer, so it can be coerced
        // without cutting anything out.
        CompleteNames(left, right);
        compiler.operands.Coerce(right, ORX_DATATYPE_VARIANT);
    }
    BinaryOperator(operators::concatenation, result, left, right);
}

// Text is joined when one side is a String or fixed String and the other is text or a Variant. "a"
// + "b" is concatenation, but "a" + 5 is addition, because joins fails in both directions; two
// Variants are added as well.
void OperatorCode::AddOperator(Operand& result, Operand& left, Operand& right) {
    auto isString = [](TypeCode code) { return code == TypeCode::String || code == TypeCode::FixedString; };
    auto joins = [&](TypeCode text, TypeCode other) {
        return isString(text) && (isString(other) || other == TypeCode::Variant);
    };
    TypeCode leftCode = valueCode(left), rightCode = valueCode(right);
    bool isText = joins(leftCode, rightCode) || joins(rightCode, leftCode);
    BinaryOperator(isText ? operators::concatenation : operators::addition, result, left, right);
}

void OperatorCode::CompareOperator(const Operator& operation, Operand& result, Operand& left,
                                   Operand& right) {
    auto comparesItself = [this](const Operand& operand) {
        return isObjectType(operand.type) && hasClassFlag(compiler.instance, operand.type, classOperators);
    };
    CompleteNames(left, right);
    // A constant on the left gives the type of its value, and an error of that conversion isn't
    // reported here. Otherwise the left operand's type is the target, unless either side is of a
    // class with its own operators, which must get its operands unconverted.
    if (left.Is(operandConstant))
        compiler.operands.ConvertOperand(right, ORX_VARTYPE(left.constant.type));
    else if (!comparesItself(left) && !comparesItself(right))
        compiler.operands.Coerce(right, left.type);
    BinaryOperator(operation, result, left, right);
    compiler.access.LoadNameOperand(result);
}

// Doesn't pass through BinaryOperator, so arrays are refused here and constants are written as
// code instead of folded. The right side's code is cut out until the left side is a finished
// Variant, and is then pasted behind it.
void OperatorCode::LikeOperator(Operand& result, Operand& left, Operand& right) {
    if (RefuseArrays(result, left, right)) return;
    CodeFragment rightCode = compiler.operands.CutCode(right);
    for (Operand* operand : {&left, &right}) {
        if (operand == &right && rightCode.length) compiler.operands.PasteCode(rightCode, right);
        compiler.operands.MaterializeOperand(*operand);
        compiler.operands.Coerce(*operand, ORX_DATATYPE_VARIANT);
        compiler.operands.MaterializeOperand(*operand);
    }
    bool locked = compiler.variables.EmitLockPair(left, right, 1);
    bool ignoresCase = compiler.options.compare == OptionCompare::Text;
    compiler.code.Emit(ignoresCase ? Opcode::LIKE_V : Opcode::LIKE_V_BIN);
    compiler.variables.EmitUnlock(locked);
    result = {};
    result.type = ORX_DATATYPE_VARIANT;
    result.codeOffset = left.codeOffset;
}
