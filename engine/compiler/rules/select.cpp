/*
 * Writes a Select as a chain of clauses, each with tests, statements and a jump to a common end.
 * keepSelector stores the selector and caseSelector fetches it for each test. A clause's failing
 * jump waits in caseNextJump until beginCase or endSelect knows where it leads.
 */
#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"

// Select Case. The selector is kept in a temporary; an object reference is evaluated again for every test.

void selectHead(Parser& parser, const Operand& selector) {
    parser.result = selector;
    if (!(selector.type & ORX_DATATYPE_ARRAY)) return;
    parser.errors.RaiseErrorOnce(Message::ArrayInExpression);
    parser.operands.MakeErrorOperand(parser.result);
}

void keepSelector(Parser& parser, Operand selector) {
    if (!isObjectType(selector.type)) parser.access.LoadNameOperand(selector);
    parser.state.selectSaved = nullptr;
    parser.state.selectTemporary = nullptr;
    if (selector.Is(operandName)) {
        parser.state.selectSaved = parser.arena.New<Operand>(selector);
        parser.storage.KeepTemporaries();
    } else {
        parser.state.selectTemporary = parser.declarations.DeclareTemporary(selector);
    }
    parser.state.selectEndLabel = parser.jumps.NextLabelNumber();
    // The first beginCase starts with a jump to the end, as if a clause came before it. This jump
    // leads over that one to the first tests.
    parser.state.caseNextJump = parser.jumps.EmitJump(nullptr, Opcode::JUMP);
}

void caseSelector(Parser& parser) {
    if (parser.state.selectSaved) {
        parser.result = *parser.state.selectSaved;
        // Each test gets a name chain of its own, so work on one can't change the saved selector.
        parser.result.path = parser.names.CopyNameChain(parser.result.path);
    } else {
        parser.variables.SymbolOperand(parser.result, *parser.state.selectTemporary);
    }
    parser.result.lockLevel = 0;
}

// Ends the clause before and begins the next one's tests.
void beginCase(Parser& parser) {
    parser.code.EmitStatement(1);
    // Statements of the clause before would run on into the next tests without this jump. It must
    // be written before the offset of those tests is taken.
    parser.jumps.EmitJumpToNumberedLabel(nullptr, Opcode::JUMP, parser.state.selectEndLabel);
    uint16_t tests = parser.code.EmitStatement();
    parser.jumps.PatchJump(parser.state.caseNextJump, tests);
}

void beginCaseElse(Parser& parser) {
    beginCase(parser);
    // No test can fail here, so no jump waits for a later clause.
    parser.state.caseNextJump = Jumps::noJump;
    parser.result.number = Jumps::noJump;
}

// Nested Selects overwrite both fields, so each clause puts back what it found.
void endCase(Parser& parser, const Operand& block, const Operand& nextJump, const Operand& endLabel) {
    parser.loops.CheckSameBlock(block.number);
    parser.state.caseNextJump = nextJump.number;
    parser.state.selectEndLabel = endLabel.number;
}

// The value of a list of tests is where the clause's statements begin.
void lastCaseTest(Parser& parser, Operand& test) {
    parser.state.caseNextJump = parser.jumps.EmitJump(&test, Opcode::JUMPIF_FALSE);
    parser.code.OptimizeStatement();
    parser.result.number = parser.code.Offset();
}

void earlierCaseTest(Parser& parser, const Operand& trueJump, const Operand& laterTests) {
    parser.jumps.PatchJump(trueJump.number, uint16_t(laterTests.number));
    parser.result = laterTests;
}

void endSelect(Parser& parser, const Operand& outerSaved, const Operand& outerTemporary) {
    parser.code.OptimizeStatement();
    uint16_t end = parser.code.Offset();
    parser.jumps.DefineNumberedLabel(parser.state.selectEndLabel, end);
    // When no clause matches, the last failing jump comes here too.
    parser.jumps.PatchJump(parser.state.caseNextJump, end);
    parser.state.selectSaved = outerSaved.Item<Operand>();
    parser.state.selectTemporary = outerTemporary.Item<Symbol>();
}
