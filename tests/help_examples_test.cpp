// Runs every example of the macros' help, and compares what it prints with the lines behind "=> " that
// follow. Its user answers each box with Return.

#include <gtest/gtest.h>

#include <filesystem>
#include <regex>
#include <sstream>

#include "dialogs/false_windows.h"
#include "file_contents.h"
#include "macro_host.h"
#include "temporary_folder.h"

namespace fs = std::filesystem;

namespace {

// Taken before main starts, because the tests change the current folder later. The program has to
// be started in the folder that holds examples and editor/help.
const fs::path root = fs::current_path();
const fs::path programs = fs::read_symlink("/proc/self/exe").parent_path();

struct Example {
    std::string place;  // file and line
    std::string code, printed;
};

// Examples are indented. A line "$ FILE" stands for a macro of examples/.
std::vector<Example> examplesIn(const fs::path& book) {
    // The mark of output begins with the indentation of code, so it has to be tested before it.
    constexpr std::string_view indented = "    ", output = "    => ", file = "$ ";
    std::ifstream stream(book);
    std::vector<Example> examples;
    std::string line;
    bool isInside = false;
    for (int number = 1; std::getline(stream, line); number++) {
        // A blank line inside an example stays part of its code and doesn't end it, so two
        // examples need a line of ordinary text between them.
        if (line.empty()) {
            if (isInside) examples.back().code += '\n';
            continue;
        }
        bool isFile = line.starts_with(file), belongs = isFile || line.starts_with(indented);
        if (belongs && !isInside)
            examples.push_back({book.stem().string() + '_' + std::to_string(number), "", ""});
        isInside = belongs;
        if (isFile) {
            // Replaces the code gathered so far, while output lines that follow still add to this
            // example.
            examples.back().code = contentsOf(root / "examples" / line.substr(file.size()));
        } else if (line.starts_with(output)) {
            examples.back().printed += line.substr(output.size()) + '\n';
        } else if (belongs) {
            examples.back().code += line.substr(indented.size()) + '\n';
        }
    }
    return examples;
}

// Statements alone are those of Sub Main. The installed examples lie in the folder above that of the macro
// here.
std::string wholeMacro(std::string code) {
    // The group before Sub Main matches the start of the text or of a later line. Code without
    // such a line, such as "Print 1", is wrapped in Sub Main and End Sub.
    static const std::regex main("(^|\n)Sub Main"), installed("/usr/share/orx/examples");
    // The macro runs in examples/first_hour, from where ".." is the copied examples folder.
    code = std::regex_replace(code, installed, "..");
    return std::regex_search(code, main) ? code : "Sub Main\n" + code + "End Sub\n";
}

// Of errors, the help shows the texts alone, and no blanks at the ends of lines.
std::string asShown(std::string printed) {
    // A line such as "example.orx(2) E7: Bad name" shrinks to "Bad name", and a run-time error
    // keeps just the text between its quotes.
    static const std::regex compileError("(^|\n)example\\.orx\\S+ \\S+: "),
        runError("example!\\S+ - \\S+ \"(.*)\""), blanks(" +(\n|$)");
    printed = std::regex_replace(printed, compileError, "$1");
    printed = std::regex_replace(printed, runError, "$1");
    printed = std::regex_replace(printed, blanks, "$1");
    // Expected output has a line end after each line, so a missing last one is added. Empty output
    // stays empty, to match examples that show none.
    return printed.empty() || printed.ends_with('\n') ? printed : printed + '\n';
}

std::string clipboard;
const ORX_DESKTOP desktop = {
    .dispatch = nullptr,
    .activate = nullptr,
    .beep = nullptr,
    .clearClipboard = nullptr,
    .hasClipboardFormat = nullptr,
    .getClipboardText = [](orxInstance*, char* buffer, uint16_t size) -> uint16_t {
        // Copies at most size - 1 characters and puts the terminator behind them. With a size of
        // 4, "Hello" arrives as "Hel", yet the result is the full length, 5.
        buffer[clipboard.copy(buffer, size - 1)] = 0;
        return uint16_t(clipboard.size());
    },
    .setClipboardText = [](orxInstance*, const char* text) { clipboard = text; },
};

class HelpExample : public testing::Test {
public:
    explicit HelpExample(Example tried) : example(std::move(tried)) {}

    void TestBody() override {
        TemporaryFolder folder;
        // Examples may write files, so they work on a copy. The relative paths from here on count
        // on the temporary folder being the current one.
        fs::copy(root / "examples", "examples", fs::copy_options::recursive);
        fs::current_path("examples/first_hour");
        fs::copy("../dates.orx", ".");
        // Has to be set before the host starts, so that the engine reads the settings written
        // below and not those of the user.
        setenv("XDG_CONFIG_HOME", folder.Path("settings").c_str(), 1);
        setenv("XDG_RUNTIME_DIR", folder.Path("").c_str(), 1);  // without the programs that run here
        folder.Write("settings/orx/settings.ini", "[servers]\nPhonebook.Directory=" +
                                                      (programs / "../lib/libphonebook.so").string() + '\n');
        FalseWindows::Begin();
        constexpr int answers = 20;
        // The answers are queued before the macro runs, as nobody can press a key while a box is
        // open.
        for (int i = 0; i < answers; i++) FalseWindows::Return();

        std::istringstream input;
        std::ostringstream printed;
        constexpr ORX_WINDOW owner = 1;
        folder.Write("examples/first_hour/example.orx", wholeMacro(example.code));
        // The same stream is given twice, so error messages land among the printed lines in the
        // order they arise.
        MacroHost host(input, printed, printed, owner);
        OrxSetWindows(host.Instance(), &FalseWindows::hooks, sizeof FalseWindows::hooks);
        OrxSetDesktop(host.Instance(), &desktop, sizeof desktop);
        ASSERT_EQ(host.Compile("dates.orx", "dates.orb"), Outcome::Ended);  // as the programs do
        // A failed compilation doesn't fail the test by itself: its message is in the printed
        // text, and an example may expect just that.
        if (host.Compile("example.orx", "example.orb") == Outcome::Ended) host.RunMain("example.orb");
        EXPECT_EQ(asShown(printed.str()), example.printed) << example.code;
    }

private:
    Example example;
};

}  // namespace

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    for (const char* book : {"first_hour", "other_languages", "language", "messages", "editor", "settings"}) {
        // Tests are registered at run time, one for each example. The factory holds a copy of the
        // example, because it is called after this loop has ended.
        for (const Example& example : examplesIn(root / "editor/help" / (std::string(book) + ".md")))
            testing::RegisterTest("help", example.place.c_str(), nullptr, nullptr, __FILE__, __LINE__,
                                  [example] { return new HelpExample(example); });
    }
    return RUN_ALL_TESTS();
}
