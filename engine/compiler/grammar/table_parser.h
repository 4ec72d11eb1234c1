#pragma once

#include <cstdint>
#include <memory>

#include "compiler/emit/operand.h"

struct GrammarRule;

// Parses by the tables of the statement grammar. The compiler derives from it and supplies the tokens and the
// actions of the rules.
class TableParser {
public:
    static constexpr int maxDepth = 1500;  // symbols that wait for the end of their rule
    static constexpr int noToken = -1;

    TableParser();
    virtual ~TableParser() = default;
    TableParser(const TableParser&) = delete;
    TableParser& operator=(const TableParser&) = delete;

    // False when parsing was abandoned. That can happen without any error having been reported.
    bool Parse();

    // For the action of a rule: the value of the rule's k-th symbol, from 1. Value(0), Value(-1) and so on
    // belong to the symbols before the rule.
    Operand& Value(int k) { return beforeRule[k]; }

    // The value of the rule's left side. It begins as a copy of Value(1), or as zeros in an empty rule.
    Operand result{};

    // Called by an action, these take effect when it returns.
    void StartRecovery() { request = Outcome::Recover; }  // as after a syntax error, without reporting one
    void Abandon() { request = Outcome::Abandoned; }

    int lookahead = noToken;     // the token that was read and is not used yet
    Operand lookaheadValue{};    // filled by NextToken
    uint32_t lookaheadLine = 0;  // likewise

    // The first token of a symbol that waits for the end of its rule.
    struct OpenToken {
        int token;  // 0: the symbol began with nothing
        uint32_t line;
    };
    // From the last one back; place 0 is the token before the lookahead.
    int OpenCount() const { return top; }
    const OpenToken& OpenAt(int place) const { return tokenStack[top - place]; }

protected:
    virtual int NextToken() = 0;  // 0 or less at the end of the input
    virtual void ParserError(const char* text) = 0;
    virtual void RunAction(int rule) = 0;
    // The lookahead fits nowhere. True when the parser can go on, and nothing is wrong any more.
    virtual bool Mend() { return false; }
    // The construct that began with the token, and has an error, ends on its line: its error rule doesn't
    // fit.
    virtual bool EndsWithLine(const OpenToken&) { return false; }

    // Gives up the constructs within the outermost one that can go on with the last token and the lookahead.
    bool LeaveInnerConstructs();
    // The same with the lookahead and the token that will follow it.
    bool LeaveInnerConstructsBefore(int following) { return LeaveInnerConstructs(lookahead, following); }

private:
    enum class Outcome { Continues, Recover, Accepted, Abandoned };

    Outcome Push(int state, const Operand& value, OpenToken first = {});
    int LeaveInnerConstructs(int first, int second);  // the state behind the first token; 0: none goes on
    int FindAction();
    int NextState(const GrammarRule& rule) const;
    Outcome Reduce(const GrammarRule& rule, int number);
    Outcome HandleSyntaxError();
    Outcome Recover();

    // Entry 0 is never used.
    std::unique_ptr<int16_t[]> stateStack;
    std::unique_ptr<Operand[]> valueStack;
    std::unique_ptr<OpenToken[]> tokenStack;
    int top = 0;

    int recovering = 0;  // 3 after a recovery, one less for each token shifted since
    Outcome request = Outcome::Continues;
    Operand* beforeRule = nullptr;  // the value below the rule's first
};
