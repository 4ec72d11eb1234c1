/*
 * Calls the built-in text functions by their ids and compares results and errors with fixed
 * expectations. TextOf serves functions that return a string, Outcome shows a Variant as type and
 * value or as "error n", and ErrorOf gives the error number, or 0 if there was none. Functions
 * that change a text in place get a descriptor that the test creates and frees. Characters are
 * single bytes here, so texts beyond ASCII are written as hexadecimal escapes.
 */
#include <cstdlib>

#include "builtin_caller.h"

namespace {

using Id = BuiltinId;
using TextBuiltins = BuiltinCaller;

// Narrows a literal to the 16-bit Integer that the built-ins take for counts, positions and codes.
int16_t n(int number) {
    return int16_t(number);
}

}  // namespace

TEST_F(TextBuiltins, TakePartsOfTexts) {
    EXPECT_EQ(TextOf(Id::Left, "abc", n(0)), "");
    // A count beyond the length gives the whole text. A negative one is an error.
    EXPECT_EQ(TextOf(Id::Left, "abc", n(5)), "abc");
    EXPECT_EQ(TextOf(Id::Right, "abcdef", n(2)), "ef");
    EXPECT_EQ(TextOf(Id::Right, "abc", n(10)), "abc");
    EXPECT_EQ(TextOf(Id::Mid, "abcdef", n(2), n(3)), "bcd");
    // Positions count from 1: a start behind the end gives an empty text, while a start of 0 is an
    // error.
    EXPECT_EQ(TextOf(Id::Mid, "abc", n(5), n(1)), "");
    EXPECT_EQ(TextOf(Id::MidToEnd, "abcdef", n(5)), "ef");
    EXPECT_EQ(ErrorOf([&] { TextOf(Id::Left, "abc", n(-1)); }), 5);
    EXPECT_EQ(ErrorOf([&] { TextOf(Id::Mid, "abc", n(0), n(1)); }), 5);
    // The Variant form turns the number into the text "12345" before it cuts, and passes Null
    // through.
    EXPECT_EQ(Outcome(Id::LeftVariant, Value(12345), n(2)), "String 12");
    EXPECT_EQ(Outcome(Id::LeftVariant, Value::Null(), n(2)), "Null");
    EXPECT_EQ(Outcome(Id::MidToEndVariant, Value("abc"), n(-1)), "error 5");
}

TEST_F(TextBuiltins, TrimTakesBlanksAndRTrimOfStringsAllWhiteSpace) {
    EXPECT_EQ(TextOf(Id::Trim, "  a b "), "a b");
    EXPECT_EQ(TextOf(Id::Trim, "   "), "");
    EXPECT_EQ(TextOf(Id::LTrim, "  a "), "a ");
    EXPECT_EQ(TextOf(Id::RTrim, "ab \t\r\n"), "ab");
    // Unlike the string form above, the Variant form takes blanks alone. The tab at the end stops
    // it, so the blank before the tab stays too.
    EXPECT_EQ(Outcome(Id::RTrimVariant, Value("ab \t")), "String ab \t");
}

TEST_F(TextBuiltins, FindTexts) {
    // The search begins at 4 and passes over the "c" at 3, but the result still counts from the
    // start of the text.
    EXPECT_EQ(Call<int16_t>(Id::InStrTextFrom, n(4), "abcabc", "c"), 6);
    // An empty text is found right where the search starts, unless the start lies too far behind
    // the end, as 5 does for three characters.
    EXPECT_EQ(Outcome(Id::InStrFrom, n(3), Value("abc"), Value(""), n(0)), "Long 3");
    EXPECT_EQ(Outcome(Id::InStrFrom, n(3), Value("abc"), Value(""), n(1)), "Long 3");
    EXPECT_EQ(Outcome(Id::InStrFrom, n(5), Value("abc"), Value(""), n(0)), "Long 0");
    EXPECT_EQ(Outcome(Id::InStrFrom, n(0), Value("abc"), Value("a"), n(0)), "error 5");
    // The last argument chooses the comparison: 1 ignores case and 0 does not.
    EXPECT_EQ(Outcome(Id::InStr, Value("ABC"), Value("b"), n(1)), "Long 2");
    EXPECT_EQ(Outcome(Id::InStr, Value("ABC"), Value("b"), n(0)), "Long 0");
    EXPECT_EQ(Outcome(Id::InStr, Value("a"), Value("ab"), n(1)), "Long 0");
    EXPECT_EQ(Outcome(Id::InStr, Value::Null(), Value("a"), n(0)), "Null");
    // By character code "a" (97) comes after "A" (65), hence 1. Mode 1 treats them as equal, and
    // mode 2 is refused.
    EXPECT_EQ(Outcome(Id::StrComp, Value("a"), Value("A"), n(0)), "Integer 1");
    EXPECT_EQ(Outcome(Id::StrComp, Value("a"), Value("A"), n(1)), "Integer 0");
    EXPECT_EQ(Outcome(Id::StrComp, Value("a"), Value("A"), n(2)), "error 5");
    EXPECT_EQ(Outcome(Id::StrComp, Value::Missing(), Value("A"), n(0)), "error -2430");
}

TEST_F(TextBuiltins, MakeTextsOfCharacters) {
    // The first character of the text is the one repeated, which is why an empty text is an error
    // below.
    EXPECT_EQ(TextOf(Id::String, n(3), Value("xyz")), "xxx");
    // The code is taken modulo 256: 321 - 256 = 65, which is "A". Chr does not wrap like this and
    // refuses 256.
    EXPECT_EQ(TextOf(Id::String, n(3), Value(321)), "AAA");
    EXPECT_EQ(TextOf(Id::Space, n(2)), "  ");
    EXPECT_EQ(ErrorOf([&] { TextOf(Id::String, n(-1), Value("x")); }), 5);
    EXPECT_EQ(ErrorOf([&] { TextOf(Id::String, n(1), Value("")); }), 5);
    EXPECT_EQ(TextOf(Id::Chr, n(255)), "\xff");
    EXPECT_EQ(ErrorOf([&] { TextOf(Id::Chr, n(256)); }), 5);
    // The byte counts as unsigned, so the result is 255 and not -1.
    EXPECT_EQ(Call<int16_t>(Id::Asc, "\xff"), 255);
    EXPECT_EQ(ErrorOf([&] { Call<int16_t>(Id::Asc, ""); }), 5);
    // The byte DF has no capital and stays, while E4 becomes C4. The literals are split because
    // the "e" would otherwise be read as another hexadecimal digit.
    EXPECT_EQ(TextOf(Id::UCase,
                     "stra\xdf"
                     "e \xe4"),
              "STRA\xdf"
              "E \xc4");
    // A number in a Variant is measured by its text, five digits here, not by the bytes it takes.
    EXPECT_EQ(Outcome(Id::LenVariant, Value(12345)), "Long 5");
    EXPECT_EQ(Outcome(Id::LenVariant, Value::Null()), "Null");
}

TEST_F(TextBuiltins, ReadAndReplaceFields) {
    // Any single character of the last argument separates fields, so "a,b;c" has three.
    EXPECT_EQ(TextOf(Id::GetField, "a,b;c", n(3), ",;"), "c");
    EXPECT_EQ(TextOf(Id::GetField, "a,,c", n(2), ","), "");
    EXPECT_EQ(TextOf(Id::GetField, "a", n(5), ","), "");
    EXPECT_EQ(TextOf(Id::SetField, "a,b,c", n(2), "X", ","), "a,X,c");
    // Missing fields are added with the first of the separators: field 3 of "a" needs two commas,
    // with an empty field between them.
    EXPECT_EQ(TextOf(Id::SetField, "a", n(3), "X", ",;"), "a,,X");
    EXPECT_EQ(ErrorOf([&] { TextOf(Id::SetField, "a", n(0), "X", ","); }), 5);
}

TEST_F(TextBuiltins, ChangeTextsInPlace) {
    struct Case {
        Id id;
        const char* text;
        int length, start;
        const char* result;  // null: error 5
    };
    // The part replaced ends with the shortest of the given length, the new text and the target.
    // "XYZ" with length 9 at 5 has room for two characters in "abcdef", which gives "abcdXY". A
    // length of 0 and starts of 0 or 7 are errors.
    const Case cases[] = {
        {Id::MidAssign, "XY", 3, 2, "aXYdef"},   {Id::MidAssign, "X", 0, 2, nullptr},
        {Id::MidAssign, "XYZ", 9, 5, "abcdXY"},  {Id::MidAssign, "X", 1, 7, nullptr},
        {Id::MidBAssign, "XYZ", 2, 1, "XYcdef"}, {Id::MidAssign, "X", 1, 0, nullptr},
    };
    for (const Case& row : cases) {
        ORX_DESCR target = newStringDescr(*thread, "abcdef");
        int error = ErrorOf([&] { Call<void>(row.id, row.text, n(row.length), n(row.start), target); });
        EXPECT_EQ(error, row.result ? 0 : 5) << row.text << " at " << row.start;
        // A refused call must leave the target as it was.
        EXPECT_EQ(textOf(target), row.result ? row.result : "abcdef");
        freeStringDescr(target);
    }
    // Both fill up with blanks to the length of the target, LSet behind the text and RSet before
    // it. Of a text that is too long, both keep the front.
    for (auto [id, text, result] :
         {std::tuple(Id::LSet, "ab", "ab   "), std::tuple(Id::RSet, "ab", "   ab"),
          std::tuple(Id::LSet, "abcdefg", "abcde"), std::tuple(Id::RSet, "abcdefg", "abcde")}) {
        // The five dashes set the width of the result and show that the old characters are
        // overwritten.
        ORX_DESCR target = newStringDescr(*thread, "-----");
        Call<void>(id, text, target);
        EXPECT_EQ(textOf(target), result);
        freeStringDescr(target);
    }
}

TEST_F(TextBuiltins, InspectVariants) {
    EXPECT_EQ(Call<int16_t>(Id::IsNumeric, Value("12.5")), -1);
    EXPECT_EQ(Call<int16_t>(Id::IsNumeric, Value("abc")), 0);
    // Empty counts as a number, Null does not. True is -1.
    EXPECT_EQ(Call<int16_t>(Id::IsNumeric, Value()), -1);
    EXPECT_EQ(Call<int16_t>(Id::IsNumeric, Value::Null()), 0);
    // A plain Double is no date, whereas a string that reads as a date is one.
    EXPECT_EQ(Call<int16_t>(Id::IsDate, Value(36525.0)), 0);
    EXPECT_EQ(Call<int16_t>(Id::IsDate, Value("12/31/1999")), -1);
    EXPECT_EQ(Call<int16_t>(Id::IsMissing, Value::Missing()), -1);
}

TEST_F(TextBuiltins, TellTheTextsOfErrors) {
    EXPECT_EQ(TextOf(Id::ErrorText, n(7)), "Out of memory");
    EXPECT_EQ(TextOf(Id::ErrorText, n(53)), "File not found");
    EXPECT_EQ(TextOf(Id::ErrorText, n(48)), "Error in loading DLL");
    // A number without a message gives an empty text instead of an error.
    EXPECT_EQ(TextOf(Id::ErrorText, n(30000)), "");
    EXPECT_EQ(ErrorOf([&] { Call<void>(Id::SetErr, n(-1)); }), 5);
    // The number set here is what Err and LastErrorText then report.
    Call<void>(Id::SetErr, n(7));
    EXPECT_EQ(Call<int16_t>(Id::Err), 7);
    EXPECT_EQ(TextOf(Id::LastErrorText), "Out of memory");
}

TEST_F(TextBuiltins, ReadTheEnvironment) {
    // The variable holds UTF-8, and the two bytes of its last letter must arrive as the single
    // byte E9.
    setenv("ORX_TEST_VARIABLE", "caf\xc3\xa9", 1);
    EXPECT_EQ(TextOf(Id::Environ, "ORX_TEST_VARIABLE"), "caf\xe9");
    EXPECT_EQ(TextOf(Id::Environ, "ORX_NO_SUCH_VARIABLE"), "");
    // Position 0 is not an error but gives the same entry as 1.
    EXPECT_EQ(TextOf(Id::EnvironAt, n(0)), TextOf(Id::EnvironAt, n(1)));
    EXPECT_EQ(ErrorOf([&] { TextOf(Id::EnvironAny, Value::Null()); }), 5);
}

TEST_F(TextBuiltins, ShellStartsProgramsWithoutAnInterpreter) {
    // A result above 32 means that the program was started.
    EXPECT_GT(Call<int16_t>(Id::Shell, Value("true \"a; false\""), Value::Missing()), 32);
    EXPECT_EQ(ErrorOf([&] { Call<int16_t>(Id::Shell, Value("no-such-program-here"), Value::Missing()); }),
              53);
    EXPECT_EQ(ErrorOf([&] { Call<int16_t>(Id::Shell, Value("true"), Value(5)); }), 5);
    // The longest command accepted has 4 + 380 = 384 characters, and one blank more is an error.
    const std::string longest = "true" + std::string(380, ' '), longer = longest + ' ';
    EXPECT_GT(Call<int16_t>(Id::Shell, Value(longest.c_str()), Value::Missing()), 32);
    EXPECT_EQ(ErrorOf([&] { Call<int16_t>(Id::Shell, Value(longer.c_str()), Value::Missing()); }), 5);
}
