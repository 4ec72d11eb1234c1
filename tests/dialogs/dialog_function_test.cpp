/*
 * Runs macros whose dialogs call a Basic function, Watch, and compares what they print with the
 * calls it should get and with what its statements do to the controls. The user's actions are
 * queued beforehand, since the macro takes them from the queue while its dialog waits. Expected
 * strings hold what was printed, with = before the result of Dialog, or an E with the number of
 * the error that stopped the macro.
 */
#include "core/orx_class.h"
#include "dialogs/dialog_macros.h"

// What the function of a dialog hears, and what it can do with the controls.

namespace {

const char* const logAll = "If a <> 5 Then Print a & c & v & \" \";";
// Numbers count from 0 in this order: who 0, hint 1, go 2, OK 3, Cancel 4. The focus values in the
// logs and DlgFocus 3 depend on it.
const char* const textAndButtons = R"(
    TextBox 5, 5, 80, 12, .who
    Text 5, 20, 40, 12, "Hint", .hint
    PushButton 5, 40, 40, 14, "Go", .go
    OKButton 50, 40, 40, 14
    CancelButton 100, 40, 40, 14)";
// The group takes number 0, so Small is 1 and the list 4. It has no control in the window, where
// the list is #4 counted from 1.
const char* const lists = R"(
    OptionGroup .size
        OptionButton 5, 5, 40, 12, "Small", .small
        OptionButton 5, 20, 40, 12, "Large", .large
    CheckBox 5, 35, 40, 12, "News", .news
    ListBox 50, 5, 40, 40, "a" + Chr$(9) + "bb" + Chr$(9) + "c" + Chr$(9) + "d", .list
    DropComboBox 100, 5, 40, 40, "one" + Chr$(9) + "two", .combo
    Picture 150, 5, 40, 40, "logo.bmp", 0, .logo
    ButtonGroup .pressed
        PushButton 5, 60, 40, 14, "Go", .go
    OKButton 50, 60, 40, 14)";

using DialogFunctions = DialogMacros;

}  // namespace

TEST_F(DialogFunctions, HearWhatTheUserDoes) {
    FalseWindows::Enter("#1", "Ann");
    FalseWindows::Click("Go");
    // 4who-1 comes by itself at the opening, -1 meaning no earlier focus. Leaving who then reports
    // its changed text with the length 3, and go gets the focus with 0, the number of who.
    EXPECT_EQ(RunFunction(textAndButtons, logAll), "1OK0 4who-1 3who3 4go0 2go13 =1");

    FalseWindows::Enter("#1", "Ann");
    FalseWindows::Return();
    // The focus stays in who, so action 3 doesn't come, yet the text reaches d.who.
    EXPECT_EQ(RunFunction(textAndButtons, logAll, "", "Print d.who;"), "1OK0 4who-1 213 =1Ann")
        << "Return names no control";

    FalseWindows::Click("Large");
    FalseWindows::Click("Large");
    FalseWindows::Click("News");
    FalseWindows::Choose("#4", 2);
    FalseWindows::Choose("#5", 1);
    FalseWindows::Click("OK");
    EXPECT_EQ(
        RunFunction(lists, logAll),
        "1OK0 4small-1 4large1 2large1 4news2 2news1 4list3 2list2 4combo4 2combo1 3combo3 4OK5 2OK1 =-1");
}

TEST_F(DialogFunctions, KeepTheDialogOpen) {
    FalseWindows::Click("OK");
    FalseWindows::Click("Cancel");
    FalseWindows::Click("Go");
    // Both statements after Then hang on the If. OK and Cancel come with values below 3, so Watch
    // returns 1 and the dialog stays; go comes with 13 and closes it.
    EXPECT_EQ(RunFunction(textAndButtons, "If a = 2 Then Print c;: If v < 3 Then Watch = 1"), "OKCancelgo=1");
    FalseWindows::Click("OK");
    EXPECT_EQ(RunFunction(textAndButtons, "If a = 2 Then DlgEnd 5"), "=5");

    Compile("main", std::string("Function Watch(c, a, v)\nWatch = \"abc\"\nEnd Function\nSub Main\n"
                                "Begin Dialog T 200, 100, \"\", .Watch\n") +
                        textAndButtons + "\nEnd Dialog\nDim d As T\nDialog d\nPrint \"over\";\nEnd Sub");
    FalseWindows::Click("OK");
    EXPECT_EQ(Run("main"), "over") << "what is no number counts as 0";
}

TEST_F(DialogFunctions, AreCalledWhileNothingHappens) {
    for (int i = 0; i < 4; i++) FalseWindows::Rest();
    FalseWindows::MoveMouse();
    FalseWindows::Rest();
    FalseWindows::Return();
    // Watch returns true for 0 and 1 but false for 2, which stops the calls, so the fourth Rest
    // isn't heard. The mouse starts them again, and the count goes on with 3.
    EXPECT_EQ(RunFunction(textAndButtons, "If a = 5 Then Print v;: Watch = v < 2"), " 0  1  2  3 =1");
}

TEST_F(DialogFunctions, NestDialogs) {
    FalseWindows::Click("Go");
    // Runs while the message box waits inside Watch, for both windows take from one queue. The
    // first in the map is the older one.
    FalseWindows::Do([] {
        const auto& [outer, dialog] = *FalseWindows::open.begin();
        EXPECT_TRUE(dialog.isHeld);
        EXPECT_EQ(FalseWindows::Newest().owner, outer);
        ORX_THREAD_INFO info{};
        orxThread* function = nullptr;
        OrxGetCurrentThread(&function);
        OrxGetThreadInfo(function, &info, sizeof info);
        EXPECT_EQ(info.servedDialog, outer);
    });
    FalseWindows::Click("No");
    EXPECT_EQ(RunFunction(textAndButtons, "If a = 2 Then Print MsgBox(\"Sure?\", 4);"), " 7 =1");
    EXPECT_EQ(RunFunction(textAndButtons, "If a = 4 Then MsgBox \"x\""), "E161");

    // Ask opens a dialog whose first call runs Ask again. Five fit; the sixth Dialog raises 170,
    // which the innermost Ask prints, and then each Return closes the newest one.
    std::string nested =
        "Declare Sub Ask()\nFunction Watch(c$, a%, v&) As Integer\nIf a% = 1 Then Ask\nEnd Function\n"
        "Sub Ask\nOn Error GoTo full\nBegin Dialog T 200, 100, \"\", .Watch\nOKButton 5, 5, 40, 14\n"
        "End Dialog\nDim d As T\nDialog d\nExit Sub\nfull:\nPrint Err;\nEnd Sub\nSub Main\nAsk\nEnd Sub";
    Compile("main", nested);
    for (int i = 0; i < 5; i++) FalseWindows::Return();
    EXPECT_EQ(Run("main"), " 170 ");
    EXPECT_EQ(FalseWindows::closed.size(), 3u + 5u);
}

TEST_F(DialogFunctions, StopTheMacroWithTheirErrors) {
    EXPECT_EQ(RunFunction(textAndButtons, "v = 1 / v"), "E11");
    EXPECT_TRUE(FalseWindows::open.empty());
    Compile("main",
            std::string("Function Watch(c$, a%, v&) As Integer\nIf a% = 1 Then v& = 1 / v&\nPrint \"on\";\n"
                        "End Function\nSub Main\nBegin Dialog T 200, 100, \"\", .Watch\n") +
                textAndButtons + "\nEnd Dialog\nDim d As T\nDialog d\nEnd Sub");
    shown.clear();
    EXPECT_EQ(OrxRun(thread, "main", ""), ORX_NOT_HANDLED);
    ORX_ERROR_INFO error{};
    EXPECT_EQ(OrxGetErrorInfo(thread, &error, sizeof error), 0);
    EXPECT_EQ(error.error, 11);
    EXPECT_EQ(error.line, 2);
    EXPECT_TRUE(FalseWindows::Newest().isOwnerFree) << "a debugger needs its window";
    FalseWindows::Return();
    EXPECT_EQ(OrxResumeThread(thread, ORX_RESUME_NEXT_STATEMENT), 0);
    // After the skipped division the first call prints on, and so does the next, for the focus.
    EXPECT_EQ(shown.substr(0, 4), "onon");
}

// ---- Controls

TEST_F(DialogFunctions, ReadAndChangeControls) {
    FalseWindows::Return();
    std::string setUp = R"(
        If a <> 1 Then Exit Function
        DlgText "who", "Ann"
        DlgText "hint", "Hello"
        DlgEnable "go", 0
        DlgVisible 1
        Print DlgText("who") & DlgText("hint") & DlgControlID("go") & DlgEnable("go") & DlgVisible("hint") & " ";
        DlgFocus 3
        Print DlgFocus();
        On Error Resume Next
        DlgFocus "go"
        Print Err;
        DlgText "nobody", ""
        Print Err;
        DlgValue "who", 1
        Print Err;)";
    // 200 is go's number 2, go disabled and hint hidden, which DlgVisible without a second
    // argument switched. 144 is for focusing the disabled go, 140 for an unknown name, 141 for the
    // value of a text box.
    EXPECT_EQ(RunFunction(textAndButtons, setUp), "AnnHello200 OK 144  140  141 =1");
    EXPECT_FALSE(FalseWindows::Newest()["Hello"].isVisible);
    EXPECT_EQ(RunMain("DlgText 1, \"\""), "E163");
}

TEST_F(DialogFunctions, ReadAndChangeChoices) {
    FalseWindows::Return();
    std::string setUp = R"(
        If a <> 1 Then Exit Function
        Print DlgValue("size");
        DlgValue "size", 1
        DlgValue "news", -1
        DlgText "list", "B"
        DlgText "combo", "two"
        Print DlgValue("size"); DlgValue("news"); DlgValue("list"); DlgText("list") & DlgText("combo");
        DlgEnable "size", 0
        Print DlgEnable("size"); DlgEnable("large"); DlgControlID("size");
        Dim items(5 To 6) As String
        ReDim more(5 To 6) As String
        Dim fixed(2) As String
        Print DlgListBoxArray("list", more); UBound(more) & more(8);
        On Error Resume Next
        Print DlgListBoxArray("list", fixed);
        Print Err;
        DlgValue "size", 5
        Print Err;
        DlgValue "pressed", 1
        Print Err;
        items(5) = "x"
        DlgListBoxArray "list", items
        Print DlgListBoxArray("list"); DlgValue("list");
        DlgSetPicture "logo", "none.bmp", 16
        Print Err;)";
    // B finds bb by its beginning, whatever the case. Four items from the lower bound 5 raise the
    // upper one to 8; fixed can't grow and gives 9, like the missing option 5. New items leave the
    // list's value at 1.
    EXPECT_EQ(RunFunction(lists, setUp), " 0  1 -1  1 bbtwo 0  0  0  4 8d 9  9  141  2  1  171 =1");
    EXPECT_FALSE(FalseWindows::Newest()["Large"].isEnabled);
}

TEST_F(DialogFunctions, ChangeTextsSilently) {
    FalseWindows::GoTo("Go");
    FalseWindows::Return();
    // No 3who3 comes when who loses the focus, as the text was set by the function and not typed.
    EXPECT_EQ(RunFunction(textAndButtons,
                          std::string(logAll) + "\nIf a = 4 And v < 0 Then DlgText \"who\", \"Ann\""),
              "1OK0 4who-1 4go0 213 =1");
}

namespace {

class Part : public OrxObject {
public:
    static constexpr const char* className = "Part";
    ~Part() override { isAlive = 0; }

    int32_t isAlive = 1;
};

// The first parameter lets a dialog run while the arguments are worked out.
int32_t aliveBehind(int32_t, Part* part) {
    return part->isAlive;
}

}  // namespace

TEST_F(DialogFunctions, ReplaceWhatTheCallersStatementHas) {
    OrxRegisterObjects<Part>(instance, ORX_CLASS_CREATABLE);
    OrxRegisterFunctions(instance, {OrxMethod<aliveBehind>("AliveBehind")});
    Compile("main", std::string(R"(
        Dim x As Part
        Function Watch(c, a, v)
            If a = 1 Then Set x = New Part
        End Function
        Sub Main
            Begin Dialog T 200, 100, "", .Watch)") +
                        textAndButtons + R"(
            End Dialog
            Dim d As T
            Set x = New Part
            Print AliveBehind(Dialog(d), x);
        End Sub)");
    FalseWindows::Click("OK");
    // Watch replaced x while the call was being prepared; 1 means that the Part passed on still
    // lived.
    EXPECT_EQ(Run("main"), " 1 ");
}
