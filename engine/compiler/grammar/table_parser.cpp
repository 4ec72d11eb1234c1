#include "compiler/grammar/table_parser.h"

#include <algorithm>

#include "compiler/grammar/statement_tables.h"
#include "compiler/grammar/tokens.h"

using namespace orxStatementTables;

static constexpr int errorToken = 256;  // stands in the grammar as "error"

static int FindEntry(const orxParserEntry* table, int row, int key, int otherwise) {
    const orxParserEntry& entry = table[row + key];
    return entry.key == key ? entry.value : otherwise;
}

orxTableParser::orxTableParser()
    : stateStack(std::make_unique<int16_t[]>(maxDepth + 1)),
      valueStack(std::make_unique<orxOperand[]>(maxDepth + 1)) {}

bool orxTableParser::Parse() {
    top = 0;
    lookahead = noToken;
    recovering = 0;
    Outcome outcome = Push(0, {});
    while (outcome == Outcome::Continues) {
        const int action = FindAction();
        if (action < -syntaxErrorRule)
            outcome = Reduce(-action);
        else if (action > 0)
            outcome = Shift(action);
        else
            outcome = action == -acceptRule ? Outcome::Accepted : HandleSyntaxError();
    }
    return outcome == Outcome::Accepted;
}

inline orxTableParser::Outcome orxTableParser::Push(int state, const orxOperand& value) {
    if (top == maxDepth) {
        ParserError("Parser stack overflow");
        return Outcome::Abandoned;
    }
    ++top;
    stateStack[top] = static_cast<int16_t>(state);
    valueStack[top] = value;
    return Outcome::Continues;
}

inline int orxTableParser::FindAction() {
    const orxParserState& current = states[stateStack[top]];
    if (current.row < 0) return current.defaultAction;
    if (lookahead == noToken) lookahead = std::max(NextToken(), int{T_END_OF_INPUT});
    return FindEntry(actions, current.row, lookahead, current.defaultAction);
}

inline orxTableParser::Outcome orxTableParser::Shift(int state) {
    lookahead = noToken;
    if (recovering > 0) recovering--;
    return Push(state, lookaheadValue);
}

inline orxTableParser::Outcome orxTableParser::Reduce(int rule) {
    const orxGrammarRule& reduced = rules[rule];
    const int length = reduced.length;
    if (rule <= lastRuleWithAction) {
        ruleTop = &valueStack[top];
        ruleLength = length;
        top -= length;
        result = length > 0 ? Value(1) : orxOperand{};
        request = Outcome::Continues;
        RunAction(rule);
        if (request == Outcome::Recover) return Recover();
        if (request == Outcome::Abandoned) return request;
        return Push(NextState(reduced), result);
    }
    top -= length;
    if (length == 0) return Push(NextState(reduced), {});
    // The left side has the value of the first symbol, which stays where it is.
    const int state = NextState(reduced);
    stateStack[++top] = static_cast<int16_t>(state);
    return Outcome::Continues;
}

inline int orxTableParser::NextState(const orxGrammarRule& reduced) const {
    return FindEntry(gotos, reduced.gotoRow, stateStack[top], reduced.defaultGoto);
}

orxTableParser::Outcome orxTableParser::HandleSyntaxError() {
    if (recovering < 3) {
        if (recovering == 0) ParserError("Syntax error");
        result = valueStack[top];
        return Recover();
    }
    // Right after a recovery: drop tokens until one fits.
    if (lookahead == T_END_OF_INPUT) return Outcome::Abandoned;
    lookahead = noToken;
    return Outcome::Continues;
}

// Goes back to the nearest place where the grammar expects an error.
orxTableParser::Outcome orxTableParser::Recover() {
    recovering = 3;
    for (; top > 0; --top) {
        const int row = states[stateStack[top]].row;
        const int next = row < 0 ? 0 : FindEntry(actions, row, errorToken, 0);
        if (next > 0) return Push(next, result);
    }
    return Outcome::Abandoned;
}
