/*
 * Drives the print builtins the way a statement does and checks the text that reaches the host's
 * callbacks. A statement opens with an init call, prints its items and ends with a term call,
 * which hands over the text; Line wraps that sequence for the screen. The callbacks append to the
 * shared vector lines, and the tests look at its last entry.
 */
#include <string>
#include <vector>

#include "builtin_caller.h"
#include "core/values/serial_date.h"

namespace {

using enum BuiltinId;

// What follows an item: comma moves on to the next 14-column zone, endOfLine ends the line, and
// none and semicolon add nothing.
constexpr int16_t none = 0, comma = 1, semicolon = 2, endOfLine = 3;

// What the host has got.
std::vector<std::string> lines;

std::string textOf(const ORX_DESCR* text) {
    // Copies by length, so the text outlives the callback and does not depend on a terminator.
    return {text->data.Get(), text->length};
}

ORX_ERROR takeLine(const ORX_DESCR* text, ORX_DESCR*) {
    lines.push_back(textOf(text));
    return 0;
}

ORX_DATE dateOf(DateParts parts) {
    ORX_DATE date = 0;
    EXPECT_TRUE(buildSerialDate(parts, date));
    return date;
}

}  // namespace

class Output : public BuiltinCaller {
protected:
    Output() {
        // The vector is shared by all tests of the program, because the callbacks are plain
        // functions without an object; clearing it keeps lines of an earlier test out.
        lines.clear();
        OrxSetUserIOCallBack(instance, takeLine);
    }

    // What the host gets of a statement with these items.
    template <typename Items>
    std::string Line(Items&& items) {
        // The order is fixed: items printed before the init call raise error 51. The last line is
        // read afterwards, so the statement must have delivered at least one.
        Call<void>(ScreenOutputInit);
        items();
        Call<void>(OutputTerm);
        return lines.back();
    }
};

// A number gets a blank or minus in front and a blank behind, so 5 and -5 join to " 5 -5 ". Text,
// dates, Null and empty values get neither.
TEST_F(Output, NumbersStandBetweenBlanksAndOtherValuesDoNot) {
    EXPECT_EQ(Line([&] {
                  Call<void>(PrintInteger, int16_t{5}, semicolon);
                  Call<void>(PrintInteger, int16_t{-5}, endOfLine);
              }),
              " 5 -5 ");
    EXPECT_EQ(Line([&] {
                  Call<void>(PrintLong, int32_t{70000}, none);
                  Call<void>(PrintSingle, 0.25f, none);
                  Call<void>(PrintDouble, -1e20, none);
                  Call<void>(PrintCurrency, ORX_CURRENCY{2500}, endOfLine);
              }),
              " 70000  .25 -1E+20  .25 ");
    auto variant = [&](const ORX_VARIANT& value) {
        return Line([&] {
            Call<void>(PrintString, "|", none);
            Call<void>(PrintVariant, value, none);
            Call<void>(PrintString, "|", endOfLine);
        });
    };
    EXPECT_EQ(variant(Value()), "||");
    EXPECT_EQ(variant(Value::Null()), "|#NULL#|");
    EXPECT_EQ(variant(Value(1.5)), "| 1.5 |");
    EXPECT_EQ(variant(Value("x")), "|x|");
    EXPECT_EQ(variant(Value::Date(dateOf({.year = 1999, .month = 12, .day = 31}))), "|12/31/99|");
}

// Fourteen characters fill the first zone exactly, so a comma then skips the whole second one.
// Tab(6) after "abc" adds two blanks to put "d" in column 6. Tab(3) asks for a column already
// passed, so it starts a new line first.
TEST_F(Output, ZonesAndPositionsOfAScreenLineCountFromItsStart) {
    std::string blanks(14, ' ');
    EXPECT_EQ(Line([&] {
                  Call<void>(PrintString, "12345678901234", comma);
                  Call<void>(PrintString, "x", endOfLine);
              }),
              "12345678901234" + blanks + "x");
    EXPECT_EQ(Line([&] {
                  Call<void>(PrintDelimiter, comma);
                  Call<void>(PrintString, "x", endOfLine);
              }),
              blanks + "x");
    EXPECT_EQ(Line([&] {
                  Call<void>(PrintString, "abc", none);
                  Call<void>(Tab, int16_t{6});
                  Call<void>(PrintString, "d", none);
                  Call<void>(Spc, int16_t{2});
                  Call<void>(PrintString, "e", none);
                  Call<void>(Tab, int16_t{3});
                  Call<void>(PrintString, "f", none);
              }),
              "abc  d  e\r\n  f");
}

TEST_F(Output, TheLineEndStaysWhenTheHostWantsIt) {
    auto print = [&](const char* text, int16_t separator) {
        return Line([&] { Call<void>(PrintString, text, separator); });
    };
    EXPECT_EQ(print("a", endOfLine), "a");
    EXPECT_EQ(print("", endOfLine), "");
    // With this flag, only an item closed by endOfLine gets "\r\n"; a semicolon leaves the line
    // open.
    instance->flags = ORX_INSTANCE_LINE_ENDS;
    EXPECT_EQ(print("a", endOfLine), "a\r\n");
    EXPECT_EQ(print("a", semicolon), "a");
}

TEST_F(Output, EmitHasItsOwnCallback) {
    // Unlike printing without a statement, an init without an emit callback fails with error 52.
    EXPECT_EQ(ErrorOf([&] { Call<void>(OutputInit, int16_t{-1}); }), 52);
    OrxSetEmitCallBack(instance, [](orxContext*, const ORX_DESCR* text, uint16_t flags) {
        // The flags of the term call are appended to the text: "a" padded to 14 columns by the
        // comma, then 3.
        lines.push_back(textOf(text) + std::to_string(flags));
    });
    Call<void>(OutputInit, int16_t{-1});
    Call<void>(PrintString, "a", comma);
    Call<void>(OutputTermFlags, int16_t{3});
    EXPECT_EQ(lines.back(), "a             3");
}

TEST_F(Output, ItemsNeedAStatementAndTheScreenAHost) {
    EXPECT_EQ(ErrorOf([&] { Call<void>(PrintString, "a", none); }), 51);
    EXPECT_EQ(ErrorOf([&] { Call<void>(OutputTerm); }), 51);
    // Takes away the callback set by the constructor, so even a statement without items must fail.
    OrxSetUserIOCallBack(instance, nullptr);
    EXPECT_EQ(ErrorOf([&] { Line([] {}); }), 51);
}
