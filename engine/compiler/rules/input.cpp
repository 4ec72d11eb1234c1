#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"

// Input, Input # and Line Input. The rules count the variables; LINE is handed on to the list as number 1.

static void CheckKeyword(orxParser& parser) {
    if (parser.Value(1).dollarSuffix) parser.errors.RaiseError(-2350, "Input$");
}

static void BeginFromFile(orxParser& parser) {
    parser.builtins.CallBuiltinById(orxBuiltinId::FileInputInit,
                                    {parser.operands.MakeArgument(parser.Value(0))});
}

// Without a prompt the first item is a variable itself.
static void BeginFromUser(orxParser& parser) {
    orxOperand& first = parser.Value(0);
    bool isVariable = first.Is(orxOperandName), wholeLine = parser.Value(-2).number != 0;
    orxOperand prompt = first;
    if (isVariable) parser.operands.MakeStringOperand(prompt, {});
    parser.builtins.CallBuiltinById(orxBuiltinId::UserInputInit, {parser.operands.MakeArgument(prompt)});
    if (isVariable) parser.input.CompileInputTarget(first, wholeLine);
    parser.result.number = isVariable;
}

static void HandOnLine(orxParser& parser) {
    parser.result.number = parser.Value(-3).number;
}

static void Variable(orxParser& parser) {
    parser.input.CompileInputTarget(parser.Value(3), parser.Value(0).number != 0);
    parser.result.number = parser.Value(1).number + 1;
}

static void End(orxParser& parser, int32_t variables) {
    bool wholeLine = parser.Value(1).number != 0;
    if (variables == 0 || (wholeLine && variables != 1)) parser.errors.RaiseError(-2389);
    parser.builtins.CallBuiltinById(orxBuiltinId::InputTerm);
}

static const orxRuleActions actions{
    {60, [](orxParser& parser) { End(parser, parser.Value(6).number); }},
    {61, [](orxParser& parser) { End(parser, parser.Value(4).number + parser.Value(6).number); }},
    {350, [](orxParser& parser) { parser.result.number = 1; }},
    {351, CheckKeyword},
    {352, Variable},
    {354, [](orxParser& parser) { parser.errors.RaiseError(-2389); }},
    {355, HandOnLine},
    {356, BeginFromUser},
    {357, HandOnLine},
    {358, BeginFromFile},
};
