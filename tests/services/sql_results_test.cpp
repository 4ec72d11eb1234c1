#include <gtest/gtest.h>

#include "platform/odbc.h"
#include "services/sql/delimited_text.h"
#include "services/sql/display_width.h"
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
        EXPECT_EQ(layout.PlaceOfValue(test.columns - 1, test.rows - 1), test.lastValue);

        SqlResultLayout swapped({test.size.second, test.size.first}, true, test.resultColumns, test.wishes);
        EXPECT_EQ(swapped.columns, test.columns);
        EXPECT_EQ(swapped.rows, test.rows);
        ArrayPlace last = swapped.PlaceOfValue(test.columns - 1, test.rows - 1);
        EXPECT_EQ(last, (ArrayPlace{test.lastValue.second, test.lastValue.first}));
    }
}

TEST(SqlDisplayWidth, HoldsEveryValueOfTheType) {
    const struct {
        int16_t type;
        uint64_t precision;
        uint32_t width;
    } cases[] = {
        {SQL_BIT, 1, 1},
        {SQL_TINYINT, 3, 4},
        {SQL_SMALLINT, 5, 6},
        {SQL_INTEGER, 10, 11},
        {SQL_BIGINT, 19, 20},
        {SQL_REAL, 7, 14},
        {SQL_FLOAT, 15, 24},
        {SQL_DOUBLE, 15, 24},
        {SQL_NUMERIC, 10, 12},
        {SQL_DATE, 10, 10},
        {SQL_TIME, 8, 8},
        {SQL_TIMESTAMP, 19, 23},
        {SQL_BINARY, 20, 40},
        {SQL_VARCHAR, 30, 30},
        {SQL_VARCHAR, 0, 32767},
        {SQL_DECIMAL, 0, 32767},
        {SQL_LONGVARCHAR, 1ull << 31, 32767},
        {SQL_LONGVARBINARY, 20000, 32767},
    };
    for (auto& test : cases)
        EXPECT_EQ(sqlDisplayWidth(test.type, test.precision), test.width)
            << test.type << " " << test.precision;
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
    EXPECT_EQ(textWith({}), "a\t\tb\t\r\nc\t\r\n");
    EXPECT_EQ(textWith(";"), "a;;b\r\nc\r\n");
    EXPECT_EQ(textWith(""), "ab\r\nc\r\n");
}
