/*
 * Checks how columns share a window of a given width, and which ones leave the table to stand
 * below its rows. tableOf turns examples of names and values into measured columns and a
 * ScreenTable, whose ColumnsFor gives a width for each column in the same order. A width of 0
 * means that the column has left the table. The tests fix no exact widths, just who stays, who
 * leaves and how widths compare, so they allow small changes in the estimates.
 */
#include "reporting/documents/exports/screen_columns.h"

#include <gtest/gtest.h>

#include <string>

namespace reporting {
namespace {

// Windows are counted in letters and multiplied by the width of one before ColumnsFor gets them:
// 75 * 9 = 675 and 22 * 9 = 198.
constexpr double letter = 9, narrowScreen = 75, telephone = 22;  // 1280 dots and 400

// Describes one column. someTimes replaces text in the rows whose number someRow divides: with 8
// these are 0, 8 and so on to 96, 13 of 100. Its default copies text, so it must be declared after
// it.
struct Example {
    std::string name, text;
    bool isText = true;
    std::string someTimes = text;
    int someRow = 8;
};

// Each text stands in a hundred rows, or another one in some of them.
ScreenTable tableOf(const std::vector<Example>& examples) {
    std::vector<ScreenColumn> columns;
    for (const auto& [name, text, isText, someTimes, someRow] : examples) {
        ResultColumn column(name, isText ? ValueType::text : ValueType::number);
        // A value that the column refuses still takes a row, as a missing one, so that the rows of
        // all columns keep in step.
        for (int row = 0; row < 100; row++)
            if (!column.Append(row % someRow ? text : someTimes)) column.AppendMissing();
        // Each column is measured in a table of its own, hence the index 0, so its need doesn't
        // depend on its neighbours. Margins are added afterwards.
        columns.push_back({estimatedNeed(wholeTable("", std::vector{column}), 0, letter, {}), isText});
        columns.back().need.AddMargins(letter);
    }
    return ScreenTable(columns);
}

// A blank follows each name, so a single column gives "Notes " and none gives an empty string.
std::string namesBelow(const std::vector<Example>& examples, double window) {
    const ScreenColumns columns = tableOf(examples).ColumnsFor(window * letter);
    std::string names;
    for (std::size_t column = 0; column < examples.size(); column++)
        if (columns.widths[column] == 0) names += examples[column].name + ' ';
    return names;
}

const Example number{"Number", "100023", false}, customer{"Customer", "Charlotte Schwarzenberger"},
    street{"Street", "Friedrich-Wilhelm-Weber-Platz 198"}, city{"City", "Newcastle upon Tyne"},
    amount{"Amount", "12345678.25", false};

// One sentence has 46 characters with its blank, so 5 make 230 and 30 make 1380.
std::string sentences(int count) {
    std::string text;
    while (count-- > 0) text += "The new software crashes several times a day. ";
    return text;
}

}  // namespace

// Letters get smaller, and texts some lines, before columns leave the table.
TEST(ScreenColumns, KeepsTablesWhereTheirRowsAreLow) {
    // In the first case the values have 6 + 25 + 33 + 19 + 4 * 11 = 127 characters for a window of
    // 75 letters, yet no column leaves. What leaves depends on the neighbours too: five sentences
    // of notes stay beside three columns, whereas two sentences go beside seven.
    const struct {
        std::vector<Example> columns;
        double window;
        const char* below;
    } cases[] = {
        {{number, customer, street, city, amount, amount, amount, amount}, narrowScreen, ""},
        {{number, customer, street, {"Notes", sentences(5)}}, narrowScreen, ""},
        {{number,
          customer,
          {"Temperature", "10.9", false},
          {"Conductivity", "430", false},
          {"Ammonium", "0.15", false}},
         telephone,
         ""},
        {{number, customer, street, city, amount, amount, amount, {"Notes", sentences(2)}},
         narrowScreen,
         "Notes "},
        {{number, customer, street, city, amount, amount, {"Notes", sentences(12)}}, narrowScreen, "Notes "},
        {{number, {"Notes", sentences(30)}, customer, city, amount, amount}, narrowScreen, "Notes "},
        {{number, customer, city, amount}, telephone, ""},
        {{number, customer, amount, street, amount}, telephone, "Street "}};
    for (const auto& [columns, window, below] : cases)
        EXPECT_EQ(namesBelow(columns, window), below) << columns.size() << " columns, " << window;
}

TEST(ScreenColumns, GivesLongTextsTheRoomThatNamesCanSpare) {
    const ScreenColumns columns =
        tableOf({number, customer, street, {"Notes", sentences(5)}}).ColumnsFor(narrowScreen * letter);
    // The notes have 230 characters and the street, at index 2, has 33. Equal shares would give
    // the notes far too many lines.
    EXPECT_GT(columns.widths.back() / columns.widths[2], 2);
}

// Others leave the table instead.
TEST(ScreenColumns, SqueezesNoNamesBesideAmounts) {
    constexpr double fewWords = 10 * letter;
    std::vector<Example> budget = {{"Item", "Rent", true, "Grants from the county council for youth work"}};
    // Checks each size from 2 to 25 columns. The first column says Rent in 87 rows and has a text
    // of 45 characters in 13, and must stay wider than 10 letters however many amounts stand
    // beside it.
    while (budget.size() < 25) {
        budget.push_back({"January 2025", "-52752.72", false});
        EXPECT_GT(tableOf(budget).ColumnsFor(narrowScreen * letter).widths[0], fewWords) << budget.size();
    }
}

TEST(ScreenColumns, KeepsTextsRatherThanNumbersThatMostRowsLack) {
    std::vector<Example> stays = {
        number, customer, {"Board", "half board"}, street, {"Telephone", "+47 398 7326"}};
    // Each of these twenty columns has a value in 13 of 100 rows. At least one of them has to
    // leave before the telephone numbers do.
    for (int night = 0; night < 20; night++) stays.push_back({"Minibar", "", false, "31.89"});
    const std::string below = namesBelow(stays, narrowScreen);
    EXPECT_EQ(below.find("Telephone"), below.npos);
    EXPECT_NE(below.find("Minibar"), below.npos);
}

TEST(ScreenColumns, KeepsShortMarksOnOneLine) {
    const std::vector<Example> files = {{"Mark", "F. 26, no. 2, p. 45"}, {"Title", sentences(2)}, city};
    const ScreenTable table = tableOf(files);
    // The mark has blanks at which it could break, but its column must be wide enough for the
    // whole text, even on a telephone and beside a title of 92 characters.
    EXPECT_GE(table.ColumnsFor(telephone * letter).widths[0], table.Usual()[0].need.whole);
}

// What stands below the rows is the end of a series, or who looks for a day reads another one.
TEST(ScreenColumns, KeepsSeriesWithoutGaps) {
    std::vector<Example> columns = {customer};
    // The customer has index 0, so the number of a day is also its index.
    for (int day = 1; day <= 31; day++)
        columns.push_back({(day % 2 ? "We " : "Fr ") + std::to_string(day), day % 3 ? "E/L" : "U"});
    for (const double window : {narrowScreen, telephone}) {
        const ScreenColumns layout = tableOf(columns).ColumnsFor(window * letter);
        // Partitioned means that no column with a width follows one without. As index 4 has a
        // width, the customer and days 1 to 4 all stand in the table.
        EXPECT_TRUE(std::ranges::is_partitioned(layout.widths, [](double width) { return width > 0; }));
        EXPECT_GT(layout.widths[4], 0) << window;
    }
}

// A value is missing here and there, and in March in each fourth row.
TEST(ScreenColumns, KeepsMonthsInTheirOrderWhereSomeValuesAreMissing) {
    std::vector<Example> accounts = {number, {"Name", "Electricity, gas and heating"}};
    // March is empty in rows 0, 4 and so on to 96, which makes 25. The other months are empty in
    // 10 rows, from 0 to 99 in steps of 11.
    for (int month = 1; month <= 24; month++)
        accounts.push_back({"Month " + std::to_string(month), "124497.62", false, "", month == 3 ? 4 : 11});
    const ScreenTable table = tableOf(accounts);
    const ScreenColumns columns = table.ColumnsFor(narrowScreen * letter);
    // Number and name come first, so index 4 is March. It must not leave ahead of its neighbours
    // for its additional gaps.
    EXPECT_GT(columns.widths[4], 0);
    EXPECT_TRUE(std::ranges::is_partitioned(columns.widths, [](double width) { return width > 0; }));
    // Skips number and name. The mark has to hold for all 24 months, March included.
    EXPECT_TRUE(std::all_of(table.Usual().begin() + 2, table.Usual().end(),
                            [](const ScreenColumn& month) { return month.hasPlaceBelow; }));
}

TEST(ScreenColumns, HasRoomForAllDaysOfAMonth) {
    constexpr double room = 78;
    std::vector<Example> columns = {{"Ward", "Intensive care"},
                                    {"Name", "Meyer-Lindenberg Sofia"},
                                    {"Grade", "Healthcare assistant"},
                                    {"Hours a week", "38.5"}};
    // Four columns about the person and 31 days make 35, for a window of 78 * 9 = 702.
    for (int day = 1; day <= 31; day++)
        columns.push_back({(day % 7 ? "Fr " : "We ") + std::to_string(day), "E/L"});
    EXPECT_FALSE(tableOf(columns).ColumnsFor(room * letter).HasRoomBelow());
}

TEST(ScreenColumns, StandsNamesOfTicksUpright) {
    std::vector<Example> dish = {customer};
    // Each name has 29 letters above a single x. Side by side, the 22 names would take 638 letters
    // where the window has 75.
    for (int tick = 0; tick < 22; tick++) dish.push_back({"Sulphur dioxide and sulphites", "x"});
    dish.push_back({"No", "x"});
    const ScreenTable table = tableOf(dish);
    const ScreenColumns columns = table.ColumnsFor(narrowScreen * letter);
    EXPECT_TRUE(columns.hasUprightNames);
    EXPECT_TRUE(table.WithUprightNames().back().HasUprightName()) << "Short names look like the others";
    EXPECT_FALSE(columns.HasRoomBelow());
    // Here the values are long themselves, so the names stay level even in the narrowest window.
    EXPECT_FALSE(tableOf({customer, street, city}).ColumnsFor(telephone * letter).hasUprightNames);
    // Both columns are copied, because the tables they come from end with this statement.
    const ScreenColumn longName = tableOf({{"Georgina Featherstonehaugh", "x"}}).WithUprightNames()[0],
                       longWord = tableOf({{"Featherstonehaugh", "x"}}).Usual()[0];
    // uprightLine counts letters, so it is multiplied before it is compared with a width. The
    // longest word, with 17 letters, must fit on one line.
    EXPECT_GE(longName.uprightLine * letter, longWord.need.name) << "Whole words";
}

}  // namespace reporting
