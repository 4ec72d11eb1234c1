#include "editor/documents/dialog_blocks.h"

#include <gtest/gtest.h>

#include "editor/documents/dialog_contents.h"
#include "editor/documents/drawn_dialog.h"
#include "editor/documents/number_constants.h"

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

TEST(DialogBlocks, GoIntoAProcedureWhereTheyCompile) {
    const struct {
        const char* before;
        const char* after;
    } cases[] = {
        {"Type T\n  a As Long\nEnd Type\nSub Other\nEnd Sub\nSub Main\n  x = 1\nEnd Sub",
         "Type T|  a As Long|End Type|Sub Other|End Sub|Sub Main|  Begin Dialog A 1, 1|  End Dialog|  x = "
         "1|End Sub"},
        {"Begin Dialog 2, 2\nEnd Dialog\n", "Begin Dialog A 1, 1|End Dialog|"},  // of an included file
        {"Function F(a, _ ' first\n    b)\nEnd Function\n",
         "Function F(a, _ ' first|    b)|    Begin Dialog A 1, 1|    End Dialog|End Function|"},
    };
    for (auto [before, after] : cases) {
        EditableText text;
        text.Load(before);
        findDialogDefinition(text);
        DrawnDialog dialog{.place = DialogPlace(text), .block = "Begin Dialog A 1, 1\r\nEnd Dialog\r\n"};
        putDialog(text, dialog);
        EXPECT_EQ(text.Lines().TextIn({{}, text.Lines().End()}, "|"), after);
    }
}

TEST(DialogBlocks, AreReplacedAgainAndAgain) {
    EditableText text;
    text.Load(source);
    text.MoveCaret({2, 0});
    findDialogDefinition(text);
    replaceDialogDefinition(
        text, "Begin Dialog A 1, 1\r\nText 1, 1, 1, 1, \"a\"\r\nOkButton 1, 1, 1, 1\r\nEnd Dialog\r\n");
    replaceDialogDefinition(text, "Begin Dialog B 1, 1\r\nEnd Dialog\r\n");
    EXPECT_EQ(text.Lines().TextIn({{}, {4, 0}}, "|"), "Sub Main|Begin Dialog B 1, 1|End Dialog|  x = 1|");
}

// A procedure for each letter, with a dialog of the same name: "B+" has another button.
static std::string macroWithDialogs(std::string_view letters) {
    std::string macro;
    for (std::size_t i = 0; i < letters.size(); i++) {
        if (letters[i] == '+') continue;
        const bool isChanged = letters.substr(i + 1).starts_with('+');
        macro += std::string("Sub ") + letters[i] + "\n  Begin Dialog Card 9, 9\n" +
                 (isChanged ? "    OKButton 1, 1, 1, 1\n" : "") + "  End Dialog\nEnd Sub\n";
    }
    return macro;
}

TEST(DialogBlocks, ReplaceNoOtherOfTheSameNameWhateverOthersChange) {
    static constexpr const char* drawn = "  Begin Dialog Card 8, 8\r\n  End Dialog\r\n";
    const struct {
        const char *before, *after;
        std::size_t replaced;  // the procedure of `after` whose dialog was drawn; more: none
    } cases[] = {{"ABC", "ABC", 1}, {"ABC", "AC", 9},  {"ABC", "BA", 0},   {"ABC", "CXAB", 3},
                 {"ABC", "AXC", 1}, {"ABC", "A", 9},   {"ABC", "AB+C", 1}, {"AB+C", "AC+", 9},
                 {"ABC", "B+", 0},  {"ABC", "AX+C", 9}};
    for (const auto& [before, after, replaced] : cases) {
        SCOPED_TRACE(std::string(before) + " " + after);
        EditableText text;
        text.Load(macroWithDialogs(before));
        while (text.Lines()[text.Caret().line].text != "Sub B") text.MoveCaret({text.Caret().line + 1, 0});
        text.MoveCaret({text.Caret().line + 1, 0});
        findDialogDefinition(text);
        DrawnDialog dialog{.place = DialogPlace(text), .block = drawn};
        text.Follow(macroWithDialogs(after) + "Sub Main\nEnd Sub\n");
        const std::vector<WrittenDialog> present = dialogsNamed(text.Lines(), "card");
        putDialog(text, dialog);
        const std::vector<WrittenDialog> now = dialogsNamed(text.Lines(), "card");
        ASSERT_EQ(now.size(), present.size() + (replaced == 9 ? 1 : 0));
        for (std::size_t i = 0; i < now.size(); i++)
            EXPECT_EQ(now[i].text, i == std::min(replaced, present.size()) ? drawn : present[i].text) << i;
        EXPECT_EQ(now.back().procedure == "Main", replaced == 9);
    }
}

TEST(DialogBlocks, OfADeadEditorReplaceTheFormerOneWhereOnlyOneIsSo) {
    const std::string former = "Begin Dialog Card 9, 9\r\nEnd Dialog\r\n",
                      later = "Begin Dialog Card 8, 8\r\nEnd Dialog\r\n";
    for (const auto& [macro, isPut] : {std::pair("A+B", true), {"AB", false}, {"A+", false}}) {
        EditableText text;
        text.Load(macroWithDialogs(macro));
        EXPECT_EQ(putLaterDialog(text, former, later), isPut) << macro;
        EXPECT_EQ(text.CanUndo(), isPut) << macro;
        EXPECT_EQ(dialogsNamed(text.Lines(), "Card").back().text == indentedBlock(later, "  "), isPut);
    }
}

TEST(DialogBlocks, HaveDifferentNames) {
    EditableText text;
    text.Load(source);
    EXPECT_EQ(nameForNewDialog(text.Lines()), "UserDialog");
    text.Load("begin dialog userdialog 1, 1\nend dialog\nBegin Dialog UserDialog2 1, 1\nEnd Dialog\n");
    EXPECT_EQ(nameForNewDialog(text.Lines()), "UserDialog3");
}

TEST(DialogBlocks, AreIndentedAsTheLinesAroundThem) {
    const std::pair<std::size_t, const char*> cases[] = {{0, ""},   {1, "    "}, {2, "  "},
                                                         {3, "  "}, {4, "  "},   {5, ""}};
    EditableText text;
    text.Load("Sub Main\n\n  x = 1\n\nEnd Sub\n\n");
    for (auto [line, indent] : cases) EXPECT_EQ(indentForNewDialog(text.Lines(), line), indent) << line;
    EXPECT_EQ(indentedBlock("a\r\n  b\r\nc", "  "), "  a\r\n    b\r\n  c");
}

TEST(DialogBlocks, TravelWithTheFontOfTheEditor) {
    DialogContents sent{.fontSize = 8, .fontName = "Sans", .wordUnits = 16, .text = "x"};
    std::string data = sent.Encode();
    EXPECT_EQ(data.size(), 219u);
    EXPECT_EQ(data.substr(0, 5), std::string("\x00\x20\x01\x00\x08", 5));
    EXPECT_EQ(data.substr(208, 5), std::string("\x10\0\0\0x", 5));
    std::optional<DialogContents> received = DialogContents::Decode(data);
    ASSERT_TRUE(received);
    EXPECT_EQ(received->fontName + received->text + received->constants, "Sansx");
    sent.constants = "wide=1\n";
    sent.macroName = "intake.orx";
    received = DialogContents::Decode(sent.Encode());
    ASSERT_TRUE(received);
    EXPECT_EQ(received->text + received->constants, "xwide=1\n");
    EXPECT_EQ(received->macroName, "intake.orx");
    data[2] = 2;
    EXPECT_FALSE(DialogContents::Decode(data));
    EXPECT_FALSE(DialogContents::Decode("short"));
    EXPECT_EQ(decodeDialogText(encodeDialogText(block)), block);
}

TEST(DialogBlocks, MayNameNumbersByConst) {
    EditableText text;
    text.Load(
        "Const WIDE = 120, High%=9 ' units\nGlobal Const A = 2 * 3, B = -4: x = 1\nConst C = \"5\", D = "
        "1.5\n");
    const std::string constants = numberConstants(text.Lines());
    EXPECT_EQ(constants, "wide=120\nhigh=9\nb=-4\n");
    EXPECT_EQ(constantNamed("Wide", constants), 120);
    EXPECT_EQ(constantNamed("B", constants), -4);
    for (const char* unknown : {"", "a", "ide", "wide + 1"})
        EXPECT_FALSE(constantNamed(unknown, constants)) << unknown;
}
