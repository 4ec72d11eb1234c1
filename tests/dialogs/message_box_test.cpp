/*
 * Checks the boxes of MsgBox, InputBox and PasswordBox: their layout, their answers, and what they
 * do for hosts, consoles and other threads. The user's actions are queued first, then a macro
 * runs, and the closed windows are examined in the order in which they were closed. Boxes::Show
 * does this for a single box, while tests with several boxes queue one closing action for each.
 */
#include <thread>

#include "dialogs/dialog_macros.h"
#include "platform/spelled_names.h"
#include "platform/text.h"

// MsgBox and InputBox.

namespace {

class Boxes : public DialogMacros {
protected:
    // The only box that the statements show, closed by its default button.
    FalseWindows::Dialog& Show(const std::string& statement) {
        // Begin drops the boxes of earlier calls, so that exactly one closed box can be expected
        // below.
        FalseWindows::Begin();
        FalseWindows::Return();
        EXPECT_EQ(RunMain(statement), "");
        EXPECT_EQ(FalseWindows::closed.size(), 1u);
        // The reference leads into what FalseWindows keeps, and the next Show starts that anew, so
        // tests that look at a box for longer take a copy.
        return FalseWindows::Newest();
    }
};

std::string placeOf(const FalseWindows::Control& control) {
    std::string place;
    for (int number : {control.x, control.y, control.width, control.height})
        place += std::to_string(number) + " ";
    return place;
}

}  // namespace

TEST_F(Boxes, AreAsLargeAsTheirTextsNeed) {
    FalseWindows::Dialog box = Show("MsgBox \"Hi\", 4");
    // The buttons are 36 wide and 12 apart: 42 + 36 + 12 = 90 for "No", which ends at 126 and
    // leaves 42 on the right as on the left.
    EXPECT_EQ(box.width, 168);
    EXPECT_EQ(box.height, 46);
    EXPECT_EQ(placeOf(box["Yes"]), "42 24 36 14 ");
    EXPECT_EQ(placeOf(box["No"]), "90 24 36 14 ");

    // 65 is 64 for the icon and 1 for OK and Cancel. The icon becomes the first control and moves
    // the text to the right.
    box = Show("MsgBox \"Hi\", 65, \"T\"");
    EXPECT_EQ(box.width, 140);
    EXPECT_EQ(placeOf(box["#1"]), "4 8 16 12 ");
    EXPECT_EQ(box["#1"].value, ORX_ICON_INFORMATION);
    EXPECT_EQ(placeOf(box["Hi"]), "26 8 102 8 ");
    EXPECT_EQ(placeOf(box["OK"]), "28 24 36 14 ");

    // Each further line adds 8 to the height of 46, so three lines need 62 and two need 54.
    EXPECT_EQ(Show("MsgBox \"a\" & Chr$(13) & Chr$(10) & \"b\" & Chr$(13) & Chr$(10) & \"c\"").height, 62);
    EXPECT_EQ(Show("MsgBox String$(72, \"a\") & \" \" & String$(72, \"b\")").height, 54) << "two lines";
    EXPECT_LT(Show("MsgBox String$(900, \"x\")").width, 400) << "the word goes on in the next lines";
    FalseWindows::Dialog titled = Show("MsgBox \"Hi\", 0, String$(60, \"t\")");
    EXPECT_GE(titled.width, 60 * 4 + 32) << "the title, and the window's buttons beside it";
    // A button 36 wide stands in the middle when it begins 18 before it, and 20 leaves room for
    // rounding.
    EXPECT_GE(titled["OK"].x, titled.width / 2 - 20) << "in the middle";
    // With this flag the "&" stays a character of the text and does not mark a shortcut key.
    EXPECT_EQ(Show("MsgBox \"Fish & chips\"")["#1"].flags, ORX_CONTROL_PLAIN_TEXT);
}

TEST_F(Boxes, ShowLongNamesOfFilesWhole) {
    std::string name;
    for (int i = 0; i < 100; i++) name += "\u0436";
    const std::string literal = '"' + platform::nameFromUtf8(name) + '"';
    FalseWindows::Dialog box = Show("MsgBox " + literal + ", 0, " + literal);
    std::string shown = platform::toUtf8(box["#1"].text);
    // The box breaks the long name into lines, so the breaks are taken out before comparing.
    for (std::size_t end; (end = shown.find("\r\n")) != shown.npos;) shown.erase(end, 2);
    EXPECT_EQ(shown, name);
    // The title is cut after 79 characters, and each of these letters takes two bytes in UTF-8.
    EXPECT_EQ(platform::toUtf8(box.title), name.substr(0, 2 * 79));
}

TEST_F(Boxes, GiveTheButton) {
    struct Case {
        int type;
        const char* button;
        const char* answer;
    };
    for (auto [type, button, answer] :
         {Case{0, "OK", " 1 "}, Case{1, "Cancel", " 2 "}, Case{2, "Abort", " 3 "}, Case{2, "Ignore", " 5 "},
          Case{3, "No", " 7 "}, Case{3, "Cancel", " 2 "}, Case{4, "Yes", " 6 "}, Case{5, "Retry", " 4 "}}) {
        FalseWindows::Begin();
        FalseWindows::Click(button);
        EXPECT_EQ(RunMain("Print MsgBox(\"?\", " + std::to_string(type) + ");"), answer) << button;
    }
    FalseWindows::Return();
    FalseWindows::Return();
    // Return presses the default button. Adding 512 makes it the third, Cancel, but with 256 as
    // well it is the second, No.
    EXPECT_EQ(RunMain("Print MsgBox(\"?\", 3 + 256 + 512); MsgBox(\"?\", 3 + 512);"), " 7  2 ");
    // The button sets end at 5, and 80 would ask for two icons at once, 16 and 64.
    EXPECT_EQ(RunMain("MsgBox \"x\", 6"), "E5");
    EXPECT_EQ(RunMain("MsgBox \"x\", 80"), "E5");
}

TEST_F(Boxes, AskForTexts) {
    // Enter and Return together answer the first box, the next Return accepts the preset text, and
    // Cancel gives an empty one.
    FalseWindows::Enter("#2", "Ann");
    FalseWindows::Return();
    FalseWindows::Return();
    FalseWindows::Click("Cancel");
    EXPECT_EQ(
        RunMain("Print InputBox(\"Name?\") & \",\" & InputBox(\"x\", \"t\", \"preset\", 0, 0) & \",\" & "
                "PasswordBox(\"x\", , \"preset\") & \".\";"),
        "Ann,preset,.");
    EXPECT_EQ(FalseWindows::closed[0].title, "Wrenfield Basic Language");
    EXPECT_EQ(FalseWindows::closed[0].x, ORX_CENTRED);
    EXPECT_EQ(FalseWindows::closed[1].x, 0);
    EXPECT_EQ(FalseWindows::closed[1].flags, ORX_DIALOG_ON_SCREEN);
    EXPECT_EQ(FalseWindows::closed[2]["preset"].flags, ORX_CONTROL_HIDDEN_INPUT);
}

TEST_F(Boxes, StandInForAConsole) {
    // Without this callback the output of Print has nowhere to go, so it is collected and shown in
    // a box before Input asks. The second box is the one of Input, and its Cancel leaves n$ empty.
    OrxSetUserIOCallBack(instance, nullptr);
    FalseWindows::Return();
    FalseWindows::Click("Cancel");
    FalseWindows::Return();
    EXPECT_EQ(RunMain("Print \"a\"; 5\nInput \"Name\", n$\nPrint \"<\" & n$ & \">\""), "");
    EXPECT_EQ(FalseWindows::closed[0]["#1"].text, "a 5 ");
    EXPECT_EQ(FalseWindows::closed[2]["#1"].text, "<>");
}

TEST_F(Boxes, SayWhatIsMissing) {
    // An error that the macro can handle has to come of this, with the problem as its text.
    FalseWindows::problem = "there is no display";
    EXPECT_EQ(RunMain("On Error Resume Next\nMsgBox \"x\"\nPrint Err & Error$;"), "51there is no display");
}

TEST_F(Boxes, HostsAskWithTheirOwn) {
    char text[] = "Which?";
    ORX_DESCR prompt{0, 6, nullptr}, answer{};
    // The prompt lies in the heap of the instance, and its length of 6 leaves out the closing
    // zero.
    auto* inMemory = static_cast<char*>(OrxAllocMem(OrxGetInstanceHeap(instance), sizeof text));
    std::memcpy(inMemory, text, sizeof text);
    prompt.data = inMemory;
    OrxSetInstanceFlags(instance, ORX_INSTANCE_SUSPEND_DIALOGS);
    FalseWindows::Enter("#2", "this");
    FalseWindows::Return();
    // The call waits for its answer although dialogs are to be suspended, and the flag is still
    // set afterwards.
    EXPECT_EQ(OrxInputBoxB(instance, &answer, &prompt, nullptr, nullptr, nullptr, nullptr, 0), 0);
    EXPECT_EQ(std::string(answer.data, answer.length), "this");
    EXPECT_EQ(OrxGetInstanceFlags(instance), ORX_INSTANCE_SUSPEND_DIALOGS);
    OrxFreeDescr(&answer);
    OrxFreeMem(inMemory);

    char font[5];
    int16_t points = 0;
    // "Helv" needs five bytes with its closing zero, so a size of 4 is refused.
    EXPECT_EQ(OrxGetDialogFont(instance, &points, font, 4), -1090);
    EXPECT_EQ(OrxGetDialogFont(instance, &points, font, 5), 0);
    EXPECT_EQ(std::string(font) + std::to_string(points), "Helv8");
}

TEST_F(Boxes, LetOtherThreadsChangeWhatTheyShow) {
    Compile("main", R"(
        Dim text As String
        Sub Work
            text = text & "!"
        End Sub
        Sub Main
            text = "seen"
            MsgBox text
            Print text;
        End Sub)");
    ORX_MODULE module = 0;
    ASSERT_EQ(OrxLoad(instance, "main", &module), 0);
    orxThread* second = nullptr;
    ASSERT_EQ(OrxCreateThread(instance, &second), 0);
    uint16_t work = 0;
    ASSERT_EQ(OrxFindProc(instance, module, "Work", &work), 0);
    // The jthread is joined at the end of the action, so Work has changed the variable before the
    // box closes. The engine must therefore let the second thread run while the first one waits.
    FalseWindows::Do(
        [&] { std::jthread other([&] { EXPECT_EQ(OrxCallProc(second, module, work, nullptr), 0); }); });
    FalseWindows::Return();
    EXPECT_EQ(Run("main"), "seen!");
}
