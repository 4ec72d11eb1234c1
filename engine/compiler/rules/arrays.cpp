#include "compiler/rules/rule_actions.h"

// ReDim.

// The lower bound goes before the upper one, whose code is written already.
void redimUpperBound(Parser& parser) {
    CodeFragment upper = parser.operands.CutCode(parser.result);
    parser.operands.EmitInteger(parser.options.base);
    parser.operands.PasteCode(upper, parser.result);
}

void redim(Parser& parser, const Operand& name, const Operand& bounds, const Operand& type) {
    parser.declarations.Redim(name.name, name.type, bounds.number, type.type, parser.state.redimPreserve);
}
