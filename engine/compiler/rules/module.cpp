#include "compiler/rules/rule_actions.h"

// The frame of a module, the starts and ends of statements, and lines that no rule can take.

void beginModule(Parser& parser) {
    parser.state.loopExitLabel = 0;
}

void endModule(Parser& parser) {
    parser.procedures.EndModule();
    if (!parser.errors.count) parser.module.Write();
}

// The mark ends the last item and then the module.
void readEndAgain(Parser& parser) {
    parser.source.PushBack(SourceReader::endOfFile);
}

void beginStatement(Parser& parser) {
    parser.state.statementOffset = parser.code.EmitStatement();
    if (parser.lookahead != TableParser::noToken && parser.lookaheadValue.keywordId)
        parser.CheckEnabled(parser.lookaheadValue.keywordId);
}

void endStatement(Parser& parser) {
    parser.storage.EndStatementCount();
    parser.errors.ClearFailed();
}

void endLine(Parser& parser) {
    if (parser.state.singleLineDepth <= 0) return;
    parser.errors.RaiseError(Message::ErrorAt, "Single mode");
    parser.state.singleLineDepth--;
}

void misplacedStatement(Parser& parser) {
    if (!parser.advice.IsKnownFault()) parser.errors.RaiseError(Message::IllegalStatement);
}

void misplacedItem(Parser& parser) {
    if (!parser.advice.IsInBadProcedure()) parser.errors.RaiseError(Message::IllegalStatement);
}

void unexpectedEnd(Parser& parser) {
    if (!parser.advice.IsReported(parser.advice.OpenBlock()))
        parser.errors.RaiseError(Message::UnexpectedEndOfFile);
    parser.Abandon();
}
