/*
 * Checks how the text of a dialog is split into statements, read, and changed in place. A block
 * must give back its text byte for byte, and a change may alter just the argument or statement it
 * is meant for, with odd spacing, comments and continued lines kept. The tests compare whole
 * sources for this, so a lost blank or line end counts as a failure.
 */
#include "editor/dialog_editor/dialog_block.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

// Nine lines of text but eight entries, because the ListBox goes on behind its underscore. The
// tests use these indexes: 0 is the dialog, 2 the Text, 3 the TextBox, 4 the ListBox, 6 the
// OKButton.
constexpr const char* written =
    "  Begin Dialog Order 10, 20, 200, 100, \"Order\", .Check ' the window\r\n"
    "' a comment\r\n"
    "\tText 8, top, 44, 8, \"&Say \"\"now\"\", please:\"  ' here\r\n"
    "  TextBox NoEcho 54 , 24, Width(1, 2), 12, .secret\r\n"
    "  ListBox 8, 40, _\r\n"
    "     80, 30, items, .chosen\r\n"
    "  Unknown 1, 2\r\n"
    "  OKButton 8,80,40,14\r\n"
    "  End Dialog\r\n";

// Compares by index, so it suits changes that keep the number of lines. A line removed at the end
// would go unnoticed, and an inserted one would report those behind it as well.
std::string changedLines(const std::string& before, const std::string& after) {
    std::string changes;
    DialogBlock left(before), right(after);
    for (std::size_t i = 0; i < right.Lines().size(); i++)
        if (i >= left.Lines().size() || left.Lines()[i].Source() != right.Lines()[i].Source())
            changes += right.Lines()[i].Source();
    return changes;
}

TEST(DialogBlockTest, ReadsWhatStandsInItsLines) {
    DialogBlock block(written);
    EXPECT_EQ(block.Text(), written);
    ASSERT_EQ(block.Lines().size(), 8u);
    const DialogLine& dialog = block.Lines()[0];
    EXPECT_EQ(dialog.Name(), "Order");
    EXPECT_EQ(dialog.Number(Measure::width), 200);
    EXPECT_EQ(dialog.Text(), "Order");
    const DialogLine& text = block.Lines()[2];
    EXPECT_EQ(text.Text(), "&Say \"now\", please:");
    // `top` is an expression. It has no number, but it still takes its place, so the width behind
    // it is read as 44.
    EXPECT_EQ(text.Number(Measure::y), std::nullopt);
    EXPECT_EQ(text.Number(Measure::width), 44);
    EXPECT_EQ(block.Lines()[3].Name(), "secret");
    EXPECT_EQ(block.Lines()[4].Number(Measure::height), 30);
    // `items` names an array, which is no text that could be shown.
    EXPECT_EQ(block.Lines()[4].Text(), std::nullopt);
    EXPECT_FALSE(block.Lines()[1].Kind() || block.Lines()[5].Kind());
}

TEST(DialogBlockTest, AChangeTouchesOnlyItsPlace) {
    struct Case {
        std::size_t line;
        std::function<bool(DialogLine&)> change;
        const char* expected;
    };
    // A number is replaced without touching the uneven blanks around it, and a name is appended
    // where there was none. Setting y of the Text fails, as `top` is an expression, so that case
    // expects no changed line. A new kind keeps place and name, expressions included, and brings
    // the text that a CheckBox needs.
    const Case cases[] = {
        {6, [](DialogLine& line) { return line.SetNumber(Measure::x, 12); }, "  OKButton 12,80,40,14\r\n"},
        {6, [](DialogLine& line) { return line.SetName("fine"), true; }, "  OKButton 8,80,40,14, .fine\r\n"},
        {2, [](DialogLine& line) { return !line.SetNumber(Measure::y, 3); }, ""},
        {2, [](DialogLine& line) { return line.SetText("a \"b\""); },
         "\tText 8, top, 44, 8, \"a \"\"b\"\"\"  ' here\r\n"},
        {3, [](DialogLine& line) { return line.SetName("secret2"), true; },
         "  TextBox NoEcho 54 , 24, Width(1, 2), 12, .secret2\r\n"},
        {3, [](DialogLine& line) { return line.SetKind(*findControlKind("CheckBox")); },
         "  CheckBox 54 , 24, Width(1, 2), 12, \"Check box\", .secret\r\n"},
        {4, [](DialogLine& line) { return line.SetNumber(Measure::width, 90); },
         "  ListBox 8, 40, _\r\n     90, 30, items, .chosen\r\n"},
        {0, [](DialogLine& line) { return line.SetNumber(Measure::height, 7) && line.SetText("New"); },
         "  Begin Dialog Order 10, 20, 200, 7, \"New\", .Check ' the window\r\n"},
        {0, [](DialogLine& line) { return line.SetFunction("Other"), true; },
         "  Begin Dialog Order 10, 20, 200, 100, \"Order\", .Other ' the window\r\n"},
    };
    for (const Case& expected : cases) {
        // A fresh block for each case, so that no change builds on an earlier one.
        DialogBlock block(written);
        EXPECT_TRUE(expected.change(block.Lines()[expected.line])) << expected.expected;
        EXPECT_EQ(changedLines(written, block.Text()), expected.expected);
    }
}

TEST(DialogBlockTest, KnowsTextsFromExpressions) {
    // Literals and character 9 can be joined with & or + into a known text; one variable among
    // them makes the whole unknown. Quotes and plus signs in a comment behind a continuation count
    // for nothing, while an underscore within quotes is part of the text.
    const std::pair<const char*, std::optional<std::string>> cases[] = {
        {"\"\"", ""},
        {"\"a \"\"b\"\"\"", "a \"b\""},
        {"\"a\" & chr( 9 ) & \"\"", "a\t"},
        {"\"a\" + b", std::nullopt},
        {"\"a\" + b + \"c\"", std::nullopt},
        {"\"a\" + Chr$(9)", std::nullopt},
        {"\"a\" + Chr$(9) + _\r\n    \"b\" _\n + Chr$(9) + \"c _\"", "a\tb\tc _"},
        {"\"a\" + _ ' the \"first\", + 1\n Chr$(9) _ 'x\n + \"b\"", "a\tb"},
        {"a", std::nullopt},
    };
    for (const auto& [written, text] : cases)
        EXPECT_EQ(DialogLine("ListBox 1, 1, 9, 9, " + std::string(written) + ", .a").Text(), text) << written;
}

// Statements that lines alone don't tell apart.
TEST(DialogBlockTest, KnowsWhereStatementsEnd) {
    struct Case {
        const char* lines;
        std::vector<std::string> names;
    };
    // A colon parts statements except within quotes or comments, so the Rem line yields neither a
    // nor b. An underscore at the end of a comment line continues nothing, but one in front of a
    // comment does. Empty statements between colons are no controls.
    const Case cases[] = {
        {"TextBox 1, 1, 9, 9, .a: TextBox 1, 1, 9, 9, .b\n", {"a", "b"}},
        {"CheckBox 1, 1, 9, 9, \"a: b\", .a :CheckBox 1, 1, 9, 9, \"'\", .b ' c: .d\n", {"a", "b"}},
        {"Rem TextBox 1, 1, 9, 9, .a: TextBox 1, 1, 9, 9, .b\nTextBox 1, 1, 9, 9, .c\n", {"c"}},
        {"' \"quoted _\nTextBox 1, 1, 9, 9, .a\n", {"a"}},
        {"TextBox 1, 1, _ ' \"here\n  9, 9, _\n .a\n", {"a"}},
        {"TextBox F(1, \")\"), 1, 9, 9, .a\n: :TextBox 1, 1, 9, 9, .b:\n", {"a", "b"}},
        {"CheckBox 1, 1, 9, 9, \"_\", .a\nCheckBox 1, 1, 9, 9, a_, .b", {"a", "b"}},
    };
    for (const Case& expected : cases) {
        DialogBlock block("Begin Dialog D 50, 50\n" + std::string(expected.lines));
        EXPECT_EQ(block.Text(), "Begin Dialog D 50, 50\n" + std::string(expected.lines));
        std::vector<std::string> names;
        // Id 0 is the dialog itself, whose name isn't wanted here.
        for (const DialogLine& line : block.Lines())
            if (line.id && line.Kind()) names.push_back(line.Name());
        EXPECT_EQ(names, expected.names) << expected.lines;
    }
}

TEST(DialogBlockTest, ControlsOnOneLineChangeByThemselves) {
    // Index 1 is the OKButton and 2 the TextBox, although they share a line. The comment behind
    // them belongs to the second.
    const std::string head = "Begin Dialog D 50, 50\n",
                      line = "  OKButton 1, 1, 9, 9: TextBox 1, 1, 9, 9, .b ' c\n";
    auto changed = [&](const std::function<void(DialogBlock&)>& change) {
        DialogBlock block(head + line + "End Dialog\n");
        change(block);
        // Cutting by the length of the head works because none of these changes touches the
        // dialog's own line.
        return block.Text().substr(head.size());
    };
    EXPECT_EQ(changed([](DialogBlock& block) { block.Lines()[1].SetName("a"); }),
              "  OKButton 1, 1, 9, 9, .a: TextBox 1, 1, 9, 9, .b ' c\nEnd Dialog\n");
    // The second control moves up to the indentation of the first, and the colon goes. Removing
    // the second instead takes its comment along.
    EXPECT_EQ(changed([](DialogBlock& block) { block.Remove(1); }),
              "  TextBox 1, 1, 9, 9, .b ' c\nEnd Dialog\n");
    EXPECT_EQ(changed([](DialogBlock& block) { block.Remove(2); }), "  OKButton 1, 1, 9, 9\nEnd Dialog\n");
    // Inserting between the two breaks their line into three, each with the same indentation.
    // Inserting at 3, behind both, leaves the shared line whole.
    EXPECT_EQ(changed([](DialogBlock& block) { block.Insert(2, "Text 1, 1, 9, 9, \"\""); }),
              "  OKButton 1, 1, 9, 9\n  Text 1, 1, 9, 9, \"\"\n  TextBox 1, 1, 9, 9, .b ' c\nEnd Dialog\n");
    EXPECT_EQ(changed([](DialogBlock& block) { block.Insert(3, "Text 1, 1, 9, 9, \"\""); }),
              line + "  Text 1, 1, 9, 9, \"\"\nEnd Dialog\n");
}

}  // namespace
