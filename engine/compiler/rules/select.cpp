#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"

// Select Case. The selector is kept in a temporary; an object reference is evaluated again for every test.

void SelectHead(orxParser& parser, const orxOperand& selector) {
    parser.result = selector;
    if (!(selector.type & ORX_DATATYPE_ARRAY)) return;
    parser.errors.RaiseErrorOnce(Message::ArrayInExpression);
    parser.operands.MakeErrorOperand(parser.result);
}

void KeepSelector(orxParser& parser, orxOperand selector) {
    if (!orxIsObjectType(selector.type)) parser.access.LoadNameOperand(selector);
    parser.state.selectSaved = nullptr;
    parser.state.selectTemporary = nullptr;
    if (selector.Is(orxOperandName))
        parser.state.selectSaved = parser.arena.New<orxOperand>(selector);
    else
        parser.state.selectTemporary = parser.declarations.DeclareTemporary(selector);
    parser.state.selectEndLabel = parser.jumps.NextLabelNumber();
    parser.state.caseNextJump = parser.jumps.EmitJump(nullptr, orxOpcode::JUMP);
}

void CaseSelector(orxParser& parser) {
    if (parser.state.selectSaved) {
        parser.result = *parser.state.selectSaved;
        parser.result.path = parser.names.CopyNameChain(parser.result.path);
    } else {
        parser.variables.SymbolOperand(parser.result, *parser.state.selectTemporary);
    }
    parser.result.lockLevel = 0;
}

// Ends the clause before and begins the next one's tests.
void BeginCase(orxParser& parser) {
    parser.code.EmitStatement(uint16_t(parser.LineOffset() - 1));
    parser.jumps.EmitJumpToNumberedLabel(nullptr, orxOpcode::JUMP, parser.state.selectEndLabel);
    uint16_t tests = parser.code.EmitStatement(parser.LineOffset());
    parser.jumps.PatchJump(parser.state.caseNextJump, tests);
}

void BeginCaseElse(orxParser& parser) {
    BeginCase(parser);
    parser.state.caseNextJump = orxJumps::noJump;
    parser.result.number = orxJumps::noJump;
}

// Nested Selects overwrite both fields, so each clause puts back what it found.
void EndCase(orxParser& parser, const orxOperand& block, const orxOperand& nextJump,
             const orxOperand& endLabel) {
    parser.loops.CheckSameBlock(block.number);
    parser.state.caseNextJump = nextJump.number;
    parser.state.selectEndLabel = endLabel.number;
}

// The value of a list of tests is where the clause's statements begin.
void LastCaseTest(orxParser& parser, orxOperand& test) {
    parser.state.caseNextJump = parser.jumps.EmitJump(&test, orxOpcode::JUMPIF_FALSE);
    parser.code.OptimizeStatement();
    parser.result.number = parser.code.Offset();
}

void EarlierCaseTest(orxParser& parser, const orxOperand& trueJump, const orxOperand& laterTests) {
    parser.jumps.PatchJump(trueJump.number, uint16_t(laterTests.number));
    parser.result = laterTests;
}

void EndSelect(orxParser& parser, const orxOperand& outerSaved, const orxOperand& outerTemporary) {
    parser.code.OptimizeStatement();
    uint16_t end = parser.code.Offset();
    parser.jumps.DefineNumberedLabel(parser.state.selectEndLabel, end);
    parser.jumps.PatchJump(parser.state.caseNextJump, end);
    parser.state.selectSaved = outerSaved.Item<orxOperand>();
    parser.state.selectTemporary = outerTemporary.Item<orxSymbol>();
}
