/*
 * Checks how source text is split into tokens. The fixture serves the text from memory, reads
 * tokens until the end mark and writes each one in a short notation, with errors from the callback
 * in between at the point where they arise. Each test then compares a table of sources with the
 * expected lines, so the tables show the rules for names, numbers, strings, comments and
 * metacommands side by side.
 */
#include "compiler/source/scanner.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <string>
#include <vector>

#include "compiler/grammar/tokens.h"
#include "compiler/parser.h"
#include "memory_files.h"

namespace {

// The sign behind the number shows the type the scanner chose. 9 and 17 digits are enough to tell
// apart any two singles or doubles.
std::string number(const ORX_VARIANT& value) {
    char text[40];
    switch (value.type) {
        case ORX_VT_INTEGER: std::snprintf(text, sizeof(text), "%d%%", value.asInteger); break;
        case ORX_VT_LONG: std::snprintf(text, sizeof(text), "%d&", value.asLong); break;
        case ORX_VT_SINGLE:
            std::snprintf(text, sizeof(text), "%.9g!", static_cast<double>(value.asSingle));
            break;
        case ORX_VT_DOUBLE: std::snprintf(text, sizeof(text), "%.17g#", value.asDouble); break;
        case ORX_VT_CURRENCY:
            // Currency is shown as the stored integer, which counts ten-thousandths: 1.5@ appears
            // as 15000@.
            std::snprintf(text, sizeof(text), "%lld@", static_cast<long long>(value.asCurrency));
            break;
        case ORX_VT_DATE: std::snprintf(text, sizeof(text), "#%.17g#", value.asDate); break;
        default: return "?";
    }
    return text;
}

std::string suffix(ORX_DATATYPE type) {
    switch (type) {
        case ORX_DATATYPE_STRING: return "$";
        case ORX_DATATYPE_INTEGER: return "%";
        case ORX_DATATYPE_LONG: return "&";
        case ORX_DATATYPE_SINGLE: return "!";
        case ORX_DATATYPE_DOUBLE: return "#";
        case ORX_DATATYPE_CURRENCY: return "@";
        default: return "";
    }
}

class ScannerTest : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_EQ(OrxInitiate(&instance, 0), 0);
        MemoryFiles::Serve(instance);
    }
    void TearDown() override {
        // Whatever the scanner opened must be closed again, also after errors.
        EXPECT_EQ(MemoryFiles::openCount, 0);
        EXPECT_EQ(OrxTerminate(instance), 0);
    }

    // Reserved words stand in angle brackets, labels before their colon in braces, a line end is "|" and the
    // dot of a member "~". Errors follow where they are found, with the line when it isn't the first.
    std::string Tokens(const std::string& source) {
        MemoryFiles::files["main"] = source;
        Parser parser(*instance);
        // Tokens and errors go into the same text, so it is emptied before the callback is set and
        // the source opened.
        found.clear();
        parser.callbacks.error.Set(NoteError);
        parser.source.OpenMainSource("main");
        Operand value;
        for (int token; (token = parser.scanner.NextToken(value)) != T_EOF_MARK;)
            Note(Text(parser, token, value));
        // The end mark comes once; reading on gives the end of input.
        EXPECT_EQ(parser.scanner.NextToken(value), T_END_OF_INPUT);
        lastLine = parser.scanner.Line();
        return found;
    }

    static void Note(const std::string& text) { found += (found.empty() ? "" : " ") + text; }

    static ORX_ERROR NoteError(int16_t, ORX_ERROR code, int32_t line, const char* file, const char*) {
        std::string place = std::string(file) == "main" ? "" : std::string(file) + ":";
        Note("E" + std::to_string(code) +
             (line == 1 && place.empty() ? "" : "(" + place + std::to_string(line) + ")"));
        return 0;
    }

    static std::string Text(Parser& parser, int token, const Operand& value) {
        switch (token) {
            case T_EOL: return "|";
            case T_MEMBER_DOT: return "~";
            case T_IDENT: return value.name + suffix(value.type);
            case T_LABEL: return "{" + std::string(value.name) + "}";
            case T_NUMBER: return number(value.constant);
            case T_STRING_LITERAL:
                // The length comes from value.number, as a literal need not end where a zero byte
                // would.
                return "\"" + std::string(value.name, static_cast<std::size_t>(value.number)) + "\"";
            default: break;
        }
        // Tokens below 256 are characters themselves. The others, handled last, show their source
        // text, so that Print and PRINT stay distinct.
        if (token < 256) return std::string(1, static_cast<char>(token));
        return "<" + std::string(parser.scanner.TokenText()) + ">";
    }

    static inline std::string found;
    orxInstance* instance = nullptr;
    uint32_t lastLine = 0;
};

struct Case {
    std::string source, tokens;
};

}  // namespace

TEST_F(ScannerTest, words) {
    // A word is a label when it begins in the first column of a line and a colon follows, so "
    // Foo:" isn't one. Behind a member dot Print, Next and Date are ordinary names, but End stays
    // reserved. Brackets make any word a name. A "!" before another name is a sign and not a type
    // suffix. Names are cut at 140 characters. Literals are split after \xfc because "be" would
    // count as more hexadecimal digits.
    const Case cases[] = {
        {"PRINT print Remark Rem it is", "<PRINT> <print> Remark <Rem it is>"},
        {"a$ b% c& d! e# f@ g", "a$ b% c& d! e# f@ g"},
        {"Mid$ Print@ Caption Text Base", "<Mid$> Print@ Caption Text Base"},
        {"Print$ x", "E-2350 <Print$> x"},
        {"GoSub Return", "E-2350 <GoSub> E-2350 <Return>"},
        {"a.b.c", "a ~ b ~ c"},
        {"a!b .5 a!.Name", "a ! b 0.5# a! . Name"},
        {".Print.x x.Next% x.End", ". Print ~ x x ~ Next% x ~ <End>"},
        {"f(1).Date ].Type", "f ( 1% ) ~ Date ] ~ Type"},
        {"[my var].x [] [a", "my var ~ x E-2091 ] a"},
        {"[End] [a%]", "End a%"},
        {"Foo: Beep: x", "{Foo} : Beep : x"},
        {" Foo: x", "Foo : x"},
        {"Print: Beep: x", "<Print> : Beep : x"},
        {"a\n1\nb:", "a | 1% | {b} :"},
        {"f _\na:=1", "f a <:=> 1%"},
        {"\xfc"
         "ber x.\xe9t\xe9 \xd7",
         "\xfc"
         "ber x ~ \xe9t\xe9 E-2091 \xd7"},
        {std::string(141, 'n'), "E-2200 " + std::string(140, 'n')},
    };
    for (const auto& [source, tokens] : cases) EXPECT_EQ(Tokens(source), tokens) << source;
}

TEST_F(ScannerTest, Numbers) {
    // Without a suffix the number gets the smallest type that holds it, except that many digits
    // also widen it: 000001 and &H0000A are Long. Hexadecimal and octal numbers fill the bits of
    // their type, so &HFFFF is -1. Too large a value gives an error and 0, too small a one becomes
    // 0 silently. Dates are read month first: 33971 is 2 January 1993. A # that closes no valid
    // date is a sign.
    const Case cases[] = {
        {"32767 32768 000001 2147483647 2147483648", "32767% 32768& 1& 2147483647& 2147483648#"},
        {"7% 7& 7! 7# 7@ 1.5@", "7% 7& 7! 7# 70000@ 15000@"},
        {"32768% 2147483648& 1.23456789E30@", "E-2000 0% E-2000 0& E-2000 0@"},
        {"1. .5 1.5E3 1d-2 1E+ 1.x", "1# 0.5# 1500# 0.01# 1% E + 1# x"},
        {"1E400 1E-400 4E38! 1E39! 1E-50!", "E6 0# 0# E6 0! E6 0! 0!"},
        {std::string(400, '9'), "E-2000 0#"},
        {"&HFFFF &H10000 &hffffffff &H123456789", "-1% 65536& -1& E-2000 0&"},
        {"&H0000A &HFFFFF% &HFF& &HG", "10& E-2000 0% 255& & HG"},
        {"&O177777 &O200000 &O37777777777 &O40000000000", "-1% 65536& -1& E-2000 0&"},
        {"&O17& &O200000% &O8", "15& E-2000 0% & O8"},
        {"#1/2/93# #Dec 31 1999# #x #", "#33971# #36525# # x #"},
        {"Print #1, 2: Print #1", "<Print> # 1% , 2% : <Print> # 1%"},
    };
    for (const auto& [source, tokens] : cases) EXPECT_EQ(Tokens(source), tokens) << source;
}

TEST_F(ScannerTest, SignsAndStrings) {
    // Several unknown characters in a row give one error. A backslash is an ordinary character
    // here, while a doubled quote stands for one. An unclosed string ends with its line, and text
    // beyond 1023 characters is dropped with an error.
    const Case cases[] = {
        {"<= >= <> >< := < > = :", "<<=> <>=> <<>> <><> <:=> < > = :"},
        {"#&(*+,-/;\\^)", "# & ( * + , - / ; \\ ^ )"},
        {"? $ ~", "E-2091"},
        {"\"a\"\"b\" \"\"", "\"a\"b\" \"\""},
        {"\"a\\x41b\"", "\"a\\x41b\""},
        {"\"open\nx", "E-2377 \"open\" | x"},
        {"\"open", "E-2377 \"open\""},
        {"\"" + std::string(1023, 's') + "\"", "\"" + std::string(1023, 's') + "\""},
        {"\"" + std::string(1024, 's') + "\"", "E-2392 \"" + std::string(1023, 's') + "\""},
    };
    for (const auto& [source, tokens] : cases) EXPECT_EQ(Tokens(source), tokens) << source;
}

TEST_F(ScannerTest, LinesAndComments) {
    // CR, LF and the pair of them count as one line end. The byte order mark is skipped at the
    // start of the text and is an error later. A comment may have 1023 characters including its
    // quote. The character \x1a ends the text, so "b" isn't read. With a space before the $ the
    // include is a mere comment.
    const Case cases[] = {
        {"a 'b\r\nc\rd\n", "a | c | d |"},
        {"\xef\xbb\xbfx\n\xef\xbb\xbf", "x | E-2091(2)"},
        {"a = _ ' why\n  1_", "a = 1% E-2091(2)"},
        {"x' $include 'nothing'\ny", "x | y"},
        {"' " + std::string(1021, 'c'), ""},
        {"' " + std::string(1022, 'c') + "\nx", "E-2001 | x"},
        {"a\x1a"
         "b",
         "a"},
        {std::string("a\0b", 3), "a E-2091 b"},
        {"'$\nx", "E-2090 | x"},
        {"a '$nonsense\nx", "a E-2090 | x"},
    };
    for (const auto& [source, tokens] : cases) EXPECT_EQ(Tokens(source), tokens) << source;
    Tokens("a\r\nb _\r\nc\r\nd");
    // A continued line still counts, although it yields no line end token.
    EXPECT_EQ(lastLine, 4u);
}

TEST_F(ScannerTest, EscapesInStringsAreSwitchedByMetacommands) {
    const std::string on = "'$CStrings\n";
    // At most two hexadecimal digits are taken: \xfff is \xff and an "f". \777 is too large, and
    // \xg has no digit; both give an error and the scan goes on. A backslash at the end of a line
    // doesn't continue the string. Save keeps the setting that a later restore brings back, and a
    // restore without one is an error.
    const Case cases[] = {
        {on + R"("a\x41b\n\101\"\q\\")", "| \"aAb\nA\"q\\\""},
        {on + R"("\x4g\xfff" "a""b")",
         "| \"\x04g\xff"
         "f\" \"a\" \"b\""},
        {on + R"("\xg\777")", "| E-2242(2) E-2242(2) \"xg\xff\""},
        {on + "\"open\\\n", "| E-2377(2) \"open\\\" |"},
        {on + "'$nocstrings save 'why\n\"\\t\"'$cstrings Restore\n\"\\t\"", "| | \"\\t\" | \"\t\""},
        {"'$cstrings restore\n'$cstrings off\n'$nocstrings restore", "E-2510 | E-2090(2) | E-2090(3)"},
    };
    for (const auto& [source, tokens] : cases) EXPECT_EQ(Tokens(source), tokens) << source;

    std::string saves;
    // 32 saves fit, the 33rd gives the error on its line.
    for (int i = 0; i < 33; i++) saves += "'$cstrings save\n";
    EXPECT_TRUE(Tokens(saves).ends_with("| E-2512(33) |"));
}

TEST_F(ScannerTest, DotsBehindLineBreaksAreTheHostsChoice) {
    EXPECT_EQ(Tokens("a .b"), "a . b");
    OrxSetInstanceFlags(instance, ORX_INSTANCE_DOT_AFTER_BREAK);
    // With the flag, a dot behind a space or a continued line belongs to the name before it. After
    // a real line end it still starts a new reference.
    EXPECT_EQ(Tokens("a .b"), "a ~ b");
    EXPECT_EQ(Tokens("f(1) _\n .b. _ 'c\n d\ne\n.f"), "f ( 1% ) ~ b ~ d | e | . f");
    // A dot followed by a number on the next line isn't a member dot, and .5 stays a number.
    EXPECT_EQ(Tokens("a . _\n 5\n?"), "a . 5% | E-2091(3)");
    EXPECT_EQ(Tokens("a .5 _"), "a 0.5# E-2091");
}
