/*
 * Checks how texts are laid out in lines and pages, which pages of a drawing are printed, and how
 * a page setup is kept as text. A measure with fixed sizes replaces real fonts, so each expected
 * break can be worked out by hand. Texts go into a PrintList in reading order, and its pages hold
 * the placed items in the same order, which is why the tests address them by index.
 */
#include "designeragent/print/print_list.h"

#include <gtest/gtest.h>

#include "designeragent/print/drawn_parts.h"
#include "designeragent/print/page_setup.h"
#include "reporting/universe/join_text.h"

namespace {

// Each character is 10 wide whatever the font, and a line is twice the font size high: 20 for size
// 10, 24 for size 12.
struct TenByTwenty : PrintMeasure {
    int WidthOf(const std::string& text, PrintFont) const override { return int(text.size()) * 10; }
    int HeightOf(PrintFont font) const override { return font.size * 2; }
};

std::vector<std::string> textsOn(const std::vector<PrintItem>& page) {
    std::vector<std::string> texts;
    for (const PrintItem& item : page) texts.push_back(item.text);
    return texts;
}

}  // namespace

TEST(PrintList, BreaksLinesAndPages) {
    TenByTwenty measure;
    // Text starts 20 from the left, so 80 leaves 60 for six characters.
    PrintList list(measure, 20 + 60, 90);  // six characters in each of three lines
    EXPECT_TRUE(list.IsEmpty());
    list.AddText({.text = "sixsix"});
    list.AddText({.text = "sevens7"});
    // "\r\n" is one line break, not two. With "sevens7" broken after six characters, the three
    // texts give five lines, three on the first page and two on the second.
    list.AddText({.text = "one\r\ntwo"});
    ASSERT_EQ(list.Pages().size(), 2u);
    EXPECT_EQ(textsOn(list.Pages()[0]), (std::vector<std::string>{"sixsix", "sevens", "7"}));
    EXPECT_EQ(textsOn(list.Pages()[1]), (std::vector<std::string>{"one", "two"}));
    EXPECT_EQ(list.Pages()[1][0].top, 0);
}

TEST(PrintList, BreaksLinesBetweenWords) {
    TenByTwenty measure;
    PrintList list(measure, 20 + 60, 1000);
    // "one two" has seven characters and breaks at the space. Of the two spaces after "three" one
    // goes with the break and one stays. "fourteen" is longer than a line, so it is cut after six
    // characters, and "x" still fits behind the rest.
    list.AddText({.text = "one two three  fourteen x"});
    EXPECT_EQ(textsOn(list.Pages()[0]), (std::vector<std::string>{"one", "two", "three ", "fourte", "en x"}));
}

TEST(PrintList, PutsAValueBesideItsLabel) {
    TenByTwenty measure;
    PrintList list(measure, 10000, 1000);
    list.AddText({.text = "Name:", .indent = 2, .endsLine = false});
    list.AddText({.text = "Shop", .indent = 20});
    list.AddText({.text = "below"});
    // The reference sees items added later only because everything fits on this one page.
    const std::vector<PrintItem>& items = list.Pages()[0];
    EXPECT_EQ(items[0].top, items[1].top);
    // An indent step is 160 wide, counted from the left edge of 20.
    EXPECT_EQ(items[1].left, 20 + 20 * 160);
    EXPECT_GT(items[2].top, items[1].top);

    // These 200 characters reach from 20 + 10 * 160 = 1620 to 3620, past the 3220 where the next
    // text would begin, so that one moves to a new line.
    list.AddText({.text = std::string(200, 'n'), .indent = 10, .endsLine = false});
    list.AddText({.text = "Too near", .indent = 20});
    EXPECT_GT(items[4].top, items[3].top);
    list.AddText({.text = "Class:", .endsLine = false});
    list.AddText({.text = "Larger", .indent = 20, .style = PrintStyle::bold, .size = 12});
    list.AddText({.text = "below"});
    // Texts of different size on one line stand on the same bottom, and the next line starts below
    // the larger one.
    EXPECT_EQ(items[5].bottom, items[6].bottom);
    EXPECT_GE(items[7].top, items[6].bottom);
}

TEST(PrintList, KeepsTitlesWithWhatFollows) {
    TenByTwenty measure;
    PrintList list(measure, 10000, 150);
    list.AddText({.text = "one"});
    list.AddText({.text = "two"});
    // The title itself would still fit below the two lines, but too little room would be left for
    // what follows it.
    list.AddText({.text = "Title", .style = PrintStyle::title, .size = 10});
    EXPECT_EQ(textsOn(list.Pages().back()), (std::vector<std::string>{"Title"}));

    PrintList entries(measure, 10000, 3 * 30);
    entries.AddText({.text = "one"});
    entries.AddText({.text = "two"});
    // Entry would fit as the third line, but it asks for one more line below it and so takes that
    // line along to the next page.
    entries.AddText({.text = "Entry", .linesBelow = 1});
    entries.AddText({.text = "its first line"});
    EXPECT_EQ(textsOn(entries.Pages().back()), (std::vector<std::string>{"Entry", "its first line"}));

    PrintList groups(measure, 10000, 3 * 30);
    auto add = [&](int lines) {
        groups.KeepTogether([&] {
            for (int line = 1; line <= lines; line++) groups.AddText({.text = std::to_string(line)});
        });
    };
    // Pages have three lines. 2 + 1 fill the first, 1 stays alone because the group of 3 needs a
    // whole page, and 4 are split into 3 + 1.
    for (int lines : {2, 1, 1, 3, 4}) add(lines);  // the last one has no page that it fits on
    std::vector<std::size_t> counts;
    for (const auto& page : groups.Pages()) counts.push_back(page.size());
    EXPECT_EQ(counts, (std::vector<std::size_t>{3, 1, 3, 3, 1}));
}

TEST(DrawnParts, LeaveOutEmptyPages) {
    reporting::Universe universe;
    DesignerSettings settings;
    auto add = [&](const char* name, reporting::GridPoint place) {
        universe.Tables().Add({.name = name, .columns = {{"id"}}, .place = place});
    };
    PageSetup paper;
    const int across = paper.ContentWidth() / DrawingPages::unitLength / int(settings.gridUnit);
    const int down = paper.ContentHeight() / DrawingPages::unitLength / int(settings.gridUnit);
    add("one", {1, 1});
    // Three pages to the right and two down, so the drawing spans 4 * 3 = 12 pages, of which only
    // the two with a table count at first.
    add("far", {3 * across + 5, 2 * down + 5});
    auto count = [&] {
        auto width = [](std::string_view text) { return int(text.size()) * 6; };
        return drawnParts(StructureDrawing(universe, settings, width), paper).size();
    };
    EXPECT_EQ(count(), 2u);
    universe.Joins().Add(reporting::makeJoin(universe, "one.id=far.id"));
    EXPECT_GT(count(), 3u);  // the line leads over others
    EXPECT_LT(count(), 12u);
}

TEST(PageSetup, IsKeptAsTextAndNeverTooSmall) {
    PageSetup letter{12240, 15840, 720, 720, 720, 720};
    EXPECT_EQ(PageSetup::FromText(letter.ToText(), {}), letter);
    // Texts that are empty, too short or give no usable page are dropped whole: the second
    // argument comes back, not a mixture.
    for (const char* text :
         {"", "12240 15840", "100 100 0 0 0 0", "11906 16838 9000 0 9000 0", "-5 1 2 3 4 5"})
        EXPECT_EQ(PageSetup::FromText(text, letter), letter) << text;

    // A drawing a little wider than a page needs two side by side.
    int width = letter.ContentWidth() / DrawingPages::unitLength;
    // The division rounded down, so this width still fits and one unit more doesn't.
    EXPECT_EQ(DrawingPages(letter, width, 10).Count(), 1);
    EXPECT_EQ(DrawingPages(letter, width + 1, 10).across, 2);
    // Even an empty drawing has one page.
    EXPECT_EQ(DrawingPages(letter, 0, 0).Count(), 1);
}
