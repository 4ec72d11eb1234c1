/*
 * Checks how the editor finds the dialog definition around the caret, puts an edited one back,
 * names new ones and encodes them for transfer. findDialogDefinition selects what it finds or
 * moves the caret to the start of its line, and putDialog writes to that place, so the tests call
 * them in this order. Lines and columns of TextPosition count from 0.
 */
#include "editor/documents/dialog_blocks.h"

#include <gtest/gtest.h>

#include "editor/documents/dialog_contents.h"

// Dialog Two has no End Dialog, and the spelling and spacing of the keywords vary on purpose of
// the search, which must accept both.
static constexpr const char* source = R"(Sub Main
  Begin Dialog One 10, 20
    OkButton 1, 2, 3, 4
  End Dialog
  x = 1
End Sub
Sub Other
  y = 1
  BEGIN  DIALOG Two 10, 20
End Sub
)";

// What is found consists of whole lines with their indent, and its line ends are CR LF although
// the source has LF.
static const std::string block = "  Begin Dialog One 10, 20\r\n    OkButton 1, 2, 3, 4\r\n  End Dialog\r\n";

TEST(DialogBlocks, AreFoundAroundTheCaret) {
    const struct {
        TextPosition caret;
        bool isFound;
    } cases[] = {{{0, 0}, false}, {{1, 3}, true},  {{2, 0}, true},  {{3, 9}, true}, {{4, 0}, false},
                 {{5, 0}, false}, {{6, 0}, false}, {{7, 2}, false}, {{8, 0}, false}};
    for (auto [caret, isFound] : cases) {
        EditableText text;
        text.Load(source);
        text.MoveCaret(caret);
        EXPECT_EQ(findDialogDefinition(text), isFound ? block : "") << caret.line;
        if (isFound) {
            EXPECT_EQ(findDialogDefinition(text), block);  // now it is selected
        } else {
            EXPECT_EQ(text.Caret(), (TextPosition{caret.line, 0}));
        }
    }
}

TEST(DialogBlocks, EndBeforeTheNextOneBegins) {
    EditableText text;
    text.Load("Begin Dialog One 1, 1\nOKButton 1, 1, 1, 1\nBegin Dialog Two 2, 2\nEnd Dialog\nx = 1\n");
    const std::string two = "Begin Dialog Two 2, 2\r\nEnd Dialog\r\n";
    for (const auto& [line, unfinished, found] :
         {std::tuple(1, "Begin Dialog One 1, 1", ""), {2, "", two.c_str()}, {4, "", ""}}) {
        text.MoveCaret({std::size_t(line), 0});
        EXPECT_EQ(unfinishedDialogAt(text), unfinished) << line;
        EXPECT_EQ(findDialogDefinition(text), found) << line;
    }
}

TEST(DialogBlocks, GoAboveTheLineOfTheCaretWithItsIndent) {
    const struct {
        std::size_t caret;
        const char* after;
    } cases[] = {
        {0, "Begin Dialog A 1, 1|End Dialog|Sub Main|  x = 1|End Sub"},
        {1, "Sub Main|  Begin Dialog A 1, 1|  End Dialog|  x = 1|End Sub"},
    };
    for (auto [caret, after] : cases) {
        EditableText text;
        text.Load("Sub Main\n  x = 1\nEnd Sub");
        text.MoveCaret({caret, 3});
        // There is no dialog to find, so this moves the caret from column 3 to the start of the
        // line, where putDialog inserts.
        findDialogDefinition(text);
        putDialog(text, "Begin Dialog A 1, 1\r\nEnd Dialog\r\n");
        EXPECT_EQ(text.Lines().TextIn({{}, text.Lines().End()}, "|"), after);
    }
}

TEST(DialogBlocks, AreReplacedAgainAndAgain) {
    EditableText text;
    text.Load(source);
    text.MoveCaret({2, 0});
    findDialogDefinition(text);
    putDialog(text, "Begin Dialog A 1, 1\r\nText 1, 1, 1, 1, \"a\"\r\nOkButton 1, 1, 1, 1\r\nEnd Dialog\r\n");
    // The first putDialog has to leave its whole block selected, or lines of dialog A would remain
    // beside dialog B.
    putDialog(text, "Begin Dialog B 1, 1\r\nEnd Dialog\r\n");
    EXPECT_EQ(text.Lines().TextIn({{}, {4, 0}}, "|"), "Sub Main|  Begin Dialog B 1, 1|  End Dialog|  x = 1|");
}

TEST(DialogBlocks, HaveDifferentNames) {
    EditableText text;
    text.Load(source);
    EXPECT_EQ(nameForNewDialog(text.Lines()), "UserDialog");
    // Names are compared without regard to case, so "userdialog" takes the first name and
    // UserDialog2 the second.
    text.Load("begin dialog userdialog 1, 1\nend dialog\nBegin Dialog UserDialog2 1, 1\nEnd Dialog\n");
    EXPECT_EQ(nameForNewDialog(text.Lines()), "UserDialog3");
}

TEST(DialogBlocks, TravelWithTheFontOfTheEditor) {
    DialogContents sent{.fontSize = 8, .fontName = "Sans", .wordUnits = 16, .text = "x"};
    std::string data = sent.Encode();
    EXPECT_EQ(data.size(), 219u);
    // The length is given because the text contains zero bytes, at which a plain literal would
    // end.
    EXPECT_EQ(data.substr(0, 5), std::string("\x00\x20\x01\x00\x08", 5));
    EXPECT_EQ(data.substr(208, 5), std::string("\x10\0\0\0x", 5));
    std::optional<DialogContents> received = DialogContents::Decode(data);
    ASSERT_TRUE(received);
    EXPECT_EQ(received->fontName + received->text, "Sansx");
    // One changed byte near the beginning is enough for Decode to refuse the data, as it does with
    // data that is too short.
    data[2] = 2;
    EXPECT_FALSE(DialogContents::Decode(data));
    EXPECT_FALSE(DialogContents::Decode("short"));
    EXPECT_EQ(decodeDialogText(encodeDialogText(block)), block);
}
