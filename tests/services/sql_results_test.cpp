/*
 * Checks how a query's rows are laid out in a macro's array and how they are written as delimited
 * text. The layout is made from the array's size, the result's columns and the wishes, and then
 * asked for places. The text is built field by field and line by line.
 */
#include <gtest/gtest.h>

#include "services/sql/delimited_text.h"
#include "services/sql/result_layout.h"

// What becomes of a result's rows, without a database.

TEST(SqlResultLayout, FitsTheResultIntoTheArray) {
    struct Case {
        ArrayPlace size;
        int resultColumns;
        SqlResultLayout::Wishes wishes;
        int columns, rows;
        ArrayPlace lastValue;
    };
    // With names and numbers, an array of 4 by 6 loses one place in each direction: 3 columns and
    // 5 rows remain, and the last value is at 3, 5.
    const Case cases[] = {
        {{4, 6}, 3, {}, 3, 6, {2, 5}},
        {{4, 6}, 3, {.columnNames = true, .rowNumbers = true}, 3, 5, {3, 5}},
        {{3, 6}, 3, {.rowNumbers = true}, 2, 6, {2, 5}},
        {{4, 6}, 3, {.maxColumns = 2, .maxRows = 1, .columnNames = true}, 2, 1, {1, 1}},
        {{4, 6}, 3, {.maxColumns = 9, .maxRows = 9}, 3, 6, {2, 5}},
        {{1, 1}, 3, {.columnNames = true, .rowNumbers = true}, 0, 0, {0, 0}},
    };
    for (const Case& test : cases) {
        SqlResultLayout layout(test.size, false, test.resultColumns, test.wishes);
        EXPECT_EQ(layout.columns, test.columns);
        EXPECT_EQ(layout.rows, test.rows);
        // Where nothing fits, this asks for -1, -1, and the headings' offset of 1 makes that 0, 0.
        EXPECT_EQ(layout.PlaceOfValue(test.columns - 1, test.rows - 1), test.lastValue);

        // The same case with both directions exchanged has to give the same counts and the
        // mirrored place.
        SqlResultLayout swapped({test.size.second, test.size.first}, true, test.resultColumns, test.wishes);
        EXPECT_EQ(swapped.columns, test.columns);
        EXPECT_EQ(swapped.rows, test.rows);
        ArrayPlace last = swapped.PlaceOfValue(test.columns - 1, test.rows - 1);
        EXPECT_EQ(last, (ArrayPlace{test.lastValue.second, test.lastValue.first}));
    }
}

TEST(DelimitedText, SeparatesFieldsByTabOrText) {
    auto textWith = [](std::optional<std::string_view> delimiter) {
        DelimitedText text(delimiter);
        for (const char* field : {"a", "", "b"}) text.AddField(field);
        text.EndLine();
        text.AddField("c");
        text.EndLine();
        return text.text;
    };
    // Without a delimiter a tab follows each field, also the last one. A given delimiter stands
    // only between fields, and an empty one counts as given.
    EXPECT_EQ(textWith({}), "a\t\tb\t\r\nc\t\r\n");
    EXPECT_EQ(textWith(";"), "a;;b\r\nc\r\n");
    EXPECT_EQ(textWith(""), "ab\r\nc\r\n");
}
