/*
 * Checks how a column of results takes in the texts a database delivers and gives them back,
 * either as values or as the database wrote them. Most tests append texts, then compare all rows
 * at once; reordering and packing are put in between to show that values, missing rows and written
 * digits stay together.
 */
#include "reporting/databases/result_column.h"

#include <gtest/gtest.h>

#include "reporting/databases/packed_column.h"
#include "reporting/databases/written_value.h"

namespace reporting {
namespace {

// Ends each row with a bar and shows a missing one as "?", so an empty text and a missing value
// look different: "1|" followed by "|" or by "?|".
std::string cells(const ResultColumn& column) {
    std::string cells;
    for (std::size_t row = 0; row < column.Count(); ++row) {
        cells += (column.IsMissing(row) ? "?" : toText(column.At(row))) + '|';
    }
    return cells;
}

TEST(ResultColumn, KeepsValuesOfItsType) {
    ResultColumn numbers("Price", ValueType::number);
    EXPECT_TRUE(numbers.Append("9007199254740993"));  // whole numbers keep all their digits
    EXPECT_EQ(numbers.At(0), Value(std::int64_t{9007199254740993}));
    numbers.AppendMissing();
    // The empty text is accepted too, but as a missing number, which is the last "?" expected
    // below.
    for (const char* text : {"24.90", " 38.00", "+1", "-0.000001", "1e30", "100000", ""}) {
        EXPECT_TRUE(numbers.Append(text)) << text;
    }
    // A refused text must not leave a row behind: the nine rows expected next are one number, one
    // missing and these seven texts.
    EXPECT_FALSE(numbers.Append("1,5"));
    EXPECT_EQ(cells(numbers), "9007199254740993|?|24.9|38|1|-0.000001|1e+30|100000|?|");
    // " 38.00" is a whole number in spite of its decimals, and is kept as an integer.
    EXPECT_EQ(numbers.At(3), Value(std::int64_t{38}));

    ResultColumn dates("Day", ValueType::date);
    // A time may stand without a day, midnight after a day is not shown, and a day of zeros counts
    // as missing. An offset of +00:00 is accepted, while +02:00 is refused below.
    for (const char* text : {"2020-02-29", "1997-03-01T13:45:30.25+00:00", "2023-01-09 00:00:00", "7:05",
                             "0:00", "0000-00-00 00:00:00", "0000-00-00 00:00:00.000000"}) {
        EXPECT_TRUE(dates.Append(text)) << text;
    }
    for (const char* text : {"2021-02-29", "2020-13-01", "2020-01-01 24:00", "1.2.2020", "2020-01-01x",
                             "1997-03-01 13:45:30+02:00"}) {
        EXPECT_FALSE(dates.Append(text)) << text;
    }
    EXPECT_EQ(cells(dates), "2020-02-29|1997-03-01 13:45:30|2023-01-09|07:05:00|00:00:00|?|?|");
}

TEST(ResultColumn, WritesNumbersWithAllDigitsOfTheDatabase) {
    ResultColumn numbers("Rate", ValueType::number), unpacked("", ValueType::number);
    for (const char* text : {"7", "", "1234567890.0123456789", "12.50000000000000000000", "0.5"})
        EXPECT_TRUE(numbers.Append(text));
    // As a value the long number has 17 digits, all that a double can tell apart; the remaining
    // ones are seen only through writtenValue.
    EXPECT_EQ(cells(numbers), "7|?|1234567890.0123458|12.5|0.5|");
    ResultColumn rounded("", ValueType::number);  // as SQLite has all amounts with so many digits
    rounded.Append("1.23456789012346e+15");
    EXPECT_EQ(writtenValue(rounded, 0), "1.23456789012346e+15");
    EXPECT_FALSE(isLongNumber(rounded, 0));
    // Swaps rows 0 and 2 before packing, so the long digits must move with their row and then
    // survive the packing as well. The missing row is written as an empty text here, not as "?".
    numbers.Reorder({2, 1, 0, 3, 4});
    EXPECT_TRUE(appendPacked(unpacked, packValues(numbers, 0, 5)));
    for (const ResultColumn* column : {&numbers, &unpacked}) {
        std::string written;
        for (std::size_t row = 0; row < column->Count(); ++row) written += writtenValue(*column, row) + '|';
        EXPECT_EQ(written, "1234567890.0123456789||7|12.5|0.5|");
    }
}

TEST(ResultColumn, KnowsWhatTheDatabaseWrote) {
    ResultColumn numbers("Size", ValueType::number), moments("Seen", ValueType::date),
        singles("Weight", ValueType::number);
    // A float widened to double would be 0.10000000149011612; the column has to hold the 0.1 that
    // was meant.
    singles.AppendReal(0.1F);
    EXPECT_EQ(singles.At(0), Value(0.1));
    EXPECT_EQ(writtenValue(singles, 0), "0.1");
    for (const char* text : {"9007199254740993", "0.30", "12345678901234.123456789000", "-0.1"})
        numbers.Append(text);
    for (const char* text : {"2020-02-29 00:00:00", "2020-02-29 10:11:12.250", "2020-02-29 10:11:12", ""})
        moments.Append(text);
    // Zeros at the end of the decimals go, so "0.30" becomes "0.3", but the 23 digits of the third
    // number stay.
    const std::vector<std::string> exact = {"9007199254740993", "0.3", "12345678901234.123456789", "-0.1"};
    // Midnight is dropped, while a fraction of a second keeps its last zero.
    const std::vector<std::string> times = {"2020-02-29", "2020-02-29 10:11:12.250", "2020-02-29 10:11:12",
                                            ""};
    // Looks only at as many rows as there are texts, which the check after Reorder relies on: it
    // names three of the four rows.
    auto expectExact = [&](const ResultColumn& column, const std::vector<std::string>& texts) {
        for (std::size_t row = 0; row < texts.size(); ++row) EXPECT_EQ(writtenValue(column, row), texts[row]);
    };
    for (auto& [column, texts] : {std::pair{&numbers, &exact}, {&moments, &times}}) {
        expectExact(*column, *texts);
        ResultColumn unpacked("", column->Type());
        EXPECT_TRUE(appendPacked(unpacked, packValues(*column, 0, 100)));
        expectExact(unpacked, *texts);
        column->Reorder({2, 1, 0});
        expectExact(*column, {(*texts)[2], (*texts)[1], (*texts)[0]});
    }
}

TEST(ResultColumn, ReordersRowsWithWhatIsMissing) {
    ResultColumn texts("Name", ValueType::text), numbers("Size", ValueType::number),
        dates("Day", ValueType::date);
    for (const char* text : {"1", "", "2.5"}) {
        texts.Append(text);
        numbers.Append(text);
    }
    dates.Append("2020-01-01");
    dates.AppendMissing();
    dates.Append("2020-01-03");
    // New row 0 takes old row 2, then 0, then 1. Unlike a plain swap, this order gives another
    // result when read backwards: the texts would be "|2.5|1|".
    for (ResultColumn* column : {&texts, &numbers, &dates}) column->Reorder({2, 0, 1});
    // The empty text stays a text, whereas the number made from it is missing, and that mark has
    // to move from row 1 to row 2.
    EXPECT_EQ(cells(texts), "2.5|1||");
    EXPECT_EQ(cells(numbers), "2.5|1|?|");
    EXPECT_EQ(cells(dates), "2020-01-03|2020-01-01|?|");
}

TEST(ResultColumn, SurvivesPacking) {
    // Longer than a single byte could count.
    std::string longText(300, 'x');
    for (auto& [type, texts] : std::vector<std::pair<ValueType, std::vector<std::string>>>{
             {ValueType::text, {"Été", "", longText, "a\nb"}},
             {ValueType::number, {"0.1", "-7", "1e300", "9007199254740993"}},
             {ValueType::date,
              {"2020-02-29", "2020-02-29 10:11:12", "07:00:00", "00:00:00", "1899-12-30"}}}) {
        ResultColumn column("", type), unpacked("", type);
        for (const std::string& text : texts) EXPECT_TRUE(column.Append(text));
        column.AppendMissing();
        // Packs in two pieces that are appended to the same column, so the second must continue
        // after the rows of the first.
        EXPECT_TRUE(appendPacked(unpacked, packValues(column, 0, 2)));
        // 100 lies far beyond the last row; packing stops at the end of the column.
        std::string rest = packValues(column, 2, 100);
        EXPECT_TRUE(appendPacked(unpacked, rest));
        // Compares with the packed column and not with the texts, so only changes made by packing
        // show up here.
        EXPECT_EQ(cells(unpacked), cells(column));
        // A piece cut off after three bytes, and below one of bytes that make no sense, must be
        // refused with false. Both come after the comparison, as nothing is said about the rows
        // they leave.
        EXPECT_FALSE(appendPacked(unpacked, std::string_view(rest).substr(0, 3)));
        EXPECT_FALSE(appendPacked(unpacked, std::string(20, '\xff')));
    }
}

}  // namespace
}  // namespace reporting
