#pragma once

#include <cstdint>

class Parser;

// The automaton of statement.y. make_tables.py writes the tables when the engine is built.

// Rows of a table lie over each other: the entry at row + key belongs to the row when it bears the key.
struct ParserEntry {
    int16_t key;
    int16_t value;
};

// An action above 0 is the state that a shift leads to, one below 0 the negative of the rule to reduce.
struct ParserState {
    int16_t row;            // in actions, by token; below 0 the default is taken without reading a token
    int16_t defaultAction;  // for tokens without an entry
};

struct GrammarRule {
    int16_t length;
    int16_t gotoRow;  // in gotos, by the state in which the left side begins
    int16_t defaultGoto;
    bool hasAction;
};

using RuleAction = void (*)(Parser& parser);

namespace statementTables {
enum { accept = 0, syntaxError = -0x8000 };  // actions

extern const ParserState states[];  // the parse begins in the first
extern const ParserEntry actions[];
extern const ParserEntry gotos[];
extern const GrammarRule rules[];       // from 1
extern const RuleAction ruleActions[];  // by the same numbers; null for a rule without an action
}  // namespace statementTables
