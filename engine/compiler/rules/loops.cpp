#include "compiler/rules/rule_actions.h"

// For ... Next, Do ... Loop and While ... Wend. Every loop jumps back to the STATEMENT of its first line.

// The loop goes on to its Next all the same.
void refuseFor(Parser& parser) {
    const ForRecord* loop = parser.loops.innermost;
    if (!loop || loop->line != parser.scanner.LinesRead()) parser.loops.Push();
    parser.errors.RaiseError(Message::ForSyntaxError);
}

void forVariable(Parser& parser, const Operand& name) {
    parser.result.item = parser.loops.BeginForVariable(name.name, name.type);
    if (!parser.result.item) parser.StartRecovery();
}

void forValue(Parser& parser, Operand& value) {
    if (parser.loops.innermost && parser.loops.innermost->loopType)
        parser.operands.Coerce(value, parser.loops.innermost->loopType);
    parser.operands.MaterializeOperand(value);
}

void forStep(Parser& parser, Operand& step) {
    forValue(parser, step);
    parser.loops.EmitForEnter();
}

// Its value is the exit of the loop around.
void newDoExit(Parser& parser) {
    parser.result.number = parser.state.loopExitLabel;
    parser.state.loopExitLabel = parser.jumps.NextLabelNumber();
}

void exitDoWhen(Parser& parser, Operand& condition, Opcode jump) {
    parser.jumps.EmitJumpToNumberedLabel(&condition, jump, parser.state.loopExitLabel);
}

// The end line of the loop is a statement of its own.
void endLoopBody(Parser& parser, const Operand& block) {
    parser.loops.CheckSameBlock(block.number);
    parser.code.EmitStatement();
}

static void jumpBack(Parser& parser, const Operand& start) {
    int32_t jump = parser.jumps.EmitJump(nullptr, Opcode::JUMP);
    parser.jumps.PatchJump(jump, uint16_t(start.number));
}

static void endDo(Parser& parser, const Operand& outerExit) {
    parser.code.OptimizeStatement();
    parser.jumps.DefineNumberedLabel(parser.state.loopExitLabel, parser.code.Offset());
    parser.state.loopExitLabel = outerExit.number;
}

void endDoTestedAtEnd(Parser& parser, const Operand& start, const Operand& outerExit,
                      const Operand& jumpBack) {
    parser.jumps.PatchJump(jumpBack.number, uint16_t(start.number));
    endDo(parser, outerExit);
}

void endDoTestedAtStart(Parser& parser, const Operand& start, const Operand& outerExit,
                        const Operand& block) {
    endLoopBody(parser, block);
    jumpBack(parser, start);
    endDo(parser, outerExit);
}

void endWhile(Parser& parser, const Operand& start, const Operand& falseJump, const Operand& block) {
    endLoopBody(parser, block);
    jumpBack(parser, start);
    parser.code.OptimizeStatement();
    parser.jumps.PatchJump(falseJump.number, parser.code.Offset());
}
