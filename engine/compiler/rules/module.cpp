#include "compiler/rules/rule_actions.h"

// The frame of a module, the starts and ends of statements, and lines that no rule can take.

void BeginModule(orxParser& parser) {
    parser.state.loopExitLabel = 0;
}

void EndModule(orxParser& parser) {
    parser.procedures.EndModule();
    if (!parser.errors.count) parser.module.Write();
}

// The mark ends the last item and then the module.
void ReadEndAgain(orxParser& parser) {
    parser.source.PushBack(orxSourceReader::endOfFile);
}

void BeginStatement(orxParser& parser) {
    parser.state.statementOffset = parser.code.EmitStatement(parser.LineOffset());
    if (parser.lookahead != orxTableParser::noToken && parser.lookaheadValue.keywordId)
        parser.CheckEnabled(parser.lookaheadValue.keywordId);
}

void EndStatement(orxParser& parser) {
    parser.storage.EndStatementCount();
    parser.errors.ClearFailed();
}

void EndLine(orxParser& parser) {
    if (parser.state.singleLineDepth <= 0) return;
    parser.errors.RaiseError(Message::ErrorAt, "Single mode");
    parser.state.singleLineDepth--;
}

// A line that has an error already says no more.
void InvalidStatement(orxParser& parser) {
    if (parser.errors.lastErrorLine != parser.scanner.Line()) parser.errors.RaiseError(Message::SyntaxError);
}

void MisplacedStatement(orxParser& parser) {
    if (!parser.advice.IsKnownFault()) parser.errors.RaiseError(Message::IllegalStatement);
}

void MisplacedItem(orxParser& parser) {
    if (!parser.advice.IsInBadProcedure()) parser.errors.RaiseError(Message::IllegalStatement);
}

void UnexpectedEnd(orxParser& parser) {
    if (!parser.advice.IsReported(parser.advice.OpenBlock()))
        parser.errors.RaiseError(Message::UnexpectedEndOfFile);
    parser.Abandon();
}
