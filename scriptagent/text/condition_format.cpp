/*
 * Translates between the text of a logical expression and a tree of conditions. For reading,
 * Parser cleans the text, then NextToken cuts it into tokens while ParseOr, ParseAnd and
 * ParseFactor call one another to build the tree, always looking at one token ahead. An error at
 * any depth is thrown as SyntaxError and caught in parseConditionFormat, so callers get a message
 * instead of an exception. For writing, textOf walks the tree and puts parentheses around each
 * group.
 */
#include "scriptagent/text/condition_format.h"

#include <cstdint>
#include <utility>
#include <vector>

using reporting::ConditionNode;
using Kind = reporting::ConditionNode::Kind;

namespace {

struct SyntaxError {
    std::string text;
};

[[noreturn]] void fail(const std::string& text) {
    throw SyntaxError{"Format string syntax error - " + text};
}

class Parser {
public:
    Parser(std::string_view format, std::size_t conditionCount) : count(conditionCount) {
        for (char character : format) {
            // Blanks are dropped and letters made capital, so the tokens need no separators: "#1
            // and #2" becomes "#1AND#2".
            if (character == ' ' || character == '\t') continue;
            text += character >= 'a' && character <= 'z' ? char(character - 32) : character;
        }
    }

    // Text after a complete expression is ignored.
    ConditionNode Parse() {
        // Loads the first token, which the parsing methods expect to find. They also read one
        // token past the expression, and that one must be valid: "#1)" gives #1, but "#1 X" fails.
        NextToken();
        return ParseOr();
    }

private:
    enum class Token { condition, both, either, open, close, end };

    void NextToken() {
        if (at == text.size()) return Take(Token::end, 0);
        switch (text[at]) {
            case '#': return TakeCondition();
            case '(': return Take(Token::open, 1);
            case ')': return Take(Token::close, 1);
            case 'A': return TakeWord(Token::both, "AND");
            case 'O': return TakeWord(Token::either, "OR");
            default: fail("Unknown token : ");
        }
    }

    void Take(Token kind, std::size_t length) {
        // The token's own text stays in word for error messages and for the number in
        // ParseCondition. At the end of the text it is empty.
        token = kind;
        word = text.substr(at, length);
        at += length;
    }

    void TakeCondition() {
        // In "#12OR#3" the digits stop at place 3, so the token is "#12". With digits up to the
        // end, the search finds nothing and the size is used.
        std::size_t end = text.find_first_not_of("0123456789", at + 1);
        Take(Token::condition, std::min(end, text.size()) - at);
    }

    void TakeWord(Token kind, std::string_view expected) {
        // Comparing ever longer beginnings makes the message stop at the first wrong letter: "AXD"
        // is reported as "AX".
        for (std::size_t length = 1; length <= expected.size(); length++) {
            if (text.substr(at, length) != expected.substr(0, length))
                fail("Bad token : " + text.substr(at, length));
        }
        Take(kind, expected.size());
    }

    bool StartsOperand() const { return token == Token::condition || token == Token::open; }

    ConditionNode ParseOr() {
        ConditionNode left = ParseAnd();
        while (token == Token::either) {
            NextToken();
            if (!StartsOperand())
                fail("You must have and id or a left parenthesis after an OR and not " + word);
            // Groups from the left: #1 OR #2 OR #3 becomes (#1 OR #2) OR #3. As each operand comes
            // from ParseAnd, AND binds more tightly than OR.
            left = {Kind::any, 0, {std::move(left), ParseAnd()}};
        }
        return left;
    }

    ConditionNode ParseAnd() {
        Deeper deeper(*this);
        ConditionNode left = ParseFactor();
        if (token != Token::both) return left;
        NextToken();
        if (!StartsOperand()) fail("You must have and id or a left parenthesis after an AND and not " + word);
        // Groups from the right, by recursion: #1 AND #2 AND #3 becomes #1 AND (#2 AND #3). The
        // Deeper of each call is still alive, so a long chain of ANDs counts towards the limit as
        // well.
        return {Kind::all, 0, {std::move(left), ParseAnd()}};
    }

    ConditionNode ParseFactor() {
        if (token == Token::condition) return ParseCondition();
        if (token != Token::open) fail("Bad factor syntax " + word);
        NextToken();
        if (!StartsOperand())
            fail("After a left parenthesis, you must have a left parenthesis or an id. Not a " + word);
        ConditionNode inner = ParseOr();
        if (token != Token::close) fail("You should have a right parenthesis");
        NextToken();
        if (token == Token::open) fail("You cannot have a left parenthesis after a right parenthesis");
        if (token == Token::condition) fail("You cannot have an id after a right parenthesis");
        return inner;
    }

    ConditionNode ParseCondition() {
        // A copy, because NextToken replaces word.
        std::string reference = word;
        std::size_t number = 0;
        for (char digit : reference.substr(1)) {
            // Adding digits stops once the number is above count, so a long one can't overflow and
            // wrap round to a valid condition. With 3 conditions, "#999" stops at 9 and is refused
            // below.
            if (number <= count) number = number * 10 + std::size_t(digit - '0');
        }
        NextToken();
        if (token == Token::condition) fail("You cannot have two consecutive id");
        if (number == 0 || number > count) fail("No such condition : " + reference);
        // Texts count conditions from 1, the tree from 0.
        return {Kind::condition, number - 1, {}};
    }

    // Limits the recursion for nested parentheses.
    struct Deeper {
        explicit Deeper(Parser& owner) : parser(owner) {
            constexpr int mostLevels = 1000;
            // If this throws, the destructor doesn't run and level stays one too high, which
            // doesn't matter as the whole parse ends.
            if (++parser.level > mostLevels) fail("Too many levels");
        }
        ~Deeper() { parser.level--; }
        Deeper(const Deeper&) = delete;
        Deeper& operator=(const Deeper&) = delete;
        Parser& parser;
    };

    std::string text;
    std::size_t count;
    std::size_t at = 0;
    Token token = Token::end;
    std::string word;
    int level = 0;
};

std::string textOf(const ConditionNode& node) {
    if (node.kind == Kind::condition) return '#' + std::to_string(node.condition + 1);
    std::string text;
    for (const ConditionNode& child : node.children) {
        if (!text.empty()) text += node.kind == Kind::all ? " AND " : " OR ";
        text += textOf(child);
    }
    // The extra blanks do no harm, since Parser drops them when the text is read again.
    return " (" + text + ") ";
}

}  // namespace

ConditionFormat parseConditionFormat(std::string_view text, std::size_t conditionCount) {
    try {
        return {Parser(text, conditionCount).Parse(), ""};
    } catch (const SyntaxError& error) {
        return {std::nullopt, error.text};
    }
}

std::string conditionFormatOf(const reporting::QueryConditions& conditions) {
    return conditions.Count() == 0 ? "" : textOf(conditions.Root());
}
