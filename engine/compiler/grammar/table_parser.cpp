/*
 * Runs a table-driven shift-reduce parse: each turn of the loop looks up an action for the state
 * on top, then shifts the lookahead, reduces by a rule, accepts or handles an error. Three
 * parallel stacks share the index top and hold the state, value and first token of each symbol.
 * The lookahead stays in place across reductions, and the outcome of each step decides whether the
 * loop goes on.
 */
#include "compiler/grammar/table_parser.h"

#include <algorithm>

#include "compiler/grammar/statement_tables.h"
#include "compiler/grammar/tokens.h"

using namespace statementTables;

static constexpr int errorToken = 256;  // stands in the grammar as "error"

// With row 10 and key 5, slot 15 counts only if it bears key 5; otherwise another row owns it.
static int findEntry(const ParserEntry* table, int row, int key, int otherwise) {
    const ParserEntry& entry = table[row + key];
    return entry.key == key ? entry.value : otherwise;
}

// Push raises top before it writes, so slot 0 stays unused and top == 0 means empty.
TableParser::TableParser()
    : stateStack(std::make_unique<int16_t[]>(maxDepth + 1)),
      valueStack(std::make_unique<Operand[]>(maxDepth + 1)),
      tokenStack(std::make_unique<OpenToken[]>(maxDepth + 1)) {}

bool TableParser::Parse() {
    top = 0;
    lookahead = noToken;
    recovering = 0;
    Outcome outcome = Push(0, {});
    while (outcome == Outcome::Continues) {
        // syntaxError is negative too, so it must be tested before a negative action serves as a
        // rule number: -7 reduces by rule 7.
        const int action = FindAction();
        if (action > 0) {
            const OpenToken shifted{lookahead, lookaheadLine};
            lookahead = noToken;
            if (recovering > 0) recovering--;
            outcome = Push(action, lookaheadValue, shifted);
        } else if (action == accept) {
            outcome = Outcome::Accepted;
        } else if (action == syntaxError) {
            outcome = HandleSyntaxError();
        } else {
            outcome = Reduce(rules[-action], -action);
        }
    }
    return outcome == Outcome::Accepted;
}

inline TableParser::Outcome TableParser::Push(int state, const Operand& value, OpenToken first) {
    if (top == maxDepth) {
        ParserError("Parser stack overflow");
        return Outcome::Abandoned;
    }
    ++top;
    stateStack[top] = static_cast<int16_t>(state);
    valueStack[top] = value;
    tokenStack[top] = first;
    return Outcome::Continues;
}

inline int TableParser::FindAction() {
    const ParserState& current = states[stateStack[top]];
    if (current.row < 0) return current.defaultAction;
    if (lookahead == noToken) lookahead = std::max(NextToken(), int{T_END_OF_INPUT});
    return findEntry(actions, current.row, lookahead, current.defaultAction);
}

// Valid only once the rule's symbols are popped, as it reads the state they uncover.
inline int TableParser::NextState(const GrammarRule& rule) const {
    return findEntry(gotos, rule.gotoRow, stateStack[top], rule.defaultGoto);
}

inline TableParser::Outcome TableParser::Reduce(const GrammarRule& rule, int number) {
    const int length = rule.length;
    top -= length;
    if (!rule.hasAction && length > 0) {  // the left side takes over the value of the first symbol
        const int state = NextState(rule);
        stateStack[++top] = static_cast<int16_t>(state);
        return Outcome::Continues;
    }
    // Popping only lowered top, so the symbols' values still lie above it for the action until
    // Push overwrites the first.
    beforeRule = &valueStack[top];
    result = length > 0 ? Value(1) : Operand{};
    if (rule.hasAction) {
        request = Outcome::Continues;
        RunAction(number);
        if (request == Outcome::Recover) return Recover();
        if (request == Outcome::Abandoned) return request;
    }
    return Push(NextState(rule), result, length > 0 ? tokenStack[top + 1] : OpenToken{});
}

TableParser::Outcome TableParser::HandleSyntaxError() {
    // recovering is 3 until a token is shifted. At 1 or 2 a new error recovers again, but without
    // a message.
    if (recovering < 3) {
        if (Mend()) return Outcome::Continues;
        if (recovering == 0) ParserError("Syntax error");
        result = valueStack[top];
        return Recover();
    }
    // Right after a recovery: drop tokens until one fits.
    if (lookahead == T_END_OF_INPUT) return Outcome::Abandoned;
    lookahead = noToken;
    return Outcome::Continues;
}

// Searches from the outermost state for one that can shift first and then second. On success it
// cuts the stack there and returns the state after first, which the caller must push; on 0 the
// stack is unchanged.
int TableParser::LeaveInnerConstructs(int first, int second) {
    for (int place = 1; place <= top; ++place) {
        const ParserState& state = states[stateStack[place]];
        if (state.row < 0) continue;
        const int next = findEntry(actions, state.row, first, 0);
        if (next <= 0 || states[next].row < 0) continue;
        if (findEntry(actions, states[next].row, second, 0) <= 0) continue;
        top = place;
        return next;
    }
    return 0;
}

bool TableParser::LeaveInnerConstructs() {
    // Copied first, because the search may lower top.
    const OpenToken token = tokenStack[top];
    const Operand value = valueStack[top];
    const int next = LeaveInnerConstructs(token.token, lookahead);
    return next && Push(next, value, token) == Outcome::Continues;
}

// Goes back to the nearest place where the grammar expects an error.
TableParser::Outcome TableParser::Recover() {
    recovering = 3;
    for (; top > 0; --top) {
        const ParserState& state = states[stateStack[top]];
        if (state.row < 0) continue;
        const int next = findEntry(actions, state.row, errorToken, 0);
        if (next > 0 && !EndsWithLine(tokenStack[top])) return Push(next, result);
    }
    return Outcome::Abandoned;
}
