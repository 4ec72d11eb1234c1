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
    while (outcome == Outcome::Continues) outcome = Advance();
    return outcome == Outcome::Accepted;
}

orxTableParser::Outcome orxTableParser::Push(int state, const orxOperand& value) {
    if (top == maxDepth) {
        ParserError("Parser stack overflow");
        return Outcome::Abandoned;
    }
    ++top;
    stateStack[top] = static_cast<int16_t>(state);
    valueStack[top] = value;
    return Outcome::Continues;
}

// Takes the next token or reduces a rule.
orxTableParser::Outcome orxTableParser::Advance() {
    const int action = FindAction();
    if (action < -syntaxErrorRule) return Reduce(-action);
    if (action == -syntaxErrorRule) return HandleSyntaxError();
    if (action == -acceptRule) return Outcome::Accepted;
    lookahead = noToken;
    if (recovering > 0) recovering--;
    return Push(action, lookaheadValue);
}

int orxTableParser::FindAction() {
    const orxParserState& current = states[stateStack[top]];
    if (current.row < 0) return current.defaultAction;
    if (lookahead == noToken) lookahead = std::max(NextToken(), int{T_END_OF_INPUT});
    return FindEntry(actions, current.row, lookahead, current.defaultAction);
}

// Without an action the left side takes the place and the value of the rule's first symbol.
orxTableParser::Outcome orxTableParser::Reduce(int rule) {
    const orxGrammarRule& reduced = rules[rule];
    ruleTop = &valueStack[top];
    ruleLength = reduced.length;
    top -= ruleLength;
    const bool keepsValue = rule > lastRuleWithAction && ruleLength > 0;
    if (!keepsValue) {
        if (ruleLength > 0)
            result = Value(1);
        else
            result = {};
    }
    if (rule <= lastRuleWithAction) {
        request = Outcome::Continues;
        RunAction(rule);
        if (request == Outcome::Recover) return Recover();
        if (request == Outcome::Abandoned) return request;
    }
    const int next = FindEntry(gotos, reduced.gotoRow, stateStack[top], reduced.defaultGoto);
    if (!keepsValue) return Push(next, result);
    stateStack[++top] = static_cast<int16_t>(next);
    return Outcome::Continues;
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
