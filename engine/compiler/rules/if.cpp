#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"

static uint16_t Here(orxParser& parser) {
    parser.code.OptimizeStatement();
    return parser.code.Offset();
}

static void MarkBlock(orxParser& parser) {
    parser.result.number = parser.loops.CurrentBlockId();
}

template <int blockAt>
static void CheckBlock(orxParser& parser) {
    parser.loops.CheckSameBlock(parser.Value(blockAt).number);
}

static void LineTest(orxParser& parser) {
    parser.result.number = parser.jumps.EmitJump(&parser.Value(-1), orxOpcode::JUMPIF_FALSE);
}

static void BeginLineStatements(orxParser& parser) {
    parser.state.singleLineDepth++;
    MarkBlock(parser);
}

static void LineElseJump(orxParser& parser) {
    parser.code.EmitStatement(parser.LineOffset());
    parser.result.number = parser.jumps.EmitJump(nullptr, orxOpcode::JUMP);
}

// Its value is where the Else statements begin.
static void LineElse(orxParser& parser) {
    CheckBlock<3>(parser);
    int32_t overElse = parser.Value(2).number;
    parser.jumps.PatchJump(overElse, Here(parser));
    parser.result.number = overElse + 2;
}

static void EndLineIf(orxParser& parser) {
    parser.jumps.PatchJump(parser.Value(4).number, uint16_t(parser.Value(8).number));
    parser.state.singleLineDepth--;
}

// Nested Ifs overwrite both fields, so each block puts back what it found.
template <int blockAt, int jumpAt, int labelAt>
static void EndBlock(orxParser& parser) {
    CheckBlock<blockAt>(parser);
    parser.state.ifFalseJump = parser.Value(jumpAt).number;
    parser.state.ifEndLabel = parser.Value(labelAt).number;
}

static void TestBlock(orxParser& parser) {
    parser.state.ifFalseJump = parser.jumps.EmitJump(&parser.Value(-2), orxOpcode::JUMPIF_FALSE);
    MarkBlock(parser);
}

static void TestFirstBlock(orxParser& parser) {
    TestBlock(parser);
    parser.state.ifEndLabel = parser.jumps.NextLabelNumber();
}

static void BeginElseIf(orxParser& parser) {
    parser.code.EmitStatement(parser.LineOffset());
    parser.jumps.EmitJumpToNumberedLabel(nullptr, orxOpcode::JUMP, parser.state.ifEndLabel);
    uint16_t test = parser.code.EmitStatement(parser.LineOffset());
    parser.jumps.PatchJump(parser.state.ifFalseJump, test);
}

static void BeginElse(orxParser& parser) {
    parser.code.EmitStatement(parser.LineOffset());
    parser.result.number = parser.jumps.EmitJump(nullptr, orxOpcode::JUMP);
    parser.jumps.PatchJump(parser.state.ifFalseJump, Here(parser));
}

static void EndElse(orxParser& parser) {
    CheckBlock<-1>(parser);
    parser.state.ifFalseJump = parser.Value(-2).number;
}

static void EndIf(orxParser& parser) {
    uint16_t end = parser.code.EmitStatement(parser.LineOffset());
    parser.jumps.PatchJump(parser.state.ifFalseJump, end);
    parser.jumps.DefineNumberedLabel(parser.Value(7).number, end);
}

template <int16_t error>
static void Report(orxParser& parser) {
    parser.errors.RaiseError(error);
}

static const orxRuleActions actions{
    {25, LineTest},
    {26, CheckBlock<-1>},
    {27, LineElse},
    {28, [](orxParser& parser) { parser.result.number = Here(parser); }},
    {499, MarkBlock},
    {500, LineElseJump},
    {501, EndLineIf},
    {502, BeginLineStatements},

    {29, EndBlock<-3, -2, -1>},
    {30, EndBlock<7, 8, 9>},
    {31, EndElse},
    {488, MarkBlock},
    {489, BeginElse},
    {491, [](orxParser& parser) { parser.result.number = parser.state.ifEndLabel; }},
    {492, [](orxParser& parser) { parser.result.number = parser.state.ifFalseJump; }},
    {493, TestBlock},
    {494, BeginElseIf},
    {495, EndIf},
    {496, [](orxParser& parser) { parser.result.number = parser.state.ifEndLabel; }},
    {497, [](orxParser& parser) { parser.result.number = parser.state.ifFalseJump; }},
    {498, TestFirstBlock},

    {484, Report<-2310>},
    {485, Report<-2310>},
    {486, Report<-2309>},
    {487, Report<-2308>},
};
