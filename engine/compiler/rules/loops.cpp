#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"

// For ... Next, Do ... Loop and While ... Wend. Every loop jumps back to the STATEMENT of its first line.

static void BeginFor(orxParser& parser) {
    parser.result.item = parser.loops.BeginForVariable(parser.Value(1).name, parser.Value(1).type);
    if (!parser.result.item) parser.StartRecovery();
}

static void LoopValue(orxParser& parser, orxOperand& value) {
    if (parser.loops.innermost && parser.loops.innermost->loopType)
        parser.operands.Coerce(value, parser.loops.innermost->loopType);
    parser.operands.MaterializeOperand(value);
}

static void ForStep(orxParser& parser) {
    LoopValue(parser, parser.Value(6));
    parser.loops.EmitForEnter();
}

static void SecondValue(orxParser& parser) {
    parser.result = parser.Value(2);
}

static void MarkStatement(orxParser& parser) {
    parser.result.number = parser.state.statementOffset;
}

static void MarkBlock(orxParser& parser) {
    parser.result.number = parser.loops.CurrentBlockId();
}

static void NewExitLabel(orxParser& parser) {
    parser.result.number = parser.state.loopExitLabel;
    parser.state.loopExitLabel = parser.jumps.NextLabelNumber();
}

// The end line of the loop is a statement of its own.
static void EndBody(orxParser& parser, int blockAt) {
    parser.loops.CheckSameBlock(parser.Value(blockAt).number);
    parser.code.EmitStatement(parser.LineOffset());
}

static void EndDo(orxParser& parser, int32_t outerExitLabel) {
    parser.code.OptimizeStatement();
    parser.jumps.DefineNumberedLabel(parser.state.loopExitLabel, parser.code.Offset());
    parser.state.loopExitLabel = outerExitLabel;
}

static void DoTestedAtEnd(orxParser& parser) {
    parser.jumps.PatchJump(parser.Value(9).number, uint16_t(parser.Value(3).number));
    EndDo(parser, parser.Value(4).number);
}

static void JumpBack(orxParser& parser, int startAt) {
    int32_t jump = parser.jumps.EmitJump(nullptr, orxOpcode::JUMP);
    parser.jumps.PatchJump(jump, uint16_t(parser.Value(startAt).number));
}

static void DoTestedAtStart(orxParser& parser) {
    EndBody(parser, 6);
    JumpBack(parser, 2);
    EndDo(parser, parser.Value(3).number);
}

template <orxOpcode opcode>
static void TestAtEnd(orxParser& parser) {
    parser.result.number = parser.jumps.EmitJump(&parser.Value(2), opcode);
}

template <orxOpcode opcode>
static void TestAtStart(orxParser& parser) {
    parser.jumps.EmitJumpToNumberedLabel(&parser.Value(2), opcode, parser.state.loopExitLabel);
}

static void While(orxParser& parser) {
    EndBody(parser, 6);
    JumpBack(parser, 2);
    parser.code.OptimizeStatement();
    parser.jumps.PatchJump(parser.Value(5).number, parser.code.Offset());
}

using enum orxOpcode;

static const orxRuleActions actions{
    {41, [](orxParser& parser) { parser.loops.Push(); }},
    {42, [](orxParser& parser) { parser.operands.MakeIntegerOperand(parser.result, 1); }},
    {43, [](orxParser& parser) { parser.loops.EmitNext(nullptr); }},
    {435, [](orxParser& parser) { parser.loops.EmitNext(parser.Value(1).name); }},
    {436, SecondValue},
    {437, SecondValue},
    {438, BeginFor},
    {439, [](orxParser& parser) { LoopValue(parser, parser.Value(3)); }},
    {440, [](orxParser& parser) { parser.errors.RaiseError(-2289); }},
    {441, ForStep},
    {442, [](orxParser& parser) { LoopValue(parser, parser.Value(0)); }},

    {32, MarkStatement},
    {33, [](orxParser& parser) { parser.result.number = parser.jumps.EmitJump(nullptr, JUMP); }},
    {467, TestAtEnd<JUMPIF_FALSE>},
    {468, TestAtEnd<JUMPIF_TRUE>},
    {469, TestAtStart<JUMPIF_TRUE>},
    {470, TestAtStart<JUMPIF_FALSE>},
    {471, DoTestedAtEnd},
    {472, [](orxParser& parser) { EndBody(parser, -2); }},
    {473, MarkBlock},
    {474, NewExitLabel},
    {475, MarkStatement},
    {476, DoTestedAtStart},
    {477, MarkBlock},
    {478, NewExitLabel},

    {479, While},
    {480, MarkBlock},
    {481,
     [](orxParser& parser) {
         parser.result.number = parser.jumps.EmitJump(&parser.Value(-1), JUMPIF_FALSE);
     }},
    {482, MarkStatement},
};
