#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"

// ReDim and Erase.

// The lower bound goes before the upper one, whose code is written already.
static void UpperBound(orxParser& parser) {
    orxCodeFragment upper = parser.operands.CutCode(parser.result);
    parser.operands.EmitInteger(parser.options.base);
    parser.operands.PasteCode(upper, parser.result);
}

static void Item(orxParser& parser) {
    const orxOperand& name = parser.Value(1);
    parser.declarations.Redim(name.name, name.type, parser.Value(2).number, parser.Value(3).type,
                              parser.state.redimPreserve);
}

static const orxRuleActions actions{
    {45, [](orxParser& parser) { parser.state.redimPreserve = false; }},
    {46, UpperBound},
    {416, [](orxParser& parser) { parser.result.number = 1; }},
    {417, [](orxParser& parser) { parser.result.number = parser.Value(1).number + 1; }},
    {418, [](orxParser&) {}},  // the name is the identifier's
    {419, [](orxParser& parser) { parser.result = parser.Value(2); }},
    {420, Item},
    {421, [](orxParser& parser) { parser.state.redimPreserve = true; }},
    {422, [](orxParser& parser) { parser.errors.RaiseError(-2371); }},
    {423, [](orxParser& parser) { parser.recordIo.EmitErase(parser.Value(1)); }},
    {424, [](orxParser& parser) { parser.recordIo.EmitErase(parser.Value(3)); }},
    {425, [](orxParser& parser) { parser.errors.RaiseError(-2370); }},
};
