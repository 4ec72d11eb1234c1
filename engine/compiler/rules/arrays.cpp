#include "compiler/rules/rule_actions.h"

// ReDim.

// The lower bound goes before the upper one, whose code is written already.
void RedimUpperBound(orxParser& parser) {
    orxCodeFragment upper = parser.operands.CutCode(parser.result);
    parser.operands.EmitInteger(parser.options.base);
    parser.operands.PasteCode(upper, parser.result);
}

void Redim(orxParser& parser, const orxOperand& name, const orxOperand& bounds, const orxOperand& type) {
    parser.declarations.Redim(name.name, name.type, bounds.number, type.type, parser.state.redimPreserve);
}
