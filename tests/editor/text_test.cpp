/*
 * Checks how an editable text, its words, its scrolled view and its print plan behave. An editing
 * test builds its text with textOf(), changes it at the caret or selection, and compares the
 * result through content(), which puts the whole text on one line. Undo and redo run through many
 * of these tests, because marks and tags have to follow their lines through a change and back
 * again. The tests of words, the viewport and print plans work on plain lines or numbers, without
 * an EditableText. Each test builds its own objects, so the tests can run in any order.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <ctime>
#include <functional>
#include <random>
#include <set>

#include "editor/text/editable_text.h"
#include "editor/text/print_plan.h"
#include "editor/text/text_columns.h"
#include "editor/text/text_viewport.h"
#include "editor/text/text_words.h"

namespace {

// The caret is placed after loading, when there are lines for it to stand in. A column beyond the
// end of the line, such as {0, 99}, comes down to the end.
EditableText textOf(std::string_view content, TextPosition caret = {}) {
    EditableText text;
    text.rules.indentsNewLines = true;
    text.Load(content);
    text.MoveCaret(caret);
    return text;
}

// A line break shows as "|", so "a||b" is three lines with an empty one in the middle. Texts
// compared this way must not contain that character themselves.
std::string content(const EditableText& text) {
    return text.Lines().TextIn({{}, text.Lines().End()}, "|");
}

}  // namespace

// A break inserted on its own repeats the blanks of the line before it, tabs included. A break
// that comes with more text is taken as it stands, so "\r\ny" gives "y" without blanks. The last
// case mixes the kinds of break: \n, \n, \r\n and \r count as four, which makes five lines.
TEST(EditableText, IndentsNewLines) {
    struct {
        const char* before;
        const char* inserted;
        const char* after;
    } cases[] = {
        {"   x", "\r", "   x|   "},
        {"\t x", "\r\n", "\t x|\t "},
        {"   x", "\r\ny", "   x|y"},
        {"x", "a\n\nb\r\n\rc", "xa||b||c"},
    };
    for (auto [before, inserted, after] : cases) {
        EditableText text = textOf(before, {0, 99});
        text.Replace(inserted);
        EXPECT_EQ(content(text), after);
    }
}

// What doesn't fit is cut off and the rest still goes in. Replace() answers false only when
// nothing could be inserted.
TEST(EditableText, KeepsItsLimits) {
    EditableText text = textOf("abc", {0, 3});
    // The text stays below this number: with 6, "abc" takes "de" of "defg" and is full at five
    // characters.
    text.rules.longestText = 6;
    EXPECT_TRUE(text.Replace("defg"));
    EXPECT_EQ(content(text), "abcde");
    EXPECT_FALSE(text.Replace("f"));

    text = textOf("abcd", {0, 1});
    // A line may reach this number. Inserting "123" after "a" would give "a123bcd", and the cut
    // falls on the old end of the line, not on the inserted text.
    text.rules.longestLine = 5;
    text.Replace("123");
    EXPECT_EQ(content(text), "a123b");

    text = textOf("");
    text.rules.hasSeveralLines = false;
    text.rules.typedCase = TypedCase::upper;
    // A field of one line takes the text up to the first break, so "x" is dropped. The characters
    // are single bytes, and \xe9 has to become \xc9 just as t becomes T.
    text.Replace("\xe9t\xe9\r\nx");
    EXPECT_EQ(content(text), "\xc9T\xc9");
}

// Typing is undone by words: a word and the blank after it make one step, while a line break and
// the blanks that begin a line are steps of their own. Letters deleted one after the other are
// joined as well, so the two deletions at the end come back together.
TEST(EditableText, GoesBackAndForwardByWords) {
    EditableText text = textOf("old", {0, 3});
    text.Select({{0, 0}, {0, 3}});
    // One call for each character, as from the keyboard; a single call with the whole string would
    // be one step.
    for (char typed : std::string("x = 12\r  y = 3")) text.Replace(std::string(1, typed));
    text.DeleteBackward();
    text.DeleteBackward();
    std::vector<std::string> states;
    // Each state is noted before it is undone, so the list runs from the newest to the oldest and
    // doesn't contain "old".
    while (text.CanUndo()) {
        states.push_back(content(text));
        text.Undo();
    }
    EXPECT_EQ(states,
              (std::vector<std::string>{"x = 12|  y =", "x = 12|  y = 3", "x = 12|  y = ", "x = 12|  y ",
                                        "x = 12|  ", "x = 12|", "x = 12", "x = ", "x "}));
    EXPECT_EQ(content(text), "old");
    EXPECT_TRUE(text.Selection().IsEmpty());  // nothing is replaced by the next letter
    // Redo meets the same states in the opposite order, from "x " at the end of the list to the
    // newest at its start.
    for (std::size_t i = states.size(); i-- > 0;) {
        EXPECT_TRUE(text.Redo());
        EXPECT_EQ(content(text), states[i]);
    }
    EXPECT_FALSE(text.Redo());
    // This leaves a step that could be made again. Typing anything else has to drop it.
    text.Undo();
    text.Replace("z");
    EXPECT_FALSE(text.CanRedo());

    // Inserting several characters at once closes the step, so the letter typed after it is undone
    // alone.
    text.Replace("pasted");
    text.Replace("s");
    text.Undo();
    EXPECT_TRUE(content(text).ends_with("pasted"));
}

TEST(EditableText, BringsLinesBackWithTheirMarks) {
    EditableText text = textOf("a\n   b\nc\nd", {1, 0});
    for (std::size_t line : {1, 3}) text.Lines().SetMarks(line, breakpointMark);
    // Joins the texts of the marked lines, so that one comparison shows both which lines have
    // marks and their order.
    auto marked = [&] {
        std::string lines;
        for (std::size_t i = 0; i < text.Lines().Count(); i++)
            if (text.Lines()[i].marks) lines += text.Lines()[i].text;
        return lines;
    };
    text.Select({{0, 1}, {3, 0}});
    text.DeleteSelection();
    EXPECT_EQ(content(text), "ad");
    text.Undo();
    EXPECT_EQ(content(text), "a|   b|c|d");
    EXPECT_EQ(marked(), "   bd");
    text.Select({{0, 0}, {2, 0}});
    text.DeleteSelection();
    text.Lines().SetMarks(0, breakpointMark);  // set since then
    text.Undo();
    EXPECT_EQ(marked(), "   bcd");
}

// Each change is made, taken back, made again and taken back again.
TEST(EditableText, TakesChangesBackWithoutLosingMarks) {
    struct {
        const char* text;
        TextRange selected;
        std::function<void(EditableText&)> change;
    } cases[] = {
        {"total + price", {{0, 5}, {0, 5}}, [](EditableText& text) { text.Replace("\r"); }},
        {"total + price", {{0, 5}, {0, 5}}, [](EditableText& text) { text.Replace("a\r\nb\r\nc"); }},
        {"  total = 1\n  x = total", {}, [](EditableText& text) { text.ReplaceAll({"total"}, "sum"); }},
        {"a = total\nb", {}, [](EditableText& text) { text.ReplaceAll({"total"}, "1\r\nc"); }},
        {"a\nb\nc", {{0, 0}, {2, 1}}, [](EditableText& text) { text.Replace("d\r\ne"); }},
        {"a\nb\nc", {{0, 0}, {2, 1}}, [](EditableText& text) { text.Replace("d\r\ne\r\nf"); }},
        {"a\nb", {{0, 0}, {1, 1}}, [](EditableText& text) { text.ShiftLines(false); }},
    };
    for (const auto& [original, selected, change] : cases) {
        EditableText text = textOf(original);
        const std::size_t count = text.Lines().Count();
        for (std::size_t line = 0; line < count; line++) {
            text.Lines().SetMarks(line, breakpointMark);
            // The tags differ from line to line, so a line that comes back with its neighbour's
            // data is noticed, which equal marks alone wouldn't show.
            text.Lines().SetTag(line, std::uint32_t(line + 1));
        }
        text.Select(selected);
        change(text);
        const std::string changed = content(text);
        // The second round undoes what Redo() made, which has to record as much as the first
        // change did.
        for (int time = 0; time < 2; time++) {
            ASSERT_TRUE(text.Undo());
            // The loop below reads this many lines, so a wrong count ends the test here.
            ASSERT_EQ(text.Lines().Count(), count) << original;
            for (std::size_t line = 0; line < count; line++) {
                EXPECT_EQ(text.Lines()[line].marks, breakpointMark) << changed << ", line " << line;
                EXPECT_EQ(text.Lines()[line].tag, line + 1) << changed;
            }
            ASSERT_TRUE(text.Redo());
            EXPECT_EQ(content(text), changed);
        }
    }
}

// A line that undo or redo brings back has the marks it had when it was last in the text, not
// those it was first inserted with.
TEST(EditableText, BringsLinesBackWithTheirLatestMarks) {
    EditableText text = textOf("a\nwrong\nc", {0, 1});
    text.Replace("\r\nnew");
    text.Lines().SetMarks(1, breakpointMark);
    EXPECT_TRUE(text.Undo() && text.Redo());
    EXPECT_EQ(text.Lines()[1].marks, breakpointMark);

    text.Lines().SetMarks(2, errorMark);
    text.Lines().SetTag(2, 1);
    text.Select({{1, 0}, {3, 0}});
    text.DeleteSelection();
    // The line with the error is out of the text at this moment. Clearing has to reach it there
    // too, or undo would bring back an outdated error and its tag.
    text.ClearMarks(errorMark);  // there are other errors by now
    text.Undo();
    EXPECT_EQ(content(text), "a|new|wrong|c");
    EXPECT_EQ(text.Lines()[1].marks, breakpointMark);
    EXPECT_EQ(text.Lines()[2].marks, 0);
    EXPECT_FALSE(text.Lines().FindTag(1));
}

TEST(EditableText, ShiftsSelectedLines) {
    EditableText text = textOf("a\n\n b\nc");
    text.Select({{0, 1}, {3, 0}});
    text.ShiftLines(false);
    EXPECT_EQ(content(text), "   a||    b|c");
    text.ShiftLines(true);
    // The first shift left takes back the three blanks. The second finds one blank before "b" and
    // none before "a", and takes what there is.
    text.ShiftLines(true);
    EXPECT_EQ(content(text), "a||b|c");
    text.Undo();
    EXPECT_EQ(content(text), "a|| b|c");

    // What is typed next goes into the caret's line.
    text = textOf("    x = 1\ny", {0, 8});
    // Three of the four blanks go and the caret moves from column 8 to 5 with the text, so it
    // still stands before the "1".
    text.ShiftLines(true);
    text.Replace("2");
    EXPECT_EQ(content(text), " x = 21|y");
    // The first call takes the last blank, and the second has nothing left to take and says so.
    EXPECT_FALSE(text.ShiftLines(true) && text.ShiftLines(true));
    text.Replace("3");
    EXPECT_EQ(content(text), "x = 231|y");
}

TEST(EditableText, ShowsTabsUpToTheNextStop) {
    // Tab stops are three columns apart: "b" stands at 3, the next two tabs lead to 6 and 9, and
    // "c" stands at 9.
    const std::string line = "a\tb\t\tc";
    EXPECT_EQ(withBlanksForTabs(line), "a  b     c");
    for (std::size_t character = 0; character <= line.size(); character++)
        EXPECT_EQ(characterAt(line, shownColumn(line, character)), character);
    // The first tab covers columns 1 and 2, and a column within it belongs to the tab, not to the
    // character after it.
    EXPECT_EQ(characterAt(line, 2), 1u);

    EditableText text = textOf("\tx\ny");
    text.MoveCaret({0, 2});
    // The caret is shown at column 4, after a tab and a letter, so two blanks reach the stop at 6.
    EXPECT_TRUE(text.Indent());
    EXPECT_EQ(content(text), "\tx  |y");
    text.rules.indentsByTabs = true;
    EXPECT_TRUE(text.Indent());
    EXPECT_EQ(content(text), "\tx  \t|y");
    EXPECT_TRUE(text.ShiftLines(true));
    EXPECT_EQ(content(text), "x  \t|y");
}

TEST(EditableText, MarksStayWithTheirLines) {
    EditableText text = textOf("a\nb\nc", {1, 0});
    text.Lines().SetMarks(1, breakpointMark);
    text.Lines().SetTag(1, 7);
    // A break at the start of a line pushes the line down with its marks and tag; the new empty
    // line above gets none.
    text.Replace("\r");
    EXPECT_EQ(text.Lines()[2].marks, breakpointMark);
    EXPECT_EQ(text.Lines().FindTag(7), 2u);
    text.DeleteBackward();
    EXPECT_EQ(text.Lines()[1].marks, breakpointMark);

    text.MoveCaret({1, 1});
    // At the end of the line it is the other way round: the marks stay above and the new line
    // below has none.
    text.Replace("\r");
    EXPECT_EQ(text.Lines()[1].marks, breakpointMark);
    text.DeleteForward();
    EXPECT_EQ(content(text), "a|b|c");
}

TEST(EditableText, TakesBackTheDeletionOfALongText) {
    std::string long_text;
    for (int i = 0; i < 100'000; i++) long_text += "Print \"a line of a long macro\"\r\n";
    std::clock_t start = std::clock();
    EditableText text = textOf(long_text);
    text.SelectAll();
    EXPECT_TRUE(text.DeleteSelection());
    EXPECT_EQ(text.Lines().Count(), 1u);
    EXPECT_TRUE(text.Undo());
    EXPECT_EQ(text.Lines().Count(), 100'001u);
    EXPECT_EQ(text.Lines().Length(), long_text.size());
    EXPECT_EQ(text.Lines().OffsetOf(text.Lines().PositionAt(2'000'001)), 2'000'001u);
    EXPECT_LT(std::clock() - start, 5 * CLOCKS_PER_SEC);
}

// The search doesn't go on from the other end of the text: backward it finds the matches at 2 and
// 0 and then fails.
TEST(EditableText, FindsInBothDirections) {
    EditableText text = textOf("abab\nxAB", {0, 4});
    EXPECT_TRUE(text.Find({"ab", false, true}));
    EXPECT_EQ(text.Caret(), (TextPosition{0, 2}));
    EXPECT_TRUE(text.Find({"ab", false, true}));
    EXPECT_EQ(text.Caret(), (TextPosition{0, 0}));
    EXPECT_FALSE(text.Find({"ab", false, true}));

    text.MoveCaret({0, 3});
    // From column 3 on there is only "AB", which doesn't match when case counts.
    EXPECT_FALSE(text.Find({"ab", true, false}));
    EXPECT_TRUE(text.Find({"ab", false, false}));
    EXPECT_EQ(text.Selection(), (TextRange{{1, 1}, {1, 3}}));
    EXPECT_FALSE(text.Find({"", false, false}));
}

TEST(EditableText, ReplacesAllInOneStep) {
    struct {
        TextSearch search;
        TextPosition caret;
        const char* replacement;
        const char* after;
        TextRange selection;
    } cases[] = {
        {{"an", false, false}, {0, 1}, "bank", "an bank|x bankK|end", {{1, 2}, {1, 6}}},
        {{"AN", true, false}, {0, 0}, "", "an an|x K|end", {{1, 2}, {1, 2}}},
        {{"an", false, true}, {1, 4}, "b", "b b|x bK|end", {{0, 0}, {0, 1}}},
        {{"none", false, false}, {0, 0}, "b", "an an|x ANK|end", {{0, 0}, {0, 0}}},
    };
    // Replacing starts at the caret and goes one way, so the first case leaves the "an" at column
    // 0 alone. The "an" within an inserted "bank" isn't replaced again. The last replacement made
    // stays selected, which is the topmost one when going backward.
    for (const auto& [search, caret, replacement, after, selection] : cases) {
        EditableText text = textOf("an an\nx ANK\nend", caret);
        text.Lines().SetMarks(0, breakpointMark);
        int changes = 0;
        text.onChange = [&] { changes++; };
        bool isFound = text.ReplaceAll(search, replacement) > 0;
        EXPECT_EQ(content(text), after);
        EXPECT_EQ(text.Selection(), selection) << after;
        // However many places are replaced, the change is reported once, and not at all if nothing
        // was found.
        EXPECT_EQ(changes, isFound);
        if (isFound) text.Undo();
        EXPECT_EQ(content(text), "an an|x ANK|end");
        EXPECT_EQ(text.Lines()[0].marks, breakpointMark);
    }
}

TEST(TextWords, DividesAtPunctuationAndBlanks) {
    // Both texts have their words at the same columns, so tabs must divide words just as blanks
    // do.
    for (const char* text : {" total_1 = Left$(s\xe4tze, 2)", "\ttotal_1\t=\tLeft$(s\xe4tze, 2)"}) {
        TextLines lines;
        lines.Insert({}, {text});
        EXPECT_EQ(wordAt(lines, {0, 4}), "total_1");
        EXPECT_EQ(wordAt(lines, {0, 19}), "s\xe4tze");
        EXPECT_EQ(wordAt(lines, {0, 9}), "=");
        // The range takes in the blank after the word, unlike wordAt().
        EXPECT_EQ(wordRangeAt(lines, {0, 3}), (TextRange{{0, 1}, {0, 9}}));
        EXPECT_EQ(columnOfPreviousWord(lines[0].text, 11), 9u);
        EXPECT_EQ(columnOfPreviousWord(lines[0].text, 9), 1u);
        EXPECT_EQ(columnOfNextWord(lines[0].text, 1), 9u);
    }
}

// Whole lines come and go in any order, with undo and redo between them.
TEST(TextViewport, MovesByPagesAndKeepsARowFree) {
    TextLines lines;
    lines.Insert({}, std::vector<std::string>(100));
    TextViewport viewport;
    viewport.Resize(200, 105, 10, 10);
    // A row that is only partly visible counts: 105 / 10 gives 11.
    EXPECT_EQ(viewport.rows, 11u);
    viewport.ScrollTo(lines, 10, 0);
    EXPECT_EQ(movedCaret(lines, viewport, {15, 0}, CaretMove::pageUp).line, 5u);
    EXPECT_EQ(viewport.firstLine, 0u);
    EXPECT_EQ(movedCaret(lines, viewport, {5, 0}, CaretMove::pageUp).line, 0u);

    viewport.Resize(200, 200, 10, 10);
    viewport.BringIntoView(lines, {19, 0});
    EXPECT_EQ(viewport.firstLine, 1u);
    EXPECT_EQ(movedCaret(lines, viewport, {60, 0}, CaretMove::up).line, 19u);
}

TEST(TextViewport, ShowsTheTextBeforeTheCaret) {
    TextLines lines;
    lines.Insert({}, {std::string(200, 'x'), "short", std::string(90, 'x')});
    TextViewport viewport;
    viewport.Resize(500, 100, 10, 10);
    const struct {
        TextPosition caret;
        std::size_t firstColumn;
    } moves[] = {{{0, 200}, 151}, {{1, 5}, 0},   {{0, 100}, 51}, {{0, 52}, 51},
                 {{0, 51}, 27},   {{0, 28}, 27}, {{2, 27}, 0}};
    // The view is 50 columns wide and keeps its place between moves, so their order matters.
    // Column 200 comes to the right edge, 200 - 49 = 151. Column 52 is in view and moves nothing,
    // while 51 would be the first column shown, so the view goes back to 27 to show text before
    // it.
    for (const auto& [caret, firstColumn] : moves) {
        viewport.BringIntoView(lines, caret);
        EXPECT_EQ(viewport.firstColumn, firstColumn) << caret.line << ", " << caret.column;
    }
}

TEST(PrintPlan, TakesPagesOrTheSelectedLines) {
    const struct {
        PrintPlan plan;
        std::size_t first, end, pages;
    } cases[] = {
        {planAll(100, 40), 0, 100, 3},
        {planPages(100, 40, 3, 3), 80, 100, 1},
        {planPages(100, 40, 2, 9), 40, 100, 2},
        {planPages(100, 40, 8, 9), 100, 100, 0},
        {planSelection({{3, 4}, {5, 0}}, 40), 3, 5, 1},
        {planSelection({{3, 4}, {5, 1}}, 40), 3, 6, 1},
    };
    for (const auto& [plan, first, end, pages] : cases) {
        EXPECT_EQ(plan.firstLine, first);
        EXPECT_EQ(plan.endLine, end);
        EXPECT_EQ(plan.PageCount(), pages);
    }
}
