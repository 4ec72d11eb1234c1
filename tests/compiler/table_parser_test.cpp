#include "compiler/grammar/table_parser.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <random>
#include <sstream>
#include <string>
#include <vector>

#include "compiler/grammar/tokens.h"

namespace {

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
std::vector<int> Tokens(const std::string& source) {
    std::vector<int> tokens;
    std::istringstream text(source);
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

std::string InSub(const std::string& statements) {
    return "Sub s | " + statements + " | End Sub |";
}

// Notes the actions that it is asked to run, and does what some of them do to the parser.
class TestParser : public orxTableParser {
public:
    explicit TestParser(std::vector<int> source) : tokens(std::move(source)) {}
    explicit TestParser(const std::string& source) : TestParser(Tokens(source)) {}

    std::vector<int> ranActions;
    std::vector<int> ranBeforeNextToken;
    std::vector<std::string> messages;

    bool Ran(int rule) const { return std::ranges::find(ranActions, rule) != ranActions.end(); }

protected:
    int NextToken() override {
        lookaheadValue.number = static_cast<int>(next);
        return next < tokens.size() ? tokens[next++] : -1;
    }
    void ParserError(const char* text) override { messages.emplace_back(text); }
    void RunAction(int rule) override {
        ranActions.push_back(rule);
        if (lookahead == noToken) ranBeforeNextToken.push_back(rule);
        switch (rule) {
            case 138:  // missing expressions
            case 139:
            case 140:
            case 141:
            case 273: StartRecovery(); break;  // an unknown dialog control
            case 555: Abandon(); break;
            case 631: --next; break;  // the end mark is read again
        }
    }

private:
    std::vector<int> tokens;
    size_t next = 0;
};

TEST(TableParser, ReportsErrorsThroughTheNearestErrorRule) {
    const std::vector<int> errorRules = {138, 139, 140, 141, 157, 348, 410, 422, 426, 431, 440, 484, 485, 487,
                                         521, 527, 555, 556, 557, 558, 559, 560, 591, 623, 624, 627, 632};
    struct {
        std::string source;
        std::vector<int> errors;
    } cases[] = {
        {"", {}},
        {"Option Base 1 | Dim a | " + InSub("a = 1"), {}},
        {"x = 1 |", {632}},
        {"Option 5 | Dim a |", {426}},
        {"Declare 1 | Dim a |", {591}},
        {InSub("Then"), {560}},
        {InSub("If = 1 Then | x = 1 | End If"), {487, 485}},
        {InSub("Open , For Input As 1"), {410}},
        {InSub("x = ) | x = )"), {521, 521}},
        {InSub("While | x = 1 | Wend"), {141, 521, 559}},
        {InSub("ReDim x ( )"), {138, 422}},
        {InSub("Mid ( s , ) = x"), {138, 521}},
        {InSub("Loop While c"), {556, 157}},
        {InSub("GoTo 5 6 7 8 | GoTo 5"), {348, 348}},
        {"Sub s | x = 1 |", {555}},
        {"Type 5 | a As Integer | End Type | Dim a |", {624, 623}},
    };
    for (const auto& [source, expected] : cases) {
        TestParser parser(source);
        parser.Parse();
        std::vector<int> errors;
        std::ranges::copy_if(parser.ranActions, std::back_inserter(errors), [&](int rule) {
            return std::ranges::find(errorRules, rule) != errorRules.end();
        });
        EXPECT_EQ(errors, expected) << source;
    }
}

// Where the grammar allows two readings, the one that the language means.
TEST(TableParser, SettlesAmbiguousStatements) {
    struct {
        std::string statements;
        int ran;
        int notRan;
    } cases[] = {
        {"If a Then : b = 1", 501, 495},
        {"If a Then | b = 1 | End If", 495, 501},
        {"If a Then b = 1 : c = 1 Else d = 1", 27, 28},
        {"If a Then | b = 1 | Else | c = 1 | End If", 489, 558},
        {"If a Then | b = 1 | ElseIf c Then | End If", 30, 557},
        {"While a | Wend", 479, 559},
        {"Close", 54, 138},
        {"Close 1", 392, 54},
        {"Get 1 , , a", 394, 139},
        {"Lock 1", 385, 139},
        {"a = InStr ( b , c , d )", 195, 122},
        {"Open a For Input As 1 Len = 2", 396, 52},
        {"Width # Len ( a ) , 1", 231, 138},
        {"On Error Resume Next", 526, 63},
        {"On a GoTo b , c", 63, 526},
        {"a ( 1 ) = 2", 173, 251},
        {"a . b = 2", 162, 184},
        {"Begin Dialog a 1 , 2 , . b | End Dialog", 287, 184},
        {"Begin Dialog a 1 , 2 | Text 1 , 2 , 3 , 4 , . b | End Dialog", 277, 184},
    };
    for (const auto& [statements, ran, notRan] : cases) {
        TestParser parser(InSub(statements));
        EXPECT_TRUE(parser.Parse()) << statements;
        EXPECT_EQ(parser.messages, std::vector<std::string>{}) << statements;
        EXPECT_TRUE(parser.Ran(ran)) << statements;
        EXPECT_FALSE(parser.Ran(notRan)) << statements;
    }
}

// These actions switch the scanner's mode or push a character back.
TEST(TableParser, RunsCertainRulesBeforeReadingOn) {
    TestParser parser("Option Base 1 | Type t | a As Integer | End Type | Dim a");
    EXPECT_TRUE(parser.Parse());
    for (int rule : {434, 616, 620, 621, 593, 631})
        EXPECT_NE(std::ranges::find(parser.ranBeforeNextToken, rule), parser.ranBeforeNextToken.end())
            << rule;
}

TEST(TableParser, LimitsItsDepth) {
    const auto nested = [](int count, const std::string& open, const std::string& middle,
                           const std::string& close) {
        std::string text;
        for (int i = 0; i < count; ++i) text += open + " ";
        text += middle;
        for (int i = 0; i < count; ++i) text += " " + close;
        return text;
    };
    const auto parse = [](const std::string& statements) {
        TestParser parser(InSub(statements));
        const bool accepted = parser.Parse();
        EXPECT_EQ(parser.messages,
                  accepted ? std::vector<std::string>{} : std::vector<std::string>{"Parser stack overflow"});
        return accepted;
    };
    EXPECT_TRUE(parse("x = " + nested(1482, "(", "1", ")")));
    EXPECT_FALSE(parse("x = " + nested(1483, "(", "1", ")")));
    EXPECT_TRUE(parse(nested(164, "If a Then |", "b = 1", "| End If")));
    EXPECT_FALSE(parse(nested(165, "If a Then |", "b = 1", "| End If")));
}

TEST(TableParser, ReportsNoErrorTwice) {
    struct {
        std::string source;
        size_t reported;
        bool accepted;
    } cases[] = {
        {InSub("x = )"), 1, true},
        {InSub("x = ) ) ) 5 , ) ( a"), 1, true},
        {InSub("x = ) | )"), 1, true},  // one token was used since the first error
        {InSub("x = ) | a b c )"), 2, true},
        {"Type t | a As Integer |", 1, false},  // nothing can follow the end of the text
        {"Type t", 1, false},
    };
    for (const auto& [source, reported, accepted] : cases) {
        TestParser parser(source);
        EXPECT_EQ(parser.Parse(), accepted) << source;
        EXPECT_EQ(parser.messages, std::vector<std::string>(reported, "Syntax error")) << source;
    }
}

TEST(TableParser, GivesActionsTheValuesOfTheirSymbols) {
    class ValueParser : public TestParser {
    public:
        using TestParser::TestParser;
        std::vector<int> values;

    protected:
        void RunAction(int rule) override {
            // Each token's value is its place in the text.
            if (rule == 437)
                values = {Value(-1).number, Value(0).number, Value(1).number, Value(2).number, result.number};
            if (rule == 442) values.insert(values.end(), {Value(-1).number, Value(0).number, result.number});
            TestParser::RunAction(rule);
        }
    };
    ValueParser parser(InSub("For a = 5 To 6"));
    EXPECT_TRUE(parser.Parse());
    EXPECT_EQ(parser.values, (std::vector<int>{0, 4, 7, 8, 7, 4, 7, 0}));
}

TEST(TableParser, EndsOnAnySource) {
    std::mt19937 random(1);
    std::vector<int> choices = {T_EOL, T_EOL, T_EOL, '(',          ')',      ',',     '.',
                                '=',   '#',   ':',   T_MEMBER_DOT, T_NUMBER, T_IDENT, T_IDENT};
    for (const auto& word : words) choices.push_back(word.second);
    for (int run = 0; run < 20000; ++run) {
        std::vector<int> tokens = Tokens("Sub s |");
        tokens.pop_back();
        for (int i = 0; i < 60; ++i) tokens.push_back(choices[random() % choices.size()]);
        if (run % 2) tokens.push_back(T_EOF_MARK);
        TestParser(tokens).Parse();
    }
}

}  // namespace
