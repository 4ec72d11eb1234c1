#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"
#include "core/symbols/class.h"
#include "core/symbols/lookup.h"

// Operators, literals and the places where an expression of a certain type has to stand.

static bool RefuseArray(orxParser& parser) {
    if (!(parser.result.type & ORX_DATATYPE_ARRAY)) return false;
    parser.errors.RaiseErrorOnce(-2453);
    parser.operands.MakeErrorOperand(parser.result);
    return true;
}

static void ScalarExpression(orxParser& parser) {
    if (!RefuseArray(parser)) parser.access.LoadNameOperand(parser.result);
}

static bool HasOperators(orxParser& parser, ORX_DATATYPE type) {
    return orxIsObjectType(orxTypeCodeOf(type)) && HasClassFlag(parser.instance, type, orxClassOperators);
}

static void InParentheses(orxParser& parser) {
    if (!RefuseArray(parser) && !HasOperators(parser, parser.result.type))
        parser.access.LoadNameOperand(parser.result);
}

static void Parenthesised(orxParser& parser) {
    parser.result = parser.Value(2);
    orxTypeCode code = orxTypeCodeOf(parser.result.type);
    bool isCompound = orxIsObjectType(code) || code == orxTypeCode::Record || code == orxTypeCode::Dialog;
    if (isCompound && !HasOperators(parser, parser.result.type)) {
        parser.errors.RaiseError(-2360);
        parser.result.type = ORX_DATATYPE_INTEGER;
    }
    parser.result.flags |= orxOperandParenthesised;
}

static void ResolveReference(orxParser& parser) {
    if (parser.result.Is(orxOperandName) && parser.names.ResolveName(parser.result, orxResolveDeclare))
        parser.operands.ErrorOperand(parser.result);
}

static void ReferenceOperand(orxParser& parser) {
    if (parser.names.ResolveValueName(parser.result)) parser.operands.ErrorOperand(parser.result);
}

static void ObjectOperand(orxParser& parser) {
    parser.result.flags |= orxOperandObject;
    ResolveReference(parser);
}

static void ArgumentOperand(orxParser& parser) {
    parser.result.flags |= orxOperandArgument;
    ReferenceOperand(parser);
}

template <const orxOperator& operation>
static void Binary(orxParser& parser) {
    parser.operators.BinaryOperator(operation, parser.result, parser.Value(1), parser.Value(3));
}

template <const orxOperator& operation>
static void Unary(orxParser& parser) {
    parser.operators.UnaryOperator(operation, parser.result, parser.Value(2));
}

static void UnaryPlus(orxParser& parser) {
    parser.result = parser.Value(2);
    parser.access.LoadNameOperand(parser.result);
}

template <ORX_DATATYPE type>
static void TypedExpression(orxParser& parser) {
    parser.operands.Coerce(parser.result, type);
    // What is no text was reported: the routine that wants one must not complain again.
    if (type == ORX_DATATYPE_STRING && parser.operands.ValueType(parser.result) != type)
        parser.operands.MakeStringOperand(parser.result, {});
    parser.operands.MaterializeOperand(parser.result);
}

template <int16_t error>
static void MissingExpression(orxParser& parser) {
    parser.errors.RaiseError(error);
    parser.operands.MakeErrorOperand(parser.result);
    parser.StartRecovery();
}

static void Save(orxParser& parser) {
    parser.result.item = parser.operands.MakeArgument(parser.result);
}

static void Condition(orxParser& parser) {
    parser.operands.Coerce(parser.result, ORX_DATATYPE(orxTypeCode::Condition), true);
}

static void ConstantName(orxParser& parser) {
    const char* name = parser.result.name;
    parser.names.BindConstantName(parser.result, name);
}

static void IntegerConstant(orxParser& parser) {
    int16_t value = 0;
    parser.operands.ConstantInteger(parser.result, parser.state.constantError, value);
    parser.result.number = value;
}

static void StringLiteral(orxParser& parser) {
    std::string_view text(parser.result.name, size_t(parser.result.number));
    parser.operands.MakeStringOperand(parser.result, text);
}

static void NewObject(orxParser& parser) {
    parser.objects.ApplyNewArguments(parser.result, parser.Value(3), parser.Value(4).Item<orxArgumentList>());
}

using namespace orxOperators;

static const orxRuleActions actions{
    {91, ScalarExpression},
    {92, InParentheses},
    {93, ReferenceOperand},
    {95, ObjectOperand},
    {97, ArgumentOperand},
    {99,
     [](orxParser& parser) {
         parser.operators.AddOperator(parser.result, parser.Value(1), parser.Value(3));
     }},
    {100,
     [](orxParser& parser) {
         parser.operators.Concatenate(parser.result, parser.Value(1), parser.Value(3));
     }},
    {101, Binary<subtraction>},
    {102, Binary<multiplication>},
    {103, Binary<division>},
    {104, Binary<integerDivision>},
    {105, Binary<modulo>},
    {106, Unary<negation>},
    {107, UnaryPlus},
    {108, Binary<logicalAnd>},
    {109, Binary<logicalOr>},
    {110, Binary<logicalXor>},
    {111, Binary<implication>},
    {112, Binary<equivalence>},
    {113, Binary<equal>},
    {114, Binary<notEqual>},
    {115, Binary<less>},
    {116, Binary<greater>},
    {117, Binary<greaterOrEqual>},
    {118, Binary<lessOrEqual>},
    {119, Unary<logicalNot>},
    {120,
     [](orxParser& parser) {
         parser.operators.LikeOperator(parser.result, parser.Value(1), parser.Value(3));
     }},
    {238, Binary<exponentiation>},
    {237,
     [](orxParser& parser) { parser.objects.ObjectIsTest(parser.result, parser.Value(1), parser.Value(3)); }},
    {246, ObjectOperand},
    {251, Parenthesised},

    {138, MissingExpression<-2301>},
    {139, MissingExpression<-2475>},
    {140, MissingExpression<-2303>},
    {141, MissingExpression<-2302>},
    {148, Condition},
    {149,
     [](orxParser& parser) {
         parser.CheckEnabled(parser.Value(1).keywordId);
         parser.objects.TypeOfTest(parser.result, parser.Value(2), parser.Value(4).name);
     }},
    {151, TypedExpression<ORX_DATATYPE_STRING>},
    {152, Save},
    {153, TypedExpression<ORX_DATATYPE_LONG>},
    {154, Save},
    {155, TypedExpression<ORX_DATATYPE_INTEGER>},
    {156, Save},
    {247, Save},

    {142, ConstantName},
    {144, Unary<negation>},
    {146, IntegerConstant},
    {147, IntegerConstant},

    {239, NewObject},
    {240, [](orxParser& parser) { parser.objects.NewObjectOperand(parser.result, parser.Value(0).name); }},
    {241,
     [](orxParser& parser) {
         parser.CheckEnabled(parser.Value(1).keywordId);
         parser.operands.MakeNothingOperand(parser.result);
     }},
    {242, [](orxParser& parser) { parser.operands.MakeNullOperand(parser.result); }},
    {244, StringLiteral},
};
