#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"
#include "core/codes/types.h"

// On Error, Resume, Error, Assert and Stop.

enum : uint16_t { noHandler = 0x7fff, resumeNext = 0x7ffe, failingStatement = 0xffff };

static void RefuseDollar(orxParser& parser, const orxOperand& keyword) {
    if (keyword.dollarSuffix) parser.errors.RaiseError(-2350, "Error$");
}

static bool IsZero(const orxOperand& number) {
    return number.constant.type == ORX_VT_INTEGER && number.constant.asInteger == 0;
}

static void RaiseStatement(orxParser& parser) {
    RefuseDollar(parser, parser.Value(1));
    parser.code.Emit(orxOpcode::ERROR);
}

static void Assert(orxParser& parser) {
    parser.operands.MaterializeOperand(parser.Value(2));
    parser.code.Emit(orxOpcode::ASSERT);
}

static void NoHandler(orxParser& parser) {
    if (IsZero(parser.Value(2)))
        parser.code.Emit(orxOpcode::ON_ERROR, noHandler);
    else
        parser.errors.RaiseError(-2100);
}

template <orxOpcode opcode>
static void ToLabel(orxParser& parser) {
    parser.jumps.JumpToLabel(parser.code.Emit(opcode, 0) + 2, parser.Value(2).name);
}

static void ResumeNumber(orxParser& parser) {
    if (!IsZero(parser.Value(1))) parser.errors.RaiseError(-2415);
}

template <int16_t error>
static void Report(orxParser& parser) {
    parser.errors.RaiseError(error);
}

static const orxRuleActions actions{
    {483, RaiseStatement},
    {503, Assert},
    {524, NoHandler},
    {525, ToLabel<orxOpcode::ON_ERROR>},
    {526, [](orxParser& parser) { parser.code.Emit(orxOpcode::ON_ERROR, resumeNext); }},
    {527, Report<-2285>},
    {528, [](orxParser& parser) { RefuseDollar(parser, parser.Value(0)); }},
    {529, ResumeNumber},
    {530, Report<-2284>},
    {531, [](orxParser& parser) { parser.code.Emit(orxOpcode::RESUME, failingStatement); }},
    {532, ToLabel<orxOpcode::RESUME>},
    {533, [](orxParser& parser) { parser.code.Emit(orxOpcode::RESUME_NEXT); }},
    {534, [](orxParser& parser) { parser.code.Emit(orxOpcode::STOP); }},
};
