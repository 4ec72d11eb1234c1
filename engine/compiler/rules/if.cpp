#include "compiler/grammar/tokens.h"
#include "compiler/rules/rule_actions.h"

int32_t NextStatement(orxParser& parser) {
    parser.code.OptimizeStatement();
    return parser.code.Offset();
}

int32_t JumpAfterStatement(orxParser& parser) {
    parser.code.EmitStatement(parser.LineOffset());
    return parser.jumps.EmitJump(nullptr, orxOpcode::JUMP);
}

void BeginLineStatements(orxParser& parser) {
    parser.state.singleLineDepth++;
    parser.result.number = parser.loops.CurrentBlockId();
}

// Its value is where the Else statements begin.
void LineElse(orxParser& parser, const orxOperand& overElse, const orxOperand& block) {
    parser.loops.CheckSameBlock(block.number);
    parser.jumps.PatchJump(overElse.number, uint16_t(NextStatement(parser)));
    parser.result.number = overElse.number + 2;
}

void EndLineIf(orxParser& parser, const orxOperand& falseJump, const orxOperand& elseStart) {
    parser.jumps.PatchJump(falseJump.number, uint16_t(elseStart.number));
    parser.state.singleLineDepth--;
}

void BeginIfBlock(orxParser& parser, orxOperand& condition) {
    parser.state.ifFalseJump = parser.jumps.EmitJump(&condition, orxOpcode::JUMPIF_FALSE);
    parser.result.number = parser.loops.CurrentBlockId();
}

void BeginIf(orxParser& parser, orxOperand& condition) {
    BeginIfBlock(parser, condition);
    parser.state.ifEndLabel = parser.jumps.NextLabelNumber();
}

// Nested Ifs overwrite both fields, so each block puts back what it found.
void EndIfBlock(orxParser& parser, const orxOperand& block, const orxOperand& falseJump,
                const orxOperand& endLabel) {
    parser.loops.CheckSameBlock(block.number);
    parser.state.ifFalseJump = falseJump.number;
    parser.state.ifEndLabel = endLabel.number;
}

void BeginElseIf(orxParser& parser) {
    parser.code.EmitStatement(parser.LineOffset());
    parser.jumps.EmitJumpToNumberedLabel(nullptr, orxOpcode::JUMP, parser.state.ifEndLabel);
    uint16_t test = parser.code.EmitStatement(parser.LineOffset());
    parser.jumps.PatchJump(parser.state.ifFalseJump, test);
}

void BeginElse(orxParser& parser) {
    parser.result.number = JumpAfterStatement(parser);
    parser.jumps.PatchJump(parser.state.ifFalseJump, uint16_t(NextStatement(parser)));
}

void EndElse(orxParser& parser, const orxOperand& overElse, const orxOperand& block) {
    parser.loops.CheckSameBlock(block.number);
    parser.state.ifFalseJump = overElse.number;
}

void EndIf(orxParser& parser, const orxOperand& endLabel) {
    uint16_t end = parser.code.EmitStatement(parser.LineOffset());
    parser.jumps.PatchJump(parser.state.ifFalseJump, end);
    parser.jumps.DefineNumberedLabel(endLabel.number, end);
}

// The line of the If has its error already.
void EndBadIf(orxParser& parser) {
    if (parser.lookahead != T_IF) parser.errors.RaiseError(Message::MissingEndIf);
}
