#include <cstdlib>

#include "builtin_caller.h"

namespace {

using Id = orxBuiltinId;
using TextBuiltins = BuiltinCaller;

int16_t N(int number) {
    return int16_t(number);
}

}  // namespace

TEST_F(TextBuiltins, TakePartsOfTexts) {
    EXPECT_EQ(TextOf(Id::Left, "abc", N(0)), "");
    EXPECT_EQ(TextOf(Id::Left, "abc", N(5)), "abc");
    EXPECT_EQ(TextOf(Id::Right, "abcdef", N(2)), "ef");
    EXPECT_EQ(TextOf(Id::Right, "abc", N(10)), "abc");
    EXPECT_EQ(TextOf(Id::Mid, "abcdef", N(2), N(3)), "bcd");
    EXPECT_EQ(TextOf(Id::Mid, "abc", N(5), N(1)), "");
    EXPECT_EQ(TextOf(Id::MidToEnd, "abcdef", N(5)), "ef");
    EXPECT_EQ(ErrorOf([&] { TextOf(Id::Left, "abc", N(-1)); }), 5);
    EXPECT_EQ(ErrorOf([&] { TextOf(Id::Mid, "abc", N(0), N(1)); }), 5);
    EXPECT_EQ(Outcome(Id::LeftVariant, Value(12345), N(2)), "String 12");
    EXPECT_EQ(Outcome(Id::LeftVariant, Value::Null(), N(2)), "Null");
    EXPECT_EQ(Outcome(Id::MidToEndVariant, Value("abc"), N(-1)), "error 5");
}

TEST_F(TextBuiltins, TrimTakesBlanksAndRTrimOfStringsAllWhiteSpace) {
    EXPECT_EQ(TextOf(Id::Trim, "  a b "), "a b");
    EXPECT_EQ(TextOf(Id::Trim, "   "), "");
    EXPECT_EQ(TextOf(Id::LTrim, "  a "), "a ");
    EXPECT_EQ(TextOf(Id::RTrim, "ab \t\r\n"), "ab");
    EXPECT_EQ(Outcome(Id::RTrimVariant, Value("ab \t")), "String ab \t");
}

TEST_F(TextBuiltins, FindTexts) {
    EXPECT_EQ(Call<int16_t>(Id::InStrTextFrom, N(4), "abcabc", "c"), 6);
    EXPECT_EQ(Outcome(Id::InStrFrom, N(3), Value("abc"), Value(""), N(0)), "Long 3");
    EXPECT_EQ(Outcome(Id::InStrFrom, N(3), Value("abc"), Value(""), N(1)), "Long 3");
    EXPECT_EQ(Outcome(Id::InStrFrom, N(5), Value("abc"), Value(""), N(0)), "Long 0");
    EXPECT_EQ(Outcome(Id::InStrFrom, N(0), Value("abc"), Value("a"), N(0)), "error 5");
    EXPECT_EQ(Outcome(Id::InStr, Value("ABC"), Value("b"), N(1)), "Long 2");
    EXPECT_EQ(Outcome(Id::InStr, Value("ABC"), Value("b"), N(0)), "Long 0");
    EXPECT_EQ(Outcome(Id::InStr, Value("a"), Value("ab"), N(1)), "Long 0");
    EXPECT_EQ(Outcome(Id::InStr, Value::Null(), Value("a"), N(0)), "Null");
    EXPECT_EQ(Outcome(Id::StrComp, Value("a"), Value("A"), N(0)), "Integer 1");
    EXPECT_EQ(Outcome(Id::StrComp, Value("a"), Value("A"), N(1)), "Integer 0");
    EXPECT_EQ(Outcome(Id::StrComp, Value("a"), Value("A"), N(2)), "error 5");
    EXPECT_EQ(Outcome(Id::StrComp, Value::Missing(), Value("A"), N(0)), "error -2430");
}

TEST_F(TextBuiltins, MakeTextsOfCharacters) {
    EXPECT_EQ(TextOf(Id::String, N(3), Value("xyz")), "xxx");
    EXPECT_EQ(TextOf(Id::String, N(3), Value(321)), "AAA");
    EXPECT_EQ(TextOf(Id::Space, N(2)), "  ");
    EXPECT_EQ(ErrorOf([&] { TextOf(Id::String, N(-1), Value("x")); }), 5);
    EXPECT_EQ(ErrorOf([&] { TextOf(Id::String, N(1), Value("")); }), 5);
    EXPECT_EQ(TextOf(Id::Chr, N(255)), "\xff");
    EXPECT_EQ(ErrorOf([&] { TextOf(Id::Chr, N(256)); }), 5);
    EXPECT_EQ(Call<int16_t>(Id::Asc, "\xff"), 255);
    EXPECT_EQ(ErrorOf([&] { Call<int16_t>(Id::Asc, ""); }), 5);
    EXPECT_EQ(TextOf(Id::UCase,
                     "stra\xdf"
                     "e \xe4"),
              "STRA\xdf"
              "E \xc4");
    EXPECT_EQ(Outcome(Id::LenVariant, Value(12345)), "Long 5");
    EXPECT_EQ(Outcome(Id::LenVariant, Value::Null()), "Null");
}

TEST_F(TextBuiltins, ReadAndReplaceFields) {
    EXPECT_EQ(TextOf(Id::GetField, "a,b;c", N(3), ",;"), "c");
    EXPECT_EQ(TextOf(Id::GetField, "a,,c", N(2), ","), "");
    EXPECT_EQ(TextOf(Id::GetField, "a", N(5), ","), "");
    EXPECT_EQ(TextOf(Id::SetField, "a,b,c", N(2), "X", ","), "a,X,c");
    EXPECT_EQ(TextOf(Id::SetField, "a", N(3), "X", ",;"), "a,,X");
    EXPECT_EQ(ErrorOf([&] { TextOf(Id::SetField, "a", N(0), "X", ","); }), 5);
}

TEST_F(TextBuiltins, ChangeTextsInPlace) {
    struct Case {
        Id id;
        const char* text;
        int length, start;
        const char* result;  // null: error 5
    };
    const Case cases[] = {
        {Id::MidAssign, "XY", 3, 2, "aXYdef"},   {Id::MidAssign, "X", 0, 2, nullptr},
        {Id::MidAssign, "XYZ", 9, 5, "abcdXY"},  {Id::MidAssign, "X", 1, 7, nullptr},
        {Id::MidBAssign, "XYZ", 2, 1, "XYcdef"}, {Id::MidAssign, "X", 1, 0, nullptr},
    };
    for (const Case& row : cases) {
        ORX_DESCR target = NewStringDescr(*thread, "abcdef");
        int error = ErrorOf([&] { Call<void>(row.id, row.text, N(row.length), N(row.start), target); });
        EXPECT_EQ(error, row.result ? 0 : 5) << row.text << " at " << row.start;
        EXPECT_EQ(orxTextOf(target), row.result ? row.result : "abcdef");
        orxFreeStringDescr(target);
    }
    for (auto [id, text, result] :
         {std::tuple(Id::LSet, "ab", "ab   "), std::tuple(Id::RSet, "ab", "   ab"),
          std::tuple(Id::LSet, "abcdefg", "abcde"), std::tuple(Id::RSet, "abcdefg", "abcde")}) {
        ORX_DESCR target = NewStringDescr(*thread, "-----");
        Call<void>(id, text, target);
        EXPECT_EQ(orxTextOf(target), result);
        orxFreeStringDescr(target);
    }
}

TEST_F(TextBuiltins, InspectVariants) {
    EXPECT_EQ(Call<int16_t>(Id::IsNumeric, Value("12.5")), -1);
    EXPECT_EQ(Call<int16_t>(Id::IsNumeric, Value("abc")), 0);
    EXPECT_EQ(Call<int16_t>(Id::IsNumeric, Value()), -1);
    EXPECT_EQ(Call<int16_t>(Id::IsNumeric, Value::Null()), 0);
    EXPECT_EQ(Call<int16_t>(Id::IsDate, Value(36525.0)), 0);
    EXPECT_EQ(Call<int16_t>(Id::IsDate, Value("12/31/1999")), -1);
    EXPECT_EQ(Call<int16_t>(Id::IsMissing, Value::Missing()), -1);
}

TEST_F(TextBuiltins, TellTheTextsOfErrors) {
    EXPECT_EQ(TextOf(Id::ErrorText, N(7)), "Out of memory");
    EXPECT_EQ(TextOf(Id::ErrorText, N(53)), "File '%.???s' not found");
    EXPECT_EQ(TextOf(Id::ErrorText, N(30000)), "");
    EXPECT_EQ(ErrorOf([&] { Call<void>(Id::SetErr, N(-1)); }), 5);
    Call<void>(Id::SetErr, N(7));
    EXPECT_EQ(Call<int16_t>(Id::Err), 7);
    EXPECT_EQ(TextOf(Id::LastErrorText), "Out of memory");
}

TEST_F(TextBuiltins, ReadTheEnvironment) {
    setenv("ORX_TEST_VARIABLE", "caf\xc3\xa9", 1);
    EXPECT_EQ(TextOf(Id::Environ, "ORX_TEST_VARIABLE"), "caf\xe9");
    EXPECT_EQ(TextOf(Id::Environ, "ORX_NO_SUCH_VARIABLE"), "");
    EXPECT_EQ(TextOf(Id::EnvironAt, N(0)), TextOf(Id::EnvironAt, N(1)));
    EXPECT_EQ(ErrorOf([&] { TextOf(Id::EnvironAny, Value::Null()); }), 5);
}

TEST_F(TextBuiltins, ShellStartsProgramsWithoutAnInterpreter) {
    EXPECT_GT(Call<int16_t>(Id::Shell, Value("true \"a; false\""), Value::Missing()), 32);
    EXPECT_EQ(ErrorOf([&] { Call<int16_t>(Id::Shell, Value("no-such-program-here"), Value::Missing()); }),
              53);
    EXPECT_EQ(ErrorOf([&] { Call<int16_t>(Id::Shell, Value("true"), Value(5)); }), 5);
}
