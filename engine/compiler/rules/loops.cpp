#include "compiler/rules/rule_actions.h"

// For ... Next, Do ... Loop and While ... Wend. Every loop jumps back to the STATEMENT of its first line.

void ForVariable(orxParser& parser, const orxOperand& name) {
    parser.result.item = parser.loops.BeginForVariable(name.name, name.type);
    if (!parser.result.item) parser.StartRecovery();
}

void ForValue(orxParser& parser, orxOperand& value) {
    if (parser.loops.innermost && parser.loops.innermost->loopType)
        parser.operands.Coerce(value, parser.loops.innermost->loopType);
    parser.operands.MaterializeOperand(value);
}

void ForStep(orxParser& parser, orxOperand& step) {
    ForValue(parser, step);
    parser.loops.EmitForEnter();
}

// Its value is the exit of the loop around.
void NewDoExit(orxParser& parser) {
    parser.result.number = parser.state.loopExitLabel;
    parser.state.loopExitLabel = parser.jumps.NextLabelNumber();
}

void ExitDoWhen(orxParser& parser, orxOperand& condition, orxOpcode jump) {
    parser.jumps.EmitJumpToNumberedLabel(&condition, jump, parser.state.loopExitLabel);
}

// The end line of the loop is a statement of its own.
void EndLoopBody(orxParser& parser, const orxOperand& block) {
    parser.loops.CheckSameBlock(block.number);
    parser.code.EmitStatement(parser.LineOffset());
}

static void JumpBack(orxParser& parser, const orxOperand& start) {
    int32_t jump = parser.jumps.EmitJump(nullptr, orxOpcode::JUMP);
    parser.jumps.PatchJump(jump, uint16_t(start.number));
}

static void EndDo(orxParser& parser, const orxOperand& outerExit) {
    parser.code.OptimizeStatement();
    parser.jumps.DefineNumberedLabel(parser.state.loopExitLabel, parser.code.Offset());
    parser.state.loopExitLabel = outerExit.number;
}

void EndDoTestedAtEnd(orxParser& parser, const orxOperand& start, const orxOperand& outerExit,
                      const orxOperand& jumpBack) {
    parser.jumps.PatchJump(jumpBack.number, uint16_t(start.number));
    EndDo(parser, outerExit);
}

void EndDoTestedAtStart(orxParser& parser, const orxOperand& start, const orxOperand& outerExit,
                        const orxOperand& block) {
    EndLoopBody(parser, block);
    JumpBack(parser, start);
    EndDo(parser, outerExit);
}

void EndWhile(orxParser& parser, const orxOperand& start, const orxOperand& falseJump,
              const orxOperand& block) {
    EndLoopBody(parser, block);
    JumpBack(parser, start);
    parser.code.OptimizeStatement();
    parser.jumps.PatchJump(falseJump.number, parser.code.Offset());
}
