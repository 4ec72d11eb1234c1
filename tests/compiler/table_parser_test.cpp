/*
 * Checks the table-driven parser by feeding it token lists and noting the grammar rules it
 * applies. The sources are written as words separated by spaces and turned into tokens without the
 * real scanner, and a test parser records each rule's text and error message instead of compiling.
 * The tests then ask which rules ran, in what order, and whether the parse was accepted. Others
 * probe the depth limit, the values seen by actions, and whether parsing ends on random input.
 */
#include "compiler/grammar/table_parser.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <random>
#include <sstream>
#include <string>
#include <string_view>
#include <vector>

#include "compiler/grammar/rule_texts.h"
#include "compiler/grammar/tokens.h"

namespace {

// The spelling must match exactly; a reserved word written otherwise would become an identifier.
// EndsOnAnySource also draws its tokens from here.
const std::map<std::string, int> words = {
    {"As", T_AS},       {"Base", T_BASE},       {"Begin", T_BEGIN},   {"Case", T_CASE},
    {"Close", T_CLOSE}, {"Declare", T_DECLARE}, {"Dialog", T_DIALOG}, {"Dim", T_DIM},
    {"Do", T_DO},       {"Else", T_ELSE},       {"ElseIf", T_ELSEIF}, {"End", T_END},
    {"Error", T_ERROR}, {"For", T_FOR},         {"GoTo", T_GOTO},     {"Get", T_GET},
    {"If", T_IF},       {"Input", T_INPUT},     {"InStr", T_INSTR},   {"Integer", T_INTEGER},
    {"Len", T_LEN},     {"Lock", T_LOCK},       {"Loop", T_LOOP},     {"Mid", T_MID},
    {"Next", T_NEXT},   {"On", T_ON},           {"Open", T_OPEN},     {"Option", T_OPTION},
    {"ReDim", T_REDIM}, {"Resume", T_RESUME},   {"Select", T_SELECT}, {"Sub", T_SUB},
    {"Text", T_TEXT},   {"Then", T_THEN},       {"To", T_TO},         {"Type", T_TYPE},
    {"Wend", T_WEND},   {"While", T_WHILE},     {"Width", T_WIDTH},   {"Mod", T_MOD},
    {"Not", T_NOT},     {"And", T_AND},         {"|", T_EOL},
};

// Tokens are written with spaces between them, line ends as "|".
std::vector<int> tokensOf(const std::string& source) {
    std::vector<int> tokens;
    std::istringstream text(source);
    // Words are split at spaces alone, and a sign gives the token of its first character. So "( 1
    // )" needs its spaces, or the 1 and the closing parenthesis would be lost.
    for (std::string word; text >> word;) {
        const auto reserved = words.find(word);
        if (reserved != words.end())
            tokens.push_back(reserved->second);
        else if (std::isdigit(static_cast<unsigned char>(word[0])))
            tokens.push_back(T_NUMBER);
        else if (std::isalpha(static_cast<unsigned char>(word[0])))
            tokens.push_back(T_IDENT);
        else
            tokens.push_back(word[0]);
    }
    tokens.push_back(T_EOF_MARK);
    return tokens;
}

std::string inSub(const std::string& statements) {
    return "Sub s | " + statements + " | End Sub |";
}

// A missing expression is accepted by a rule with an empty right side, such as "int_expr: %empty".
bool isMissingExpression(std::string_view rule) {
    return rule.ends_with("_expr: %empty") || rule == "condition: %empty";
}

bool reportsError(std::string_view rule) {
    // The space in " error" matters: it finds the error symbol on the right side of a rule, but
    // not names such as on_error_action.
    return isMissingExpression(rule) || rule.starts_with("misplaced_statement:") ||
           rule.ends_with("_error_mark: %empty") || rule.find(" error") != rule.npos;
}

// Notes the rules whose actions it is asked to run, and does what some of them do to the parser.
class TestParser : public TableParser {
public:
    explicit TestParser(std::vector<int> source) : tokens(std::move(source)) {}
    explicit TestParser(const std::string& source) : TestParser(tokensOf(source)) {}

    std::vector<std::string> ranRules;
    std::vector<std::string> ranBeforeNextToken;
    std::vector<std::string> messages;

    // The beginning is enough, so a test can ask for "line_if:" without spelling out the right
    // side.
    bool Ran(std::string_view beginOfRule) const {
        return std::ranges::any_of(ranRules, [&](auto& rule) { return rule.starts_with(beginOfRule); });
    }

protected:
    int NextToken() override {
        // A token's value is its position in the list, which lets a test check which symbol an
        // action sees. Past the end the parser gets -1 again and again.
        lookaheadValue.number = static_cast<int>(next);
        return next < tokens.size() ? tokens[next++] : -1;
    }
    void ParserError(const char* text) override { messages.emplace_back(text); }
    void RunAction(int number) override {
        const std::string rule = ruleTexts[number];
        ranRules.push_back(rule);
        // With no token read ahead, the rule ran on the strength of the tokens before it.
        // ranBeforeNextToken is thus a part of ranRules.
        if (lookahead == noToken) ranBeforeNextToken.push_back(rule);
        // The actions of the compiler steer the parser in these cases, so the rules that follow an
        // error come out as expected only if this is done here too.
        if (isMissingExpression(rule) || rule == "dialog_other_line: T_IDENT") StartRecovery();
        if (rule == "misplaced_statement: T_EOF_MARK") Abandon();
        if (rule == "module_item_end: T_EOF_MARK") --next;  // the end mark is read again
    }

private:
    std::vector<int> tokens;
    size_t next = 0;
};

TEST(TableParser, ReportsErrorsThroughTheNearestErrorRule) {
    struct {
        // The expected errors are rule texts in the order they ran. One mistake can lead to
        // several: in "While | x = 1 | Wend" the missing condition spoils the loop, so the next
        // statement falls to an error rule and Wend counts as misplaced.
        std::string source;
        std::vector<std::string> errors;
    } cases[] = {
        {"", {}},
        {"Option Base 1 | Dim a | " + inSub("a = 1"), {}},
        {"x = 1 |", {"module_items: error"}},
        {"Option 5 | Dim a |", {"option_clause: error"}},
        {"Declare 1 | Dim a |", {"declare_statement: T_DECLARE error"}},
        {inSub("Then"), {"misplaced_statement: error"}},
        {inSub("If = 1 Then | x = 1 | End If"), {"if_error_mark: %empty", "bad_if_end: T_END error"}},
        {inSub("Open , For Input As 1"), {"open_statement: T_OPEN error"}},
        {inSub("x = ) | x = )"), {"assign_or_call: error", "assign_or_call: error"}},
        {inSub("While | x = 1 | Wend"),
         {"condition: %empty", "assign_or_call: error", "misplaced_statement: misplaced_mark T_WEND"}},
        {inSub("ReDim x ( )"), {"int_expr: %empty", "redim_statement: redim_keyword error"}},
        {inSub("Mid ( s , ) = x"), {"int_expr: %empty", "assign_or_call: error"}},
        {inSub("Loop While c"),
         {"misplaced_statement: misplaced_mark T_LOOP", "end_of_statement: error T_EOL"}},
        {inSub("GoTo 5 6 7 8 | GoTo 5"), {"goto_statement: T_GOTO error", "goto_statement: T_GOTO error"}},
        {"Sub s | x = 1 |", {"misplaced_statement: T_EOF_MARK"}},
        {"Type 5 | a As Integer | End Type | Dim a |",
         {"type_error_mark: %empty", "type_definition: T_TYPE error eos type_error_mark error type_end"}},
    };
    for (const auto& [source, expected] : cases) {
        TestParser parser(source);
        // Whether the source was accepted doesn't matter here, as some of these texts can't be.
        parser.Parse();
        std::vector<std::string> errors;
        std::ranges::copy_if(parser.ranRules, std::back_inserter(errors), reportsError);
        EXPECT_EQ(errors, expected) << source;
    }
}

// Where the grammar allows two readings, the one that the language means.
TEST(TableParser, SettlesAmbiguousStatements) {
    struct {
        std::string statements;
        // Each case names a rule that must run and the rival that must not. A line end after Then
        // starts a block If, for instance, while a colon keeps the If on one line.
        std::string ran;  // beginnings of rules
        std::string notRan;
    } cases[] = {
        {"If a Then : b = 1", "line_if:", "block_if:"},
        {"If a Then | b = 1 | End If", "block_if:", "line_if:"},
        {"If a Then b = 1 : c = 1 Else d = 1", "line_if_else: T_ELSE", "line_if_else: %empty"},
        {"If a Then | b = 1 | Else | c = 1 | End If", "else_jump:", "misplaced_statement:"},
        {"If a Then | b = 1 | ElseIf c Then | End If", "elseif_parts:", "misplaced_statement:"},
        {"While a | Wend", "while_statement:", "misplaced_statement:"},
        {"Close", "close_statement: T_CLOSE", "int_expr: %empty"},
        {"Close 1", "close_list: file_number", "close_statement: T_CLOSE"},
        {"Get 1 , , a", "record_number: ',' ','", "long_expr: %empty"},
        {"Lock 1", "lock_range_start: opt_comma", "long_expr: %empty"},
        {"a = InStr ( b , c , d )", "opt_instr_arg: ','", "opt_instr_arg: %empty"},
        {"Open a For Input As 1 Len = 2", "opt_open_len: T_LEN", "opt_open_len: %empty"},
        {"Width # Len ( a ) , 1", "builtin_expr: T_LEN", "int_expr: %empty"},
        {"On Error Resume Next", "on_error_action:", "on_goto_statement:"},
        {"On a GoTo b , c", "on_goto_statement:", "on_error_action:"},
        {"a ( 1 ) = 2", "call_args:", "value_expr:"},
        {"a . b = 2", "arg: '.'", "with_member:"},
        {"Begin Dialog a 1 , 2 , . b | End Dialog", "opt_dialog_func: ','", "with_member:"},
        {"Begin Dialog a 1 , 2 | Text 1 , 2 , 3 , 4 , . b | End Dialog", "dialog_control:", "with_member:"},
    };
    for (const auto& [statements, ran, notRan] : cases) {
        TestParser parser(inSub(statements));
        EXPECT_TRUE(parser.Parse()) << statements;
        // A choice that went wrong could still be repaired by an error rule, so a message would
        // reveal it.
        EXPECT_EQ(parser.messages, std::vector<std::string>{}) << statements;
        EXPECT_TRUE(parser.Ran(ran)) << statements;
        EXPECT_FALSE(parser.Ran(notRan)) << statements;
    }
}

// These actions switch the scanner's mode or push a character back.
TEST(TableParser, RunsCertainRulesBeforeReadingOn) {
    // The source passes through an option, a type and the end of the text, and so reaches all the
    // rules listed below.
    TestParser parser("Option Base 1 | Type t | a As Integer | End Type | Dim a");
    EXPECT_TRUE(parser.Parse());
    for (std::string rule :
         {"option_mark: %empty", "type_member_mark: %empty", "type_members: %empty",
          "type_members: type_members type_member eos", "end_keyword: T_END", "module_item_end: T_EOF_MARK"})
        EXPECT_NE(std::ranges::find(parser.ranBeforeNextToken, rule), parser.ranBeforeNextToken.end())
            << rule;
}

TEST(TableParser, LimitsItsDepth) {
    const auto nested = [](int count, const std::string& open, const std::string& middle,
                           const std::string& close) {
        std::string text;
        // The spaces are needed because tokensOf splits words nowhere else.
        for (int i = 0; i < count; ++i) text += open + " ";
        text += middle;
        for (int i = 0; i < count; ++i) text += " " + close;
        return text;
    };
    const auto parse = [](const std::string& statements) {
        TestParser parser(inSub(statements));
        const bool accepted = parser.Parse();
        // A refusal must come with the overflow message and nothing else, so that a plain syntax
        // error can't pass for reaching the limit.
        EXPECT_EQ(parser.messages,
                  accepted ? std::vector<std::string>{} : std::vector<std::string>{"Parser stack overflow"});
        return accepted;
    };
    // The pairs mark the exact limit: 1482 parentheses fit and one more doesn't. A block If takes
    // about nine times as much room, hence 164. A grammar change that puts more symbols on the
    // stack can move these numbers.
    EXPECT_TRUE(parse("x = " + nested(1482, "(", "1", ")")));
    EXPECT_FALSE(parse("x = " + nested(1483, "(", "1", ")")));
    EXPECT_TRUE(parse(nested(164, "If a Then |", "b = 1", "| End If")));
    EXPECT_FALSE(parse(nested(165, "If a Then |", "b = 1", "| End If")));
}

TEST(TableParser, ReportsNoErrorTwice) {
    struct {
        std::string source;
        // This counts the messages, which are fewer than the error rules that run. Errors close
        // behind a reported one stay silent, so "x = ) ) ) 5 , ) ( a" gives one message; the
        // fourth source gives two, because enough tokens were used in between.
        size_t reported;
        bool accepted;
    } cases[] = {
        {inSub("x = )"), 1, true},
        {inSub("x = ) ) ) 5 , ) ( a"), 1, true},
        {inSub("x = ) | )"), 1, true},  // one token was used since the first error
        {inSub("x = ) | a b c )"), 2, true},
        {"Type t | a As Integer |", 1, false},  // nothing can follow the end of the text
        {"Type t", 1, false},
    };
    for (const auto& [source, reported, accepted] : cases) {
        TestParser parser(source);
        EXPECT_EQ(parser.Parse(), accepted) << source;
        // The vector holds the same message as many times as expected, so count and wording are
        // checked at once.
        EXPECT_EQ(parser.messages, std::vector<std::string>(reported, "Syntax error")) << source;
    }
}

TEST(TableParser, GivesActionsTheValuesOfTheirSymbols) {
    class ValueParser : public TestParser {
    public:
        using TestParser::TestParser;
        // Filled by two rules: the first one sets the list, the second adds to it, so their order
        // matters too.
        std::vector<int> values;

    protected:
        void RunAction(int number) override {
            const std::string rule = ruleTexts[number];
            // Each token's value is its place in the text.
            if (rule == "for_limit: T_TO scalar_expr")
                values = {Value(-1).number, Value(0).number, Value(1).number, Value(2).number, result.number};
            // An empty rule has no symbols of its own, so Value(0) is the last symbol before it
            // and Value(-1) the one before that.
            if (rule == "for_limit_value: %empty")
                values.insert(values.end(), {Value(-1).number, Value(0).number, result.number});
            // The values are read before this call, which may change the parser's state.
            TestParser::RunAction(number);
        }
    };
    ValueParser parser(inSub("For a = 5 To 6"));
    EXPECT_TRUE(parser.Parse());
    // In the text "Sub s | For a = 5 To 6" the a is token 4, To is 7 and the 6 is 8. The first
    // rule sees To and the 6 as Value(1) and Value(2), and its result starts as that of its first
    // symbol, 7. The empty rule then finds that 7 as Value(0), the 4 before it, and a result of 0.
    EXPECT_EQ(parser.values, (std::vector<int>{0, 4, 7, 8, 7, 4, 7, 0}));
}

TEST(TableParser, EndsOnAnySource) {
    // The seed is fixed, so a failing run can be repeated with the same tokens.
    std::mt19937 random(1);
    // Entries that stand here more than once are drawn more often. Frequent line ends give the
    // parser many chances to recover and start a new statement.
    std::vector<int> choices = {T_EOL, T_EOL, T_EOL, '(',          ')',      ',',     '.',
                                '=',   '#',   ':',   T_MEMBER_DOT, T_NUMBER, T_IDENT, T_IDENT};
    for (const auto& word : words) choices.push_back(word.second);
    for (int run = 0; run < 20000; ++run) {
        std::vector<int> tokens = tokensOf("Sub s |");
        // The end mark added by tokensOf has to go, or the random tokens would stand behind the
        // end of the text.
        tokens.pop_back();
        for (int i = 0; i < 60; ++i) tokens.push_back(choices[random() % choices.size()]);
        // Odd runs end properly; even ones run out of tokens, and the parser must then cope with
        // -1.
        if (run % 2) tokens.push_back(T_EOF_MARK);
        // The outcome is ignored: the test is that Parse returns at all, neither looping nor
        // crashing.
        TestParser(tokens).Parse();
    }
}

}  // namespace
