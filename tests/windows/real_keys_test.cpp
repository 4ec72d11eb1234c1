// Macros in orxrun on a display of their own, with keys as from a keyboard.

#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>

#include "temporary_folder.h"
#include "windows_tools/virtual_display.h"

namespace fs = std::filesystem;

namespace {

// Each test starts macros as processes of their own, waits until the window with a given title has
// the focus, sends keys to the display and compares what the macros printed. Keys sent before the
// wait has succeeded could go to another window.
class RealKeysTest : public testing::Test {
protected:
    // The link names the running test program, and orxrun is expected in the same folder.
    RealKeysTest() : program(fs::read_symlink("/proc/self/exe").replace_filename("orxrun")) {}

    // Starts orxrun through a shell. Without the two variables that are unset, Qt can't be led
    // away from the display given here. Error messages go into the same pipe as the output, so an
    // unexpected one makes the comparison fail. The caller has to hand the result to OutputOf,
    // which closes it.
    FILE* Start(const std::string& macro, const std::string& displayName) const {
        // Qt never frees what it holds for the thread with the windows, which lasts as long as the program.
        const std::string variables =
            "env -u QT_QPA_PLATFORM -u WAYLAND_DISPLAY ASAN_OPTIONS=detect_leaks=0 XDG_RUNTIME_DIR='" +
            folder.Path("") + "' DISPLAY=" + displayName;
        return popen((variables + " '" + program.native() + "' '" + macro + "' 2>&1").c_str(), "r");
    }
    FILE* StartStatements(const std::string& name, const std::string& statements,
                          const std::string& displayName) const {
        // The macro can be started by its bare name because the temporary folder is the current
        // one.
        folder.Write(name + ".orx", "Sub Main\n" + statements + "\nEnd Sub\n");
        return Start(name + ".orx", displayName);
    }
    // Blocks until the macro closes its output, so the keys that end the macro have to be sent
    // before. It also expects the macro to end with status 0.
    static std::string OutputOf(FILE* macro) {
        std::string output;
        // The character is kept as an int, so that a byte of 255 isn't taken for EOF.
        for (int character = std::getc(macro); character != EOF; character = std::getc(macro))
            output += static_cast<char>(character);
        EXPECT_EQ(pclose(macro), 0);
        return output;
    }

    const fs::path program;
    const fs::path examples = fs::absolute("examples/dialogs");  // before the folder becomes the current one
    const TemporaryFolder folder;
};

TEST_F(RealKeysTest, AnswerBoxes) {
    VirtualDisplay display;
    FILE* macro = StartStatements("boxes",
                                  "Print MsgBox(\"Go on?\", 4, \"Question\")\n"
                                  "Print InputBox(\"Your name\", \"Name\", \"nobody\")\n"
                                  "Print InputBox(\"Your town\", \"Town\", \"nowhere\")",
                                  display.Name());
    ASSERT_TRUE(display.WaitForFocus("Question"));
    display.PressKeys("Tab space");
    ASSERT_TRUE(display.WaitForFocus("Name"));
    display.TypeText("Ann Lee");
    display.PressKeys("Return");
    ASSERT_TRUE(display.WaitForFocus("Town"));
    display.PressKeys("Escape");
    // Tab goes to the second button, space presses it, and MsgBox gives 7 for it. Escape leaves
    // the last box without a text, hence the empty line at the end.
    EXPECT_EQ(OutputOf(macro), " 7 \nAnn Lee\n\n");
}

TEST_F(RealKeysTest, FillInTheExample) {
    VirtualDisplay display;
    fs::copy(examples / "registration.orx", folder.Path("registration.orx"));
    FILE* macro = Start("registration.orx", display.Name());
    ASSERT_TRUE(display.WaitForFocus("Registration"));
    display.PressKeys("Return");
    // The message has the same title as the dialog, so this wait and the next name the same window
    // title: first for the message, then for the dialog that gets the focus back.
    ASSERT_TRUE(display.WaitForFocus("Registration")) << "asks for the name";
    display.PressKeys("Return");
    ASSERT_TRUE(display.WaitForFocus("Registration"));
    display.TypeText("Ann Lee");
    display.PressKeys("alt+w Down alt+a alt+l alt+v alt+c");
    ASSERT_TRUE(display.WaitForFocus("Voucher"));
    display.TypeText("X-1");
    display.PressKeys("Return");
    ASSERT_TRUE(display.WaitForFocus("Registration"));
    display.PressKeys("alt+n Return");
    ASSERT_TRUE(display.WaitForFocus("Registration")) << "asks whether to register";
    display.PressKeys("Return");
    EXPECT_EQ(OutputOf(macro),
              "Name: Ann Lee\n"
              "City: Lyon\n"
              "Language: English\n"
              "Workshop: Macros for beginners\n"
              "Room: Studio\n"
              "Time: afternoon\n"
              "With lunch\n"
              "Without meat\n"
              "Voucher: X-1\n");
}

TEST_F(RealKeysTest, ComeFromOtherMacrosToo) {
    VirtualDisplay display;
    FILE* asking = StartStatements("asking", "Print InputBox(\"Your name\", \"Asking\")", display.Name());
    ASSERT_TRUE(display.WaitForFocus("Asking"));
    // SendKeys reads + as shift for the next letter and ~ as Return. "+ann" types "Ann", {LEFT}
    // goes before the last n, where the accented e comes in, and {END} goes behind it for the
    // rest. The macro's file holds one byte for each accented letter, while the output has them in
    // UTF-8.
    FILE* typing = StartStatements("typing",
                                   "AppActivate \"Asking\"\n"
                                   "SendKeys \"+ann{LEFT}\xe9{END}\xc4!~\", True",
                                   display.Name());
    // With True, SendKeys waits until the keys are taken, and the typing macro has ended when this
    // returns.
    EXPECT_EQ(OutputOf(typing), "");
    EXPECT_EQ(OutputOf(asking), "An\u00e9n\u00c4!\n");
}

TEST_F(RealKeysTest, GoToTheWindowThatAnEndedMacroBroughtToTheFront) {
    VirtualDisplay display;
    FILE* first = StartStatements("first", "Print InputBox(\"Your name\", \"First\")", display.Name());
    ASSERT_TRUE(display.WaitForFocus("First"));
    FILE* second = StartStatements("second", "Print InputBox(\"Your name\", \"Second\")", display.Name());
    ASSERT_TRUE(display.WaitForFocus("Second"));
    // OutputOf returns after the macro has ended, so the window must stay in front without the
    // process that brought it there.
    EXPECT_EQ(OutputOf(StartStatements("ending", "AppActivate \"First\"", display.Name())), "");
    ASSERT_TRUE(display.WaitForFocus("First"));
    display.TypeText("Ann");
    display.PressKeys("Return");
    EXPECT_EQ(OutputOf(first), "Ann\n");
    // SendKeys doesn't wait here, and the macro ends right after it, yet the keys have to arrive.
    EXPECT_EQ(
        OutputOf(StartStatements("typing", "AppActivate \"Second\"\nSendKeys \"Bob~\"", display.Name())), "");
    EXPECT_EQ(OutputOf(second), "Bob\n");
}

TEST_F(RealKeysTest, WaitForTheBoxThatTheirMacroOpensNext) {
    VirtualDisplay display;
    FILE* asking = StartStatements("asking", "Print InputBox(\"Your name\", \"Asking\")", display.Name());
    ASSERT_TRUE(display.WaitForFocus("Asking"));
    // While the loop computes for 1.5 seconds, the other macro's box has the keyboard. Tab and
    // Return must not go there, or they would end it without a name; they wait for the MsgBox,
    // where they choose the second button, 7. Only then does the macro turn to the other box.
    FILE* typing = StartStatements("typing",
                                   "Dim started As Double\nSendKeys \"{TAB}~\"\n"
                                   "started = Timer\n"
                                   "Do While Timer < started + 1.5\nLoop\n"
                                   "Print MsgBox(\"Go on?\", 4)\n"
                                   "AppActivate \"Asking\"\n"
                                   "SendKeys \"Ann~\"",
                                   display.Name());
    EXPECT_EQ(OutputOf(typing), " 7 \n");
    EXPECT_EQ(OutputOf(asking), "Ann\n");
}

TEST_F(RealKeysTest, AreNotNeededWhereThereIsNoDisplay) {
    // No VirtualDisplay is made here. MsgBox fails, the macro goes on after the error and prints
    // its number.
    FILE* macro = StartStatements("nothing",
                                  "On Error Resume Next\n"
                                  "MsgBox \"x\"\n"
                                  "Print Err",
                                  "");
    EXPECT_EQ(OutputOf(macro), " 51 \n");
}

}  // namespace
