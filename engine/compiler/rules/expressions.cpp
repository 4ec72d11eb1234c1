#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"

// Operands, literals and the places where an expression of a certain type has to stand.

static bool RefuseArray(orxParser& parser) {
    if (!(parser.result.type & ORX_DATATYPE_ARRAY)) return false;
    parser.errors.RaiseErrorOnce(Message::ArrayInExpression);
    parser.operands.MakeErrorOperand(parser.result);
    return true;
}

void ScalarExpression(orxParser& parser) {
    if (!RefuseArray(parser)) parser.access.LoadNameOperand(parser.result);
}

static bool HasOperators(orxParser& parser, ORX_DATATYPE type) {
    return orxIsObjectType(type) && HasClassFlag(parser.instance, type, orxClassOperators);
}

void InParentheses(orxParser& parser) {
    if (!RefuseArray(parser) && !HasOperators(parser, parser.result.type))
        parser.access.LoadNameOperand(parser.result);
}

void Parenthesised(orxParser& parser, const orxOperand& value) {
    parser.result = value;
    bool isCompound = orxIsObjectType(value.type) || orxIsRecordType(value.type);
    if (isCompound && !HasOperators(parser, value.type)) {
        parser.errors.RaiseError(Message::RecordInExpression);
        parser.result.type = ORX_DATATYPE_INTEGER;
    }
    parser.result.flags |= orxOperandParenthesised;
}

void ReferenceOperand(orxParser& parser) {
    if (parser.names.ResolveValueName(parser.result)) parser.operands.ErrorOperand(parser.result);
}

void ObjectOperand(orxParser& parser) {
    parser.result.flags |= orxOperandObject;
    if (parser.result.Is(orxOperandName) && parser.names.ResolveName(parser.result, orxResolveDeclare))
        parser.operands.ErrorOperand(parser.result);
}

void ArgumentOperand(orxParser& parser) {
    parser.result.flags |= orxOperandArgument;
    ReferenceOperand(parser);
}

void UnaryPlus(orxParser& parser, const orxOperand& operand) {
    parser.result = operand;
    parser.access.LoadNameOperand(parser.result);
}

void TypeOfTest(orxParser& parser, const orxOperand& keyword, orxOperand& object, const orxOperand& type) {
    parser.CheckEnabled(keyword.keywordId);
    parser.objects.TypeOfTest(parser.result, object, type.name);
}

void TypedExpression(orxParser& parser, ORX_DATATYPE type) {
    parser.operands.Coerce(parser.result, type);
    // What is no text was reported: the routine that wants one must not complain again.
    if (type == ORX_DATATYPE_STRING && parser.operands.ValueType(parser.result) != type)
        parser.operands.MakeStringOperand(parser.result, {});
    parser.operands.MaterializeOperand(parser.result);
}

void MissingExpression(orxParser& parser, int16_t error) {
    if (parser.lookahead != orxTableParser::noToken) parser.advice.NoteStop();
    parser.errors.RaiseError(error);
    parser.operands.MakeErrorOperand(parser.result);
    parser.StartRecovery();
}

void IntegerConstant(orxParser& parser) {
    int16_t value = 0;
    parser.operands.ConstantInteger(parser.result, parser.state.constantError, value);
    parser.result.number = value;
}

void StringLiteral(orxParser& parser) {
    std::string_view text(parser.result.name, size_t(parser.result.number));
    parser.operands.MakeStringOperand(parser.result, text);
}
