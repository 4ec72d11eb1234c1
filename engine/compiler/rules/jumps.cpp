#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"

// Labels, GoTo, On ... GoTo, Exit, and the ends of statements.

static void EndOfLine(orxParser& parser) {
    if (parser.state.singleLineDepth <= 0) return;
    parser.errors.RaiseError(-2281, "Single mode");
    parser.state.singleLineDepth--;
}

static void EndStatement(orxParser& parser) {
    parser.storage.EndStatementCount();
    parser.errors.ClearFailed();
}

static void ExitFor(orxParser& parser) {
    if (parser.loops.innermost)
        parser.jumps.EmitJumpToNumberedLabel(nullptr, orxOpcode::JUMP, parser.loops.innermost->exitLabel);
    else
        parser.errors.RaiseError(-2323);
}

static void ExitDo(orxParser& parser) {
    if (parser.state.loopExitLabel)
        parser.jumps.EmitJumpToNumberedLabel(nullptr, orxOpcode::JUMP, parser.state.loopExitLabel);
    else
        parser.errors.RaiseError(-2314);
}

static void ExitProcedure(orxParser& parser) {
    if (parser.Value(2).number != parser.state.procedureKind) parser.errors.RaiseError(-2346, "EXIT");
    parser.code.Emit(orxOpcode::CLEAR_ERROR);
    parser.jumps.EmitJumpToLabel(nullptr, orxOpcode::JUMP, "_exit");
}

static void JumpTableEntry(orxParser& parser) {
    parser.jumps.JumpToLabel(parser.code.EmitWord(0), parser.Value(1).name);
}

static void BeginJumpTable(orxParser& parser) {
    parser.code.OptimizeStatement();  // the table must not move
    parser.result.number = parser.code.Emit(orxOpcode::ON_GOTO, 0) + 2;
}

static void EndJumpTable(orxParser& parser) {
    parser.code.PutWord(uint16_t(parser.Value(6).number), uint16_t(2 * parser.Value(7).number + 2));
}

static void JumpIndex(orxParser& parser) {
    parser.operands.Coerce(parser.Value(0), ORX_DATATYPE_INTEGER);
    parser.operands.MaterializeOperand(parser.Value(0));
}

static void Label(orxParser& parser) {
    parser.code.OptimizeStatement();
    parser.jumps.DefineLabel(parser.Value(1).name, parser.code.Offset());
}

static const orxRuleActions actions{
    {63, EndJumpTable},
    {157, [](orxParser& parser) { parser.errors.RaiseError(-2393); }},
    {158, EndOfLine},
    {159, EndStatement},
    {338, [](orxParser& parser) { parser.errors.RaiseError(-2293); }},
    {339, ExitFor},
    {340, ExitDo},
    {341, ExitProcedure},
    {342, JumpTableEntry},
    {343, [](orxParser& parser) { parser.result.number = 1; }},
    {344, [](orxParser& parser) { parser.result.number = parser.Value(1).number + 1; }},
    {345, BeginJumpTable},
    {346, JumpIndex},
    {347, Label},
    {348, [](orxParser& parser) { parser.errors.RaiseError(-2292); }},
    {349,
     [](orxParser& parser) { parser.jumps.EmitJumpToLabel(nullptr, orxOpcode::JUMP, parser.Value(2).name); }},
};
