#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"

// Let, Set, LSet, RSet, the Mid statement, Date, Time and Err as targets, and calls.

static orxArgumentList* List(orxParser& parser, int k) {
    return parser.Value(k).Item<orxArgumentList>();
}

static orxSavedOperand* Saved(orxParser& parser, int k) {
    return parser.Value(k).Item<orxSavedOperand>();
}

static void SaveValue(orxParser& parser) {
    parser.result.item = parser.operands.MakeArgument(parser.Value(0));
}

static void SaveLetValue(orxParser& parser) {
    parser.CheckEnabled(parser.Value(-3).keywordId);
    SaveValue(parser);
}

static void Assign(orxParser& parser) {
    parser.assignments.CompileAssignment(parser.Value(1), Saved(parser, 4), List(parser, 5),
                                         orxAssignmentMode::Plain);
}

static void Let(orxParser& parser) {
    parser.assignments.CompileAssignment(parser.Value(2), Saved(parser, 5), List(parser, 6),
                                         orxAssignmentMode::Keyword);
}

static void Set(orxParser& parser) {
    parser.CheckEnabled(parser.Value(1).keywordId);
    orxOperand &target = parser.Value(2), &value = parser.Value(4);
    target.flags |= orxOperandObject;
    parser.operands.MaterializeOperand(value);
    parser.assignments.CompileAssignment(target, parser.operands.MakeArgument(value), nullptr,
                                         orxAssignmentMode::Keyword);
}

static void LSet(orxParser& parser) {
    parser.CheckEnabled(parser.Value(1).keywordId);
    orxOperand &target = parser.Value(2), &value = parser.Value(4);
    parser.operands.MaterializeOperand(value);
    if (value.type & ORX_DATATYPE_STRUCTURE)
        parser.assignments.CompileAssignment(target, parser.operands.MakeArgument(value), nullptr,
                                             orxAssignmentMode::RecordLSet);
    else
        parser.texts.CompileLSetRSet(true, target, value);
}

static void RSet(orxParser& parser) {
    parser.CheckEnabled(parser.Value(1).keywordId);
    parser.operands.MaterializeOperand(parser.Value(4));
    parser.texts.CompileLSetRSet(false, parser.Value(2), parser.Value(4));
}

static void MidAssignment(orxParser& parser) {
    parser.texts.CompileMidAssign(parser.Value(1).number != 0, parser.Value(3), Saved(parser, 5),
                                  Saved(parser, 6), parser.Value(9));
}

template <orxBuiltinId ofString, orxBuiltinId ofVariant>
static void SetClock(orxParser& parser) {
    parser.builtins.CallBuiltinById(parser.Value(1).dollarSuffix ? ofString : ofVariant, {Saved(parser, 3)});
}

static void Call(orxParser& parser) {
    if (parser.assignments.AttachParenthesisedArgument(parser.Value(1), List(parser, 2)))
        parser.assignments.CompileCallStatement(parser.Value(1));
}

// A line that has an error already says no more.
static void BadStatement(orxParser& parser) {
    if (parser.errors.lastErrorLine != parser.scanner.Line()) parser.errors.RaiseError(-2393);
}

static void SaveSecond(orxParser& parser) {
    parser.result.item = parser.operands.MakeArgument(parser.Value(2));
}

template <int16_t error>
static void Report(orxParser& parser) {
    parser.errors.RaiseError(error);
}

static const orxRuleActions actions{
    {20, SaveValue},
    {22, SaveLetValue},
    {23, MidAssignment},
    {504, SaveSecond},
    {505, [](orxParser& parser) { parser.result.item = parser.operands.MakeArgument(parser.Value(1)); }},
    {506, [](orxParser& parser) { parser.result.number = 1; }},
    {507, [](orxParser& parser) { parser.result.number = 0; }},
    {508, SetClock<orxBuiltinId::SetDate, orxBuiltinId::SetDateVariant>},
    {509, SetClock<orxBuiltinId::SetTime, orxBuiltinId::SetTimeVariant>},
    {510,
     [](orxParser& parser) { parser.builtins.CallBuiltinById(orxBuiltinId::SetErr, {Saved(parser, 3)}); }},
    {511, RSet},
    {512, LSet},
    {513, Set},
    {514, Report<-2299>},
    {517, Let},
    {518, Report<-2300>},
    {519, [](orxParser& parser) { parser.assignments.CompileCallStatement(parser.Value(2)); }},
    {520, [](orxParser& parser) { parser.result.item = List(parser, 2); }},
    {521, BadStatement},
    {522, Call},
    {523, Assign},
};
