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
    nextState = 0;
    lookahead = noToken;
    recovering = 0;
    Outcome outcome = Outcome::NextState;
    while (outcome == Outcome::NextState) outcome = Push() ? Advance() : Outcome::Abandoned;
    return outcome == Outcome::Accepted;
}

bool orxTableParser::Push() {
    if (top == maxDepth) {
        ParserError("Parser stack overflow");
        return false;
    }
    ++top;
    stateStack[top] = nextState;
    valueStack[top] = result;
    return true;
}

// Finds the next state, or how the parse ends.
orxTableParser::Outcome orxTableParser::Advance() {
    for (;;) {
        const int action = FindAction();
        if (action > 0) {
            nextState = static_cast<int16_t>(action);
            result = lookaheadValue;
            lookahead = noToken;
            recovering = std::max(recovering - 1, 0);
            return Outcome::NextState;
        }
        if (action == -acceptRule) return Outcome::Accepted;
        if (-action > lastRuleWithAction && rules[-action].length > 0) {
            Rename(rules[-action]);
            continue;
        }
        if (action != -syntaxErrorRule) return Reduce(-action);
        if (recovering < 3) {
            if (recovering == 0) ParserError("Syntax error");
            return Recover();
        }
        // Right after a recovery: drop tokens until one fits.
        if (lookahead == T_END_OF_INPUT) return Outcome::Abandoned;
        lookahead = noToken;
    }
}

int orxTableParser::FindAction() {
    const orxParserState& current = states[stateStack[top]];
    if (current.row < 0) return current.defaultAction;
    if (lookahead == noToken) lookahead = std::max(NextToken(), int{T_END_OF_INPUT});
    return FindEntry(actions, current.row, lookahead, current.defaultAction);
}

// Without an action the left side takes the place and the value of the rule's first symbol.
void orxTableParser::Rename(const orxGrammarRule& reduced) {
    top -= reduced.length - 1;
    stateStack[top] =
        static_cast<int16_t>(FindEntry(gotos, reduced.gotoRow, stateStack[top - 1], reduced.defaultGoto));
}

orxTableParser::Outcome orxTableParser::Reduce(int rule) {
    const orxGrammarRule& reduced = rules[rule];
    ruleTop = &valueStack[top];
    ruleLength = reduced.length;
    top -= ruleLength;
    result = ruleLength > 0 ? Value(1) : orxOperand{};
    if (rule <= lastRuleWithAction) {
        request = Outcome::NextState;
        RunAction(rule);
        if (request == Outcome::Recover) return Recover();
        if (request == Outcome::Abandoned) return request;
    }
    nextState = static_cast<int16_t>(FindEntry(gotos, reduced.gotoRow, stateStack[top], reduced.defaultGoto));
    return Outcome::NextState;
}

// Goes back to the nearest place where the grammar expects an error.
orxTableParser::Outcome orxTableParser::Recover() {
    recovering = 3;
    for (; top > 0; --top) {
        const int row = states[stateStack[top]].row;
        const int next = row < 0 ? 0 : FindEntry(actions, row, errorToken, 0);
        if (next > 0) {
            nextState = static_cast<int16_t>(next);
            return Outcome::NextState;
        }
    }
    return Outcome::Abandoned;
}
