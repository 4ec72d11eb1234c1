#include "compiler/parser.h"
#include "compiler/rules/rule_actions.h"

// The frame of a module, the start of every statement, and lines that no rule can take.

static void BeginModule(orxParser& parser) {
    parser.state.loopExitLabel = 0;
}

static void EndModule(orxParser& parser) {
    parser.procedures.EndModule();
    if (!parser.errors.count) parser.module.Write();
}

// The mark ends the last item and then the module.
static void ReadEndAgain(orxParser& parser) {
    parser.source.PushBack(orxSourceReader::endOfFile);
}

static void BeginStatement(orxParser& parser) {
    parser.state.statementOffset = parser.code.EmitStatement(parser.LineOffset());
    if (parser.lookahead != orxTableParser::noToken && parser.lookaheadValue.keywordId)
        parser.CheckEnabled(parser.lookaheadValue.keywordId);
}

static void UnexpectedEnd(orxParser& parser) {
    parser.errors.RaiseError(-2304);
    parser.Abandon();
}

template <int16_t error>
static void Report(orxParser& parser) {
    parser.errors.RaiseError(error);
}

static const orxRuleActions actions{
    {19, BeginStatement}, {555, UnexpectedEnd}, {556, Report<-2307>}, {557, Report<-2298>},
    {558, Report<-2297>}, {559, Report<-2294>}, {560, Report<-2107>}, {627, Report<-2107>},
    {631, ReadEndAgain},  {632, Report<-2100>}, {633, EndModule},     {634, BeginModule},
};
