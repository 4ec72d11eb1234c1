#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"

// Operands, literals and the places where an expression of a certain type has to stand.

static bool refuseArray(Parser& parser) {
    if (!(parser.result.type & ORX_DATATYPE_ARRAY)) return false;
    parser.errors.RaiseErrorOnce(Message::ArrayInExpression);
    parser.operands.MakeErrorOperand(parser.result);
    return true;
}

void scalarExpression(Parser& parser) {
    if (!refuseArray(parser)) parser.access.LoadNameOperand(parser.result);
}

static bool hasOperators(Parser& parser, ORX_DATATYPE type) {
    return isObjectType(type) && hasClassFlag(parser.instance, type, classOperators);
}

void inParentheses(Parser& parser) {
    if (!refuseArray(parser) && !hasOperators(parser, parser.result.type))
        parser.access.LoadNameOperand(parser.result);
}

void parenthesised(Parser& parser, const Operand& value) {
    parser.result = value;
    bool isCompound = isObjectType(value.type) || isRecordType(value.type);
    if (isCompound && !hasOperators(parser, value.type)) {
        parser.errors.RaiseError(Message::RecordInExpression);
        parser.result.type = ORX_DATATYPE_INTEGER;
    }
    parser.result.flags |= operandParenthesised;
}

void referenceOperand(Parser& parser) {
    if (parser.names.ResolveValueName(parser.result)) parser.operands.ErrorOperand(parser.result);
}

void objectOperand(Parser& parser) {
    parser.result.flags |= operandObject;
    if (parser.result.Is(operandName) && parser.names.ResolveName(parser.result, resolveDeclare))
        parser.operands.ErrorOperand(parser.result);
}

void argumentOperand(Parser& parser) {
    parser.result.flags |= operandArgument;
    referenceOperand(parser);
}

void unaryPlus(Parser& parser, const Operand& operand) {
    parser.result = operand;
    parser.access.LoadNameOperand(parser.result);
}

void typeOfTest(Parser& parser, const Operand& keyword, Operand& object, const Operand& type) {
    parser.CheckEnabled(keyword.keywordId);
    parser.objects.TypeOfTest(parser.result, object, type.name);
}

void typedExpression(Parser& parser, ORX_DATATYPE type) {
    parser.operands.Coerce(parser.result, type);
    // The operand's error was reported already, so the routine gets a valid text.
    if (type == ORX_DATATYPE_STRING && parser.operands.ValueType(parser.result) != type)
        parser.operands.MakeStringOperand(parser.result, {});
    parser.operands.MaterializeOperand(parser.result);
}

void missingExpression(Parser& parser, int16_t error) {
    if (parser.lookahead != TableParser::noToken) parser.syntax.NoteUnexpectedToken();
    parser.errors.RaiseError(error);
    parser.operands.MakeErrorOperand(parser.result);
    parser.StartRecovery();
}

void integerConstant(Parser& parser) {
    int16_t value = 0;
    parser.operands.ConstantInteger(parser.result, parser.state.constantError, value);
    parser.result.number = value;
}

void stringLiteral(Parser& parser) {
    std::string_view text(parser.result.name, size_t(parser.result.number));
    parser.operands.MakeStringOperand(parser.result, text);
}
