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

// Statements that stand together outside of a procedure are one error.
void misplacedItem(Parser& parser) {
    if (!std::exchange(parser.state.isOutsideReported, true))
        parser.errors.RaiseError(Message::IllegalStatement);
}

void unexpectedEnd(Parser& parser) {
    parser.errors.RaiseError(Message::UnexpectedEndOfFile);
    parser.Abandon();
}
