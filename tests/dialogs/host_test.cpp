/*
 * Checks how a host can take part in the dialogs of macros: it resumes a suspended thread, halts a
 * waiting one, hears events through callbacks or opens the window with its own code. Most tests
 * queue what the user does in FalseWindows before the macro runs, because an action happens while
 * the engine waits for events. Where dialogs are suspended, the test pushes reports into the
 * newest window instead, and OrxResumeThread takes them.
 */
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "dialogs/dialog_macros.h"
#include "interp/modules/module.h"

// Hosts that drive the dialogs of macros themselves, or hear of their events.

namespace {

// The controls are numbered from 11 in this order, so in the calls of Report the check box is 11
// and the OK button 12.
const char* const lines = R"(
    CheckBox 5, 5, 80, 12, "News", .news
    OKButton 5, 40, 40, 14)";

class DialogHosts : public DialogMacros {
protected:
    // Opens the dialog in a thread that the host has to resume.
    void Suspend(const std::string& function) {
        // With this flag OrxRun comes back with ORX_INTERRUPTED while the dialog is still open,
        // instead of waiting for the user.
        OrxSetInstanceFlags(instance, ORX_INSTANCE_SUSPEND_DIALOGS);
        // The test gives the body of Watch. The bodies used here assign no result, so Watch
        // returns 0 and the OK button can close the dialog.
        Compile("main", "Function Watch(c$, a%, v&) As Integer\n" + function +
                            "\nEnd Function\nSub Main\nBegin Dialog T 200, 100, \"Test\", .Watch\n" + lines +
                            "\nEnd Dialog\nDim d As T\nDialog d\nPrint \"on\" & d.news;\nEnd Sub\n");
        shown.clear();
        EXPECT_EQ(OrxRun(thread, "main", ""), ORX_INTERRUPTED);
    }
    // What the user does while the host's own loop runs.
    static void Report(uint16_t control) {
        FalseWindows::Newest().reports.push_back({{ORX_REPORT_CLICKED, control, 1, nullptr}, ""});
    }
};

}  // namespace

TEST_F(DialogHosts, RunTheirOwnLoop) {
    Suspend("If a% = 2 Then Print \".\";");
    // One resume takes all 30 clicks, each of which calls Watch with action 2 for one dot, and
    // returns because the dialog is still open. The click on 12 adds dot 31 and ends the dialog,
    // so Main goes on and prints "on0".
    for (int i = 0; i < 30; i++) Report(11);
    EXPECT_EQ(OrxResumeThread(thread, ORX_RESUME_CONTINUE), ORX_INTERRUPTED);
    EXPECT_EQ(shown, std::string(30, '.'));
    Report(12);
    EXPECT_EQ(OrxResumeThread(thread, ORX_RESUME_CONTINUE), 0);
    EXPECT_EQ(shown, std::string(31, '.') + "on0");
}

TEST_F(DialogHosts, CloseWhatIsOpen) {
    // Action 1 comes when the dialog starts, so the message box opens before the user has done
    // anything.
    Suspend("If a% = 1 Then MsgBox \"first\"");
    EXPECT_EQ(FalseWindows::open.size(), 2u) << "the function waits for its own box";
    // Ending the instance closes both.
}

TEST_F(DialogHosts, HaltMacros) {
    // The halt comes from inside the wait of the message box, so "on" is not printed in this run.
    FalseWindows::Do([this] { OrxThreadHalt(thread); });
    Compile("main", "Sub Main\nMsgBox \"a\"\nPrint \"on\";\nEnd Sub\n");
    EXPECT_EQ(OrxRun(thread, "main", ""), ORX_HALTED);
    FalseWindows::Return();
    EXPECT_EQ(Run("main"), "on") << "the next run knows nothing of it";
}

TEST_F(DialogHosts, HearEventsInPlaceOfFunctions) {
    static std::string heard;
    heard.clear();
    OrxSetDlgFuncCallBack(instance,
                          [](orxContext*, const char* control, int16_t action, int32_t, int16_t* result,
                             ORX_MODULE, uint16_t procedure, void*) -> ORX_ERROR {
                              // Action 5 is left out, so the expected text does not depend on how
                              // often it comes.
                              if (action != 5) heard += control + std::to_string(action) + " ";
                              // The dialog names no function, which the callback sees as procedure
                              // 65535.
                              EXPECT_EQ(procedure, 65535);
                              *result = action == 5 ? 0 : heard.size() < 25;
                              return 0;
                          });
    FalseWindows::Click("News");
    FalseWindows::Click("OK");
    FalseWindows::Return();
    EXPECT_EQ(
        RunMain(std::string("Begin Dialog T 200, 100\n") + lines + "\nEnd Dialog\nDim d As T\nDialog d"), "");
    // A result other than 0 keeps the dialog open. Up to "OK2 " the text has 24 characters, which
    // is below 25, so the click on OK does not close it. Return adds "2 ", which makes 26, and the
    // dialog ends.
    EXPECT_EQ(heard, "OK1 news4 news2 OK4 OK2 2 ");
}

TEST_F(DialogHosts, AreAskedAboutFunctionsToo) {
    static int asked, askedWithWindow;
    auto ask = [](ORX_ERROR, orxContext* context) -> ORX_ERROR {
        orxThread* thread = nullptr;
        ORX_THREAD_INFO info{};
        OrxContext(context, ORX_CONTEXT_THREAD, &thread);
        OrxGetThreadInfo(thread, &info, sizeof info);
        // Calls that come while no dialog function runs are not counted.
        if (!info.servedDialog) return 0;
        asked++;
        // This adds 1 when the owner is free, so both counters agree only if it was free at every
        // counted call.
        askedWithWindow += FalseWindows::open.at(info.servedDialog).isOwnerFree;
        return 0;
    };
    auto countAsked = [&](int16_t cadence) {
        asked = askedWithWindow = 0;
        OrxSetCallBackEx(instance, ask, cadence, 1);
        FalseWindows::Return();
        EXPECT_EQ(RunFunction(lines, "If a = 1 Then Print \"x\";"), "x=-1");
        EXPECT_EQ(askedWithWindow, asked) << "a debugger needs its own window";
        return asked;
    };
    EXPECT_GT(countAsked(1), 3);
    EXPECT_EQ(countAsked(2), 0) << "timed callbacks leave functions alone";
}

TEST_F(DialogHosts, StopFunctionsInADebugger) {
    static int stops;
    stops = 0;
    auto stopTwice = [](ORX_ERROR, orxContext* context) -> ORX_ERROR {
        orxThread* thread = nullptr;
        ORX_THREAD_INFO info{};
        OrxContext(context, ORX_CONTEXT_THREAD, &thread);
        OrxGetThreadInfo(thread, &info, sizeof info);
        // The counter moves only while a dialog is served, so the first two such calls interrupt
        // and later ones let the macro go on.
        return info.servedDialog && stops++ < 2 ? ORX_INTERRUPTED : ORX_ERROR{0};
    };
    OrxSetCallBackEx(instance, stopTwice, 1, 1);
    FalseWindows::Return();
    EXPECT_EQ(RunFunction(lines, "If a = 1 Then Print \"x\";"), "E-1083") << "halting it closes the dialog";
    EXPECT_TRUE(FalseWindows::open.empty());

    stops = 0;
    shown.clear();
    // Here the test itself holds the interrupted thread: the run ends at the first stop, the first
    // resume at the second, and the second resume finishes the macro.
    EXPECT_EQ(OrxRun(thread, "main", ""), ORX_INTERRUPTED);
    ORX_THREAD_INFO info{};
    OrxGetThreadInfo(thread, &info, sizeof info);
    EXPECT_EQ(info.state, ORX_THREAD_SUSPENDED);
    EXPECT_TRUE(info.dialogFunction);
    EXPECT_TRUE(FalseWindows::Newest().isOwnerFree && FalseWindows::Newest().isHeld);
    EXPECT_EQ(OrxResumeThread(thread, ORX_RESUME_SILENT), ORX_INTERRUPTED);
    EXPECT_EQ(OrxResumeThread(thread, ORX_RESUME_SILENT), 0);
    EXPECT_EQ(shown, "x=-1");
    EXPECT_FALSE(FalseWindows::Newest().isOwnerFree || FalseWindows::Newest().isHeld);
}

TEST_F(DialogHosts, FindTheirDialogs) {
    // The lookups run as a user action because the window has to be open for them.
    FalseWindows::Do([this] {
        ORX_WINDOW window = FalseWindows::open.begin()->first;
        orxContext* context = nullptr;
        EXPECT_EQ(OrxGetDlgContext(window, &context), 0);
        EXPECT_EQ(context, thread);
        EXPECT_EQ(OrxGetDlgContext(window + 1, &context), 1);
        int32_t id = 0;
        EXPECT_EQ(OrxDlgGetControlId(nullptr, window, "news", &id), 0);
        EXPECT_EQ(id, 11);
        EXPECT_EQ(OrxDlgGetControlId(nullptr, window, "nobody", &id), -1);
        ORX_LONG value = 0;
        OrxSetDialogLong(window, 7);
        OrxGetDialogLong(window, &value);
        EXPECT_EQ(value, 7);
    });
    FalseWindows::Return();
    EXPECT_EQ(
        RunMain(std::string("Begin Dialog T 200, 100\n") + lines + "\nEnd Dialog\nDim d As T\nDialog d"), "");
}

TEST_F(DialogHosts, MakeDialogsOfTheirOwn) {
    OrxSetDlgIndirectCallBack(
        instance, [](const ORX_WINDOWS* windows, const ORX_DIALOG* dialog, ORX_WINDOW* window) -> ORX_ERROR {
            // The description that comes in is const, so the title is changed in a copy.
            ORX_DIALOG changed = *dialog;
            changed.title = "Changed";
            return windows->open(&changed, window);
        });
    FalseWindows::Return();
    EXPECT_EQ(RunMain("MsgBox \"a\""), "");
    EXPECT_EQ(FalseWindows::Newest().title, "Changed");
}

// A module that no compiler wrote must not write beside a dialog's variable.
TEST_F(DialogHosts, RefuseDamagedModules) {
    // The message box comes before the dialog so that the module is loaded, but its Dialog
    // statement has not run yet, when the offsets are overwritten. The report then closes the box
    // and lets the macro reach that statement.
    FalseWindows::Do([this] {
        for (Module* module : instance->modules)
            if (module) writeAt<uint16_t>(module->recordOffsets.At(0, 2), 4);
        FalseWindows::Newest().reports.push_back({{ORX_REPORT_CLICKED, 12, 0, nullptr}, ""});
    });
    EXPECT_EQ(
        RunMain("MsgBox \"a\"\nBegin Dialog T 200, 100\nTextBox 5, 5, 80, 12, .who\nOKButton 5, 40, 40, 14\n"
                "End Dialog\nDim d As T\nDialog d"),
        "E-1013");
}
