#include "compiler/grammar/tokens.h"
#include "compiler/rules/rule_actions.h"

int32_t nextStatement(Parser& parser) {
    parser.code.OptimizeStatement();
    return parser.code.Offset();
}

int32_t jumpAfterStatement(Parser& parser) {
    parser.code.EmitStatement();
    return parser.jumps.EmitJump(nullptr, Opcode::JUMP);
}

void beginLineStatements(Parser& parser) {
    parser.state.singleLineDepth++;
    parser.result.number = parser.loops.CurrentBlockId();
}

// Its value is where the Else statements begin.
void lineElse(Parser& parser, const Operand& overElse, const Operand& block) {
    parser.loops.CheckSameBlock(block.number);
    parser.jumps.PatchJump(overElse.number, uint16_t(nextStatement(parser)));
    parser.result.number = overElse.number + 2;
}

void endLineIf(Parser& parser, const Operand& falseJump, const Operand& elseStart) {
    parser.jumps.PatchJump(falseJump.number, uint16_t(elseStart.number));
    parser.state.singleLineDepth--;
}

void beginIfBlock(Parser& parser, Operand& condition) {
    parser.state.ifFalseJump = parser.jumps.EmitJump(&condition, Opcode::JUMPIF_FALSE);
    parser.result.number = parser.loops.CurrentBlockId();
}

void beginIf(Parser& parser, Operand& condition) {
    beginIfBlock(parser, condition);
    parser.state.ifEndLabel = parser.jumps.NextLabelNumber();
}

// Nested Ifs overwrite both fields, so each block puts back what it found.
void endIfBlock(Parser& parser, const Operand& block, const Operand& falseJump, const Operand& endLabel) {
    parser.loops.CheckSameBlock(block.number);
    parser.state.ifFalseJump = falseJump.number;
    parser.state.ifEndLabel = endLabel.number;
}

void beginElseIf(Parser& parser) {
    parser.code.EmitStatement();
    parser.jumps.EmitJumpToNumberedLabel(nullptr, Opcode::JUMP, parser.state.ifEndLabel);
    uint16_t test = parser.code.EmitStatement();
    parser.jumps.PatchJump(parser.state.ifFalseJump, test);
}

void beginElse(Parser& parser) {
    parser.result.number = jumpAfterStatement(parser);
    parser.jumps.PatchJump(parser.state.ifFalseJump, uint16_t(nextStatement(parser)));
}

void endElse(Parser& parser, const Operand& overElse, const Operand& block) {
    parser.loops.CheckSameBlock(block.number);
    parser.state.ifFalseJump = overElse.number;
}

void endIf(Parser& parser, const Operand& endLabel) {
    uint16_t end = parser.code.EmitStatement();
    parser.jumps.PatchJump(parser.state.ifFalseJump, end);
    parser.jumps.DefineNumberedLabel(endLabel.number, end);
}

// The line of the If has its error already.
void endBadIf(Parser& parser) {
    if (parser.lookahead != T_IF) parser.errors.RaiseError(Message::MissingEndIf);
}
