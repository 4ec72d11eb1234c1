/*
 * Tests the statements that reach a host's windows and clipboard through a table of callbacks. The
 * table works on a few globals in place of a real desktop, and the tests set and read these around
 * a run. One fixture has an owner window and the other has none; there the same callbacks are
 * installed, but macros don't get at the clipboard. The last tests cover the Clipboard object
 * itself, switched off and kept from a debugger's list.
 */
#include "core/errors/messages.h"
#include "core/instance/instance.h"
#include "core/symbols/lookup.h"
#include "macros.h"

// What macros do with the windows and the clipboard of a host.

namespace {

std::string clipboard;
int beeps = 0;
bool eventWaits = false;

const ORX_DESKTOP desktop = {
    .dispatch = [](orxInstance*) -> int16_t {
        orxInstance::MakeCurrent(nullptr, nullptr);  // as a host that works with another instance meanwhile
        // Reports a waiting event once and then none.
        return std::exchange(eventWaits, false);
    },
    .activate = [](orxInstance*, const char* title) -> int16_t { return title == std::string("Caf\xe9"); },
    .beep = [](orxInstance*) { beeps++; },
    .clearClipboard = [](orxInstance*) -> int16_t { return clipboard.clear(), 1; },
    .hasClipboardFormat = [](orxInstance*, int16_t format) -> int16_t { return format == 2; },
    .getClipboardText = [](orxInstance*, char* buffer, uint16_t size) -> uint16_t {
        // The size counts the closing NUL: with room for 6, "hello!" gives 5 characters, the NUL
        // at index 5 and the result 5.
        buffer[clipboard.copy(buffer, size - 1)] = 0;
        return uint16_t(std::min<size_t>(clipboard.size(), size - 1));
    },
    .setClipboardText = [](orxInstance*, const char* text) { clipboard = text; },
};

class HostWithWindows : public Macros {
protected:
    // Set in the constructor, which runs before SetUp, so that Macros::SetUp already finds it. The
    // derived fixture changes it in time the same way.
    HostWithWindows() { ownerWindow = 1; }
    void SetUp() override {
        Macros::SetUp();
        EXPECT_EQ(OrxSetDesktop(instance, &desktop, sizeof desktop), 0);
        clipboard = "hidden";
    }
};

class HostWithoutWindow : public HostWithWindows {
protected:
    HostWithoutWindow() { ownerWindow = 0; }
};

}  // namespace

TEST_F(HostWithWindows, SharesItsClipboard) {
    // GetText(2) is empty and GetText(1) gives the text, while GetFormat says yes to 2 and no to
    // 1: the two don't number the formats alike.
    EXPECT_EQ(RunMain(R"(
        Clipboard.SetText "hello"
        Print Clipboard.GetText; "," & Clipboard.GetText(2) & "," & Clipboard.GetText(1);
        Print Clipboard.GetFormat(2); Clipboard.GetFormat(1))"),
              "hello,,hello 1  0 ");
    // Too long to come through whole: the macro gets 32767 characters. The 1 is what
    // clearClipboard returns.
    clipboard.assign(40000, 'x');
    EXPECT_EQ(RunMain("Print Len(Clipboard.GetText); Clipboard.Clear; Len(Clipboard.GetText)"),
              " 32767  1  0 ");
}

TEST_F(HostWithWindows, HandlesEventsAndActivatesItsWindows) {
    eventWaits = true;
    beeps = 0;
    EXPECT_EQ(RunMain("Beep\nAppActivate \"Caf\xe9\"\nDoEvents\nPrint \"on\";\nAppActivate \"Cafe\""),
              "onE5");
    EXPECT_FALSE(eventWaits);
    EXPECT_EQ(beeps, 1);
    // Callbacks left null are passed over: the clipboard text is lost silently and AppActivate
    // fails with 5. Without a table DoEvents still runs.
    ORX_DESKTOP partial{};
    partial.dispatch = desktop.dispatch;
    EXPECT_EQ(OrxSetDesktop(instance, &partial, sizeof partial), 0);
    EXPECT_EQ(RunMain("Clipboard.SetText \"x\"\nPrint Clipboard.GetText;\nAppActivate \"Caf\xe9\""), "E5");
    EXPECT_EQ(OrxSetDesktop(instance, nullptr, 0), 0);
    EXPECT_EQ(RunMain("DoEvents\nAppActivate \"Caf\xe9\""), "E5");
}

TEST_F(HostWithoutWindow, HasASilentClipboard) {
    EXPECT_EQ(RunMain(R"(
        Clipboard.SetText "hello"
        Print Clipboard.GetText; Clipboard.GetFormat(2); Clipboard.Clear)"),
              " 0  0 ");
    EXPECT_EQ(clipboard, "hidden");
}

TEST(ClipboardObject, CanBeSwitchedOff) {
    ReplacedMessage off(258, "off");
    orxInstance* instance = nullptr;
    ASSERT_EQ(OrxInitiate(&instance, 1), 0);
    EXPECT_EQ(lookupSymbol("Clipboard", *instance), nullptr);
    EXPECT_EQ(OrxTerminate(instance), 0);
}

TEST_F(Macros, SeeSharedObjectsThatDebuggersDoNotList) {
    EXPECT_EQ(RunMain("Print Clipboard Is Nothing"), " 0 ");
    const int16_t value = 5;
    ASSERT_EQ(OrxCreateGlobal(instance, "Limit", ORX_DATATYPE_INTEGER, const_cast<int16_t*>(&value), 0), 0);
    orxVarEnumerator* globals = nullptr;
    ORX_VAR_INFO variable;
    ASSERT_EQ(OrxBeginEnumVar(thread, ORX_NO_MODULE, ORX_VARS_GLOBALS, 0, &globals), 0);
    EXPECT_EQ(OrxGetNextVar(globals, &variable, sizeof variable), 0);
    EXPECT_STRCASEEQ(variable.name, "Limit");
    // Clipboard, which the macro above could use, must not follow Limit in the list. If something
    // does, the message names it.
    EXPECT_EQ(OrxGetNextVar(globals, &variable, sizeof variable), ORX_ENUM_END) << variable.name;
    OrxEndEnumVar(globals);
}
