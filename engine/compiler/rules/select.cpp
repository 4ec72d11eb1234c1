#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"

// Select Case. The selector is kept in a temporary; an object reference is evaluated again for every test.

static void Head(orxParser& parser) {
    parser.result = parser.Value(3);
    if (!(parser.result.type & ORX_DATATYPE_ARRAY)) return;
    parser.errors.RaiseErrorOnce(-2453);
    parser.operands.MakeErrorOperand(parser.result);
}

static void KeepSelector(orxParser& parser) {
    orxOperand selector = parser.Value(-2);
    if (!orxIsObjectType(orxTypeCodeOf(selector.type))) parser.access.LoadNameOperand(selector);
    parser.state.selectSaved = nullptr;
    parser.state.selectTemporary = nullptr;
    if (selector.Is(orxOperandName))
        parser.state.selectSaved = parser.arena.New<orxOperand>(selector);
    else
        parser.state.selectTemporary = parser.declarations.DeclareTemporary(selector);
    parser.state.selectEndLabel = parser.jumps.NextLabelNumber();
    parser.state.caseNextJump = parser.jumps.EmitJump(nullptr, orxOpcode::JUMP);
}

static void Selector(orxParser& parser) {
    if (parser.state.selectSaved) {
        parser.result = *parser.state.selectSaved;
        parser.result.path = parser.names.CopyNameChain(parser.result.path);
    } else {
        parser.variables.SymbolOperand(parser.result, *parser.state.selectTemporary);
    }
    parser.result.lockLevel = 0;
}

// Ends the clause before and begins the next one's tests.
static void BeginClause(orxParser& parser) {
    parser.code.EmitStatement(uint16_t(parser.LineOffset() - 1));
    parser.jumps.EmitJumpToNumberedLabel(nullptr, orxOpcode::JUMP, parser.state.selectEndLabel);
    uint16_t tests = parser.code.EmitStatement(parser.LineOffset());
    parser.jumps.PatchJump(parser.state.caseNextJump, tests);
}

static void BeginElse(orxParser& parser) {
    BeginClause(parser);
    parser.state.caseNextJump = orxJumps::noJump;
    parser.result.number = orxJumps::noJump;
}

template <int blockAt, int jumpAt, int labelAt>
static void EndClause(orxParser& parser) {
    parser.loops.CheckSameBlock(parser.Value(blockAt).number);
    parser.state.caseNextJump = parser.Value(jumpAt).number;
    parser.state.selectEndLabel = parser.Value(labelAt).number;
}

// The value of a list of tests is where the clause's statements begin.
static void LastTest(orxParser& parser) {
    parser.state.caseNextJump = parser.jumps.EmitJump(&parser.Value(1), orxOpcode::JUMPIF_FALSE);
    parser.code.OptimizeStatement();
    parser.result.number = parser.code.Offset();
}

static void EarlierTest(orxParser& parser) {
    parser.jumps.PatchJump(parser.Value(3).number, uint16_t(parser.Value(4).number));
    parser.result = parser.Value(4);
}

template <const orxOperator& operation, int selectorAt, int valueAt>
static void Compare(orxParser& parser) {
    parser.operators.CompareOperator(operation, parser.result, parser.Value(selectorAt),
                                     parser.Value(valueAt));
}

static void End(orxParser& parser) {
    parser.code.OptimizeStatement();
    uint16_t end = parser.code.Offset();
    parser.jumps.DefineNumberedLabel(parser.state.selectEndLabel, end);
    parser.jumps.PatchJump(parser.state.caseNextJump, end);
    parser.state.selectSaved = parser.Value(2).Item<orxOperand>();
    parser.state.selectTemporary = parser.Value(3).Item<orxSymbol>();
}

static void MarkBlock(orxParser& parser) {
    parser.result.number = parser.loops.CurrentBlockId();
}

static void MarkEndLabel(orxParser& parser) {
    parser.result.number = parser.state.selectEndLabel;
}

template <int16_t error>
static void Report(orxParser& parser) {
    parser.errors.RaiseError(error);
}

using namespace orxOperators;

static const orxRuleActions actions{
    {34, [](orxParser& parser) { parser.result.item = parser.state.selectSaved; }},
    {35, BeginClause},
    {36, EndClause<6, 7, 8>},
    {37, EndClause<6, 4, 5>},
    {38, LastTest},
    {39, Compare<equal, 1, 2>},
    {40, Compare<greaterOrEqual, -1, 0>},
    {443, Selector},
    {444, Report<-2313>},
    {445,
     [](orxParser& parser) {
         parser.operators.BinaryOperator(logicalAnd, parser.result, parser.Value(3), parser.Value(7));
     }},
    {446, Compare<lessOrEqual, -1, 0>},
    {447, Compare<greaterOrEqual, 2, 4>},
    {448, Compare<lessOrEqual, 2, 4>},
    {449, Compare<greater, 2, 4>},
    {450, Compare<less, 2, 4>},
    {451, Compare<notEqual, 2, 4>},
    {452, Compare<equal, 2, 4>},
    {453, EarlierTest},
    {454,
     [](orxParser& parser) {
         parser.result.number = parser.jumps.EmitJump(&parser.Value(-1), orxOpcode::JUMPIF_TRUE);
     }},
    {455, MarkBlock},
    {456, MarkEndLabel},
    {457, BeginElse},
    {458, MarkEndLabel},
    {459, [](orxParser& parser) { parser.result.number = parser.state.caseNextJump; }},
    {460, MarkBlock},
    {461, Report<-2312>},
    {462, Head},
    {463, Report<-2311>},
    {464, End},
    {465, KeepSelector},
    {466, [](orxParser& parser) { parser.result.item = parser.state.selectTemporary; }},
};
