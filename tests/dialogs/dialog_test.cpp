/*
 * Shows dialogs and checks the result of Dialog, the fields of the dialog variable and what
 * arrived at the windows. Show writes the definition in front of the test's statements, and the
 * user actions queued before it are used up when Dialog runs. Closed windows can still be looked
 * at in FalseWindows::closed.
 */
#include "dialogs/dialog_macros.h"

// Begin Dialog ... End Dialog and Dialog, without a function.

namespace {

class Dialogs : public DialogMacros {
protected:
    // `statements` come behind the definition, with d as the dialog's variable.
    std::string Show(const std::string& lines, const std::string& statements, const char* head = "200, 100") {
        return RunMain(std::string("Begin Dialog T ") + head + "\n" + lines + "\nEnd Dialog\nDim d As T\n" +
                       statements);
    }
};

}  // namespace

TEST_F(Dialogs, KeepWhatWasEntered) {
    const char* lines = R"(
        TextBox 5, 5, 80, 12, .who
        CheckBox 5, 20, 80, 12, "News", .news
        ListBox 5, 35, 80, 30, "red" + Chr$(9) + "green" + Chr$(13) + Chr$(10) + "blue", .colour
        DropComboBox 90, 5, 80, 12, "one" + Chr$(9) + "two", .number
        OptionGroup .size
            OptionButton 90, 20, 40, 12, "Small"
            OptionButton 90, 35, 40, 12, "Large"
        Text 90, 50, 40, 12, "&More"
        OKButton 5, 80, 40, 14
        CancelButton 50, 80, 40, 14)";
    const char* print = "\nPrint d.who & \",\" & d.news & d.colour & \",\" & d.number & d.size;";
    FalseWindows::Enter("#1", "Ann");
    FalseWindows::Click("News");
    FalseWindows::Choose("#3", 3);
    FalseWindows::Choose("#4", 1);
    FalseWindows::Click("Large");
    FalseWindows::Return();
    std::string start = "d.who = \"Bob\": d.news = -1: d.colour = 9: d.size = 5\nDialog d";
    // The click on News turns the -1 from the field into 0, and blue is item 3, so the middle
    // reads 03. Large is 1 in its group.
    EXPECT_EQ(Show(lines, start + print), "Ann,03,two1");

    FalseWindows::Return();
    // The list has no item 9 and hands back -1, whereas the group without such a button leaves 5
    // in the field.
    EXPECT_EQ(Show(lines, start + print), "Bob,-1-1,5") << "a choice that isn't there is none";
    FalseWindows::Click("Cancel");
    // As a statement Dialog turns Cancel into error 102; as a function, below, it returns 0.
    EXPECT_EQ(Show(lines, start + print), "E102");
    FalseWindows::Click("Cancel");
    EXPECT_EQ(Show(lines, "d.who = \"Bob\"\nPrint Dialog(d);" + std::string(print)), " 0 Bob,00,0");
    EXPECT_EQ(FalseWindows::closed[0].title, "Wrenfield Basic Language");
    // Chr$(13) and Chr$(10) each end an item, hence the empty one between green and blue.
    EXPECT_EQ(FalseWindows::closed[0]["#3"].items, (std::vector<std::string>{"red", "green", "", "blue"}));
}

TEST_F(Dialogs, ShowLongListsWhole) {
    FalseWindows::Return();
    EXPECT_EQ(RunMain(R"(
        Dim names(5000) As String, i As Integer
        For i = 0 To 5000
            names(i) = "name " & i
        Next
        Begin Dialog T 200, 100
            ListBox 5, 35, 80, 30, names, .chosen
            OKButton 5, 80, 40, 14
        End Dialog
        Dim d As T
        Dialog d)"),
              "");
    const std::vector<std::string>& items = FalseWindows::closed[0]["#1"].items;
    // 0 To 5000 makes 5001 items, 48900 characters with a separator for each.
    ASSERT_EQ(items.size(), 5001u);
    EXPECT_EQ(items.back(), "name 5000");
}

TEST_F(Dialogs, GiveTheButtonsNumber) {
    const char* lines = R"(
        ButtonGroup .pressed
            PushButton 5, 5, 40, 14, "First"
        OKButton 5, 20, 40, 14
            PushButton 5, 40, 40, 14, "Third")";
    const char* print = "d.pressed = 2\nPrint Dialog(d); d.pressed;";
    FalseWindows::Return();
    // Dialog counts the push buttons from 1 and gives 2 for Third; the field counts from 0 and
    // gets 1.
    EXPECT_EQ(Show(lines, print), " 2  1 ") << "the field is the number of the button that Return presses";
    FalseWindows::Click("OK");
    // OK isn't counted here, so the field keeps its 2. With the flag set below, OK is the second
    // in the group and the field gets 1.
    EXPECT_EQ(Show(lines, print), "-1  2 ");
    OrxSetInstanceFlags(instance, ORX_INSTANCE_COUNT_OK);
    FalseWindows::Click("OK");
    EXPECT_EQ(Show(lines, print), "-1  1 ");
}

TEST_F(Dialogs, RefuseWhatCantBeShown) {
    EXPECT_EQ(Show("OKButton 5, 5, 10, 10\nText 150, 5, 60, 10, \"wide\"", "Dialog d"), "E5");
    // A ComboBox may reach below the dialog, 90 + 40 being 130 of 100. A StaticComboBox may not,
    // and the definition itself fails, before Print is reached.
    EXPECT_EQ(Show("OKButton 5, 5, 10, 10\nComboBox 5, 90, 60, 40, \"a\", .a", "Print 1;"), " 1 ");
    EXPECT_EQ(Show("OKButton 5, 5, 10, 10", "Dialog d", "20000, 10000"), "E5");
    EXPECT_EQ(Show("OKButton 5, 5, 10, 10\nStaticComboBox 5, 90, 60, 40, \"a\", .a", "Print 1;"), "E5");
    EXPECT_EQ(Show("Text 5, 5, 10, 10, \"a\"", "Dialog d"), "E907");
    // Begin Dialog is a statement that has to run: jumped over, it leaves T without a dialog to
    // show.
    EXPECT_EQ(
        RunMain("GoTo later\nBegin Dialog T 50, 50\nOKButton 5, 5, 10, 10\nEnd Dialog\nlater:\nDim d As T\n"
                "Dialog d"),
        "E5");
    // Two lacks the third parameter, which the definition reports with 906. The dialog still
    // works, and OK gives -1.
    Compile("main",
            "Function Two(a, b)\nEnd Function\nSub Main\nOn Error Resume Next\nBegin Dialog T 50, 50, \"\", "
            ".Two\n"
            "OKButton 5, 5, 10, 10\nEnd Dialog\nPrint Err;\nDim d As T\nPrint Dialog(d);\nEnd Sub\n");
    FalseWindows::Return();
    EXPECT_EQ(Run("main"), " 906 -1 ");
}

TEST_F(Dialogs, BelongToTheirVariables) {
    FalseWindows::Enter("#1", "first");
    FalseWindows::Return();
    FalseWindows::Return();
    EXPECT_EQ(Show("TextBox 5, 5, 80, 12, .t\nOKButton 5, 20, 40, 14",
                   "Dim e As T\ne.t = \"second\"\nDialog d\nDialog e\nPrint d.t & \",\" & e.t;"),
              "first,second");
}

TEST_F(Dialogs, CountInWordsUnits) {
    OrxSetInstanceFlags(instance, ORX_INSTANCE_WORD_UNITS);
    FalseWindows::Return();
    EXPECT_EQ(Show("OKButton 10, 12, 80, 24", "Dialog d", "20, 30, 200, 120"), "");
    const FalseWindows::Dialog& shown = FalseWindows::Newest();
    // Widths and x are halved, 20 to 10 and 200 to 100, while heights and y become two thirds, 30
    // to 20 and 120 to 80.
    EXPECT_EQ(std::vector<int>({shown.x, shown.y, shown.width, shown.height}),
              std::vector<int>({10, 20, 100, 80}));
    EXPECT_EQ(shown.controls[0].width, 40);
}
