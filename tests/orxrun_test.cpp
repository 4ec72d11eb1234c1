// The program as its users call it: options, files, exit status.

#include <gtest/gtest.h>
#include <stdlib.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include "file_contents.h"

namespace fs = std::filesystem;

namespace {

// Gives each test a new folder with hello.orx and an empty folder modules, and removes it
// afterwards. Run calls the real program there through the shell, and Output and Errors read what
// the last call left in the files out and err.
class OrxrunTest : public testing::Test {
protected:
    // The program is expected beside the test program, wherever that was started from.
    OrxrunTest() : program(fs::read_symlink("/proc/self/exe").replace_filename("orxrun")) {
        std::string name = fs::temp_directory_path() / "orxrun-XXXXXX";
        // mkdtemp writes the final name over the X's, so it needs a string that can be changed.
        folder = mkdtemp(name.data());
        // The path is relative, so the tests have to start in the folder that contains examples.
        fs::copy("examples/hello.orx", folder / "hello.orx");
        fs::create_directory(folder / "modules");
    }
    ~OrxrunTest() override { fs::remove_all(folder); }

    // The redirections take effect after the cd, so relative names for output and input lie in the
    // test's folder. The result is the exit status, or -1 if the call didn't end by exiting.
    int Run(const std::string& arguments, const std::string& output = "out",
            const std::string& input = "/dev/null") {
        std::string call = "cd '" + folder.native() + "' && '" + program.native() + "' " + arguments;
        int status = std::system((call + " >" + output + " 2>err <" + input).c_str());
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }
    std::string Output() const { return contentsOf(folder / "out"); }
    std::string Errors() const { return contentsOf(folder / "err"); }

    fs::path program;
    fs::path folder;
};

}  // namespace

TEST_F(OrxrunTest, FindsWhatLiesBesideTheMacro) {
    const fs::path far = folder / "d\u0142ugo";  // macros can't spell it
    fs::create_directory(far);
    std::ofstream(far / "said.txt") << "Const said = \"far away\"\n";
    std::ofstream(far / "library.orx")
        << "'$Include: 'said.txt'\nSub Say\nPrint said\nEnd Sub\nSub Main\nEnd Sub\n";
    std::ofstream(far / "main.orx") << "Declare Sub Say BasicLib \"library\" ()\nSub Main\nSay\nEnd Sub\n";
    fs::create_directory(folder / "d\u0105ugo");  // which looks the same to them
    // The library's own Sub Main is empty, so the single line of output comes from Say, as
    // main.orx calls it.
    EXPECT_EQ(Run("d\u0142ugo/library.orx d\u0142ugo/main.orx"), 0) << Errors();
    EXPECT_EQ(Output(), "far away\n");
}

TEST_F(OrxrunTest, RunsEachMacroAsIfItWereTheOnlyOne) {
    // Both macros declare a global of the same name but of different types, and each must start it
    // at 0. The ChDir at the end must not keep the next relative name from being found.
    for (const char* type : {"Integer", "Long"})
        std::ofstream(folder / (std::string(type) + ".orx"))
            << "Global total As " << type
            << "\nSub Main\ntotal = total + 1\nPrint total\nChDir \"/\"\nEnd Sub\n";
    // BEGIN IMMEDIATE takes SQLite's write lock. The second run gets it only if the connection
    // that the first left open has been closed in between.
    std::ofstream(folder / "locks.orx") << R"(
Sub Main
    Print SQLExecQuery(SQLOpen("DRIVER=SQLite3;DATABASE=stock.db"), "BEGIN IMMEDIATE")
End Sub
)";
    EXPECT_EQ(Run("Integer.orx Integer.orx Long.orx locks.orx locks.orx"), 0) << Errors();
    EXPECT_EQ(Output(), " 1 \n 1 \n 1 \n 0 \n 0 \n");
}

// Main calls a library that declares main in turn, so the two refer to each other. The library's
// text is changed between runs, and each run must use the present one, whether modules lie beside
// the sources or in a folder of their own.
TEST_F(OrxrunTest, CompilesCalledModulesFromTheirPresentTexts) {
    auto write = [&](const char* name, const std::string& text) { std::ofstream(folder / name) << text; };
    fs::create_directory(folder / "far");
    write("far/main.orx", "'$Include: 'said.txt'\nSub Main\nSay\nEnd Sub\n");
    write("far/said.txt", "Declare Sub Say BasicLib \"Lib\" ()\n");
    for (const char* word : {"old", "new"}) {
        for (const char* arguments : {"far/main.orx", "--out modules far/main.orx"}) {
            write("far/lib.orx", "Declare Sub Main BasicLib \"main\" ()\nSub Say\nPrint \"" +
                                     std::string(word) + "\"\nEnd Sub\n");
            EXPECT_EQ(Run(arguments), 0) << Errors();
            EXPECT_EQ(Output(), std::string(word) + '\n') << arguments;
        }
    }
    // With the text unchanged, the module must not even be written again.
    const fs::file_time_type compiled = fs::last_write_time(folder / "modules/lib.orb");
    EXPECT_EQ(Run("--out modules far/main.orx"), 0);
    EXPECT_EQ(fs::last_write_time(folder / "modules/lib.orb"), compiled);
    // The library in the current folder is a decoy: the one beside main.orx counts. That one no
    // longer compiles, as its Next has no For, and neither its older module nor the decoy may run
    // instead.
    write("lib.orx", "Sub Say\nPrint \"another\"\nEnd Sub\n");
    write("far/lib.orx", "Sub Say\nNext\nEnd Sub\n");
    EXPECT_EQ(Run("far/main.orx"), 1);
    EXPECT_EQ(Output(), "");
    EXPECT_NE(Errors().find("lib.orx(2) E-"), std::string::npos) << Errors();
}

TEST_F(OrxrunTest, WritesTheModuleBesideTheSourceOrWhereItIsTold) {
    EXPECT_EQ(Run("--out modules hello.orx"), 0) << Errors();
    EXPECT_EQ(Output(), "Hello, world\n");
    EXPECT_TRUE(fs::exists(folder / "modules/hello.orb"));
    EXPECT_FALSE(fs::exists(folder / "hello.orb"));

    fs::copy(folder / "hello.orx", folder / "grüße.orx");
    EXPECT_EQ(Run("grüße.orx"), 0) << Errors();
    EXPECT_TRUE(fs::exists(folder / "grüße.orb"));

    // Two names of 150 characters make a relative path of more than 300, though each name alone is
    // allowed.
    fs::path deep = fs::path(std::string(150, 'd')) / std::string(150, 'd');
    fs::create_directories(folder / deep);
    fs::copy(folder / "hello.orx", folder / deep);
    EXPECT_EQ(Run((deep / "hello.orx").native()), 0) << Errors();
}

TEST_F(OrxrunTest, ShowsWhatWasPrintedWhileItWaitsAndWhenItIsStopped) {
    // The semicolon leaves the line open, so the text must appear without a line end to push it
    // out.
    std::ofstream(folder / "wait.orx") << "Sub Main\nPrint \"working\";\nDo: Loop\nEnd Sub\n";
    // With exec the program takes the shell's place and process id. Otherwise the signal below
    // would reach the shell and leave the endless macro running.
    std::string call = "cd '" + folder.native() + "' && exec '" + program.native() + "' wait.orx >out 2>err";
    pid_t process = fork();
    if (process == 0) {
        execl("/bin/sh", "sh", "-c", call.c_str(), nullptr);
        // Reached only if the shell can't be started. It ends the child without running the rest
        // of the tests a second time.
        _exit(1);
    }
    // Waits up to 10 seconds, 100 times a tenth, and goes on as soon as something is there.
    for (int tenths = 0; tenths < 100 && Output().empty(); tenths++) usleep(100000);
    EXPECT_EQ(Output(), "working");
    kill(process, SIGTERM);
    int status = 0;
    waitpid(process, &status, 0);
    // The program must end by the signal itself, not exit with a status of its own.
    EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGTERM) << status;
}

TEST_F(OrxrunTest, KeepsWhatWasPrintedWhenALibraryEndsTheProgram) {
    // Neither function flushes the buffers of the C library, so step 1 survives only if it was
    // written out before the call. The status isn't checked, because one ends by a signal and the
    // other by exiting.
    for (const char* end : {"abort", "_exit"}) {
        std::ofstream(folder / "end.orx")
            << "Declare Sub Leave Lib \"libc.so.6\" Alias \"" << end << "\" (ByVal status As Long)\n"
            << "Sub Main\nPrint \"step 1\"\nLeave 3\nPrint \"step 2\"\nEnd Sub\n";
        Run("end.orx");
        EXPECT_EQ(Output(), "step 1\n") << end;
    }
}

TEST_F(OrxrunTest, RunsTheExampleThatReads) {
    fs::copy("examples/sales.orx", folder);
    // "soon" is no date, so that line is left out. The other two count as one region despite the
    // capital, and 1,200 keeps its comma as part of the amount: 250.50 + 1200 = 1,450.50.
    std::ofstream(folder / "orders") << "North, 3/14/26, 250.50\nWest, soon, 5\nnorth, 4/1/26, 1,200\n";
    EXPECT_EQ(Run("sales.orx", "out", "orders"), 0) << Errors();
    EXPECT_EQ(Output(),
              "Type orders such as North, 3/14/26, 250.50, and an empty line at the end.\n"
              "Left out: Illegal function call\n"
              "Region        Orders        Total         Latest\n"
              "North          2            1,450.50      1 Apr 2026\n");
}

TEST_F(OrxrunTest, RunsTheExampleThatQueriesADatabase) {
    fs::create_directory(folder / "examples");
    // A copy keeps the compiled module, which goes beside its source, out of the real examples.
    fs::copy("examples/shop", folder / "examples/shop");
    EXPECT_EQ(Run("examples/shop/regions.orx"), 0) << Errors();
    EXPECT_EQ(Output(),
              "Region        Orders        Amount\n"
              "Europe        14            5,372.63\n"
              "Asia          4             1,794.39\n"
              "Americas      6             1,441.57\n");
}

TEST_F(OrxrunTest, ListsTheCodeWithoutRunningIt) {
    EXPECT_EQ(Run("--dump hello.orx"), 0) << Errors();
    EXPECT_EQ(Output(), "hello.orm\n");
    std::string listing = contentsOf(folder / "hello.orm");
    EXPECT_NE(listing.find("STATEMENT (6)"), std::string::npos) << listing;
    EXPECT_NE(listing.find("Print \"Hello, world\""), std::string::npos) << listing;

    fs::remove(folder / "hello.orm");
    std::ofstream(folder / "other") << "kept";
    // The listing must replace the link rather than be written through it, or the file it points
    // to would be lost.
    fs::create_symlink("other", folder / "hello.orm");
    // The first call left this module behind, and its listing must equal the one made from the
    // source.
    EXPECT_EQ(Run("--dump hello.orb"), 0) << Errors();
    EXPECT_EQ(contentsOf(folder / "hello.orm"), listing);
    EXPECT_EQ(contentsOf(folder / "other"), "kept");
}

TEST_F(OrxrunTest, ReplacesNoFilesOfTheUser) {
    for (const char* name : {"hello.orb", "hello.orm"}) std::ofstream(folder / name) << "my notes";
    // The macro still runs when its module can't be stored; there is only a message.
    EXPECT_EQ(Run("hello.orx"), 0);
    EXPECT_EQ(Output(), "Hello, world\n");
    EXPECT_NE(Errors().find("hello.orb is no compiled macro, so it stays as it is"), std::string::npos);
    // Listing, in contrast, fails as long as the foreign module is there. Once that is removed,
    // the foreign listing stops it.
    EXPECT_EQ(Run("--dump hello.orx"), 3);
    fs::remove(folder / "hello.orb");
    EXPECT_EQ(Run("--dump hello.orx"), 3);
    EXPECT_NE(Errors().find("hello.orm is no listing of a macro, so it stays"), std::string::npos);
    EXPECT_EQ(contentsOf(folder / "hello.orm"), "my notes");
}

TEST_F(OrxrunTest, SaysWhatItCannotDo) {
    std::ofstream(folder / "wrong.orx") << "Sub Main\n    Next\nEnd Sub\n";
    std::ofstream(folder / "empty.orx") << "";
    fs::copy(folder / "hello.orx", folder / "hello");
    fs::copy(folder / "hello.orx", folder / "source.orm");
    struct {
        const char* arguments;
        int status;
        const char* message;
    } cases[] = {
        {"", 3, "orxrun: no macro file given"},
        {"--dmup hello.orx", 3, "orxrun: unknown option --dmup"},
        {"--out nowhere hello.orx", 3, "orxrun: nowhere is no folder"},
        {"missing.orx", 3, "missing.orx: file not found"},
        {"--dump missing.orb", 3, "missing.orb: file not found"},
        {"--dump source.orm", 3, "source.orm: its listing would replace it"},
        {"modules", 3, "modules: not a file"},
        {"hello", 3, "hello: the name needs an extension"},
        {"empty.orx", 3, "empty.orx: there is no Sub Main to run"},
        {"empty.orb", 3, "empty.orb: a module, not a macro source"},
        {"wrong.orx hello.orx", 1, "wrong.orx(2) E-"},
        {"hello.orx missing.orx wrong.orx", 3, "missing.orx: file not found"},
    };
    // Status 3 is for wrong calls and files, 1 for macros that don't compile. The message has to
    // come first in the errors. In the last case the missing file is reported although wrong.orx
    // wouldn't compile either.
    for (const auto& [arguments, status, message] : cases) {
        SCOPED_TRACE(arguments);
        EXPECT_EQ(Run(arguments), status);
        EXPECT_TRUE(Errors().starts_with(message)) << Errors();
    }
}

TEST_F(OrxrunTest, NamesTheLineThatFailedAlsoInAnIncludedFile) {
    std::ofstream(folder / "half.inc") << "Sub Halve(n As Integer)\n\nPrint 1 / n\nEnd Sub\n";
    std::ofstream(folder / "main.orx") << "'$Include: 'half.inc'\nSub Main\nHalve 0\nEnd Sub\n";
    std::ofstream(folder / "own.orx")
        << "'$Include: 'half.inc'\nSub Main\nDim n As Integer\nPrint 1 / n\nEnd Sub\n";
    EXPECT_EQ(Run("main.orx"), 2);
    EXPECT_TRUE(Errors().starts_with("half.inc!Halve(3) - R11 ")) << Errors();
    // Here the error is in the macro's own text. Its line is 4 as its author sees it, without the
    // lines that the include brings in.
    EXPECT_EQ(Run("own.orx"), 2);
    EXPECT_TRUE(Errors().starts_with("own!Main(4) - R11 ")) << Errors();
}

TEST_F(OrxrunTest, RunsMacrosWithNamesAsLongAsCanBe) {
    // 251 characters and the extension make 255, the usual limit for a file name on Linux. A
    // temporary file with a longer name beside it couldn't be created.
    const std::string name = std::string(251, 'x') + ".orx";
    fs::copy(folder / "hello.orx", folder / name);
    EXPECT_EQ(Run(name), 0) << Errors();
}

TEST_F(OrxrunTest, FailsWhenItsOutputIsLost) {
    // Every write to /dev/full fails for lack of space, which may show only when buffers are
    // flushed.
    EXPECT_EQ(Run("hello.orx", "/dev/full"), 3);
    EXPECT_EQ(Errors(), "orxrun: the output could not be written\n");
}

TEST_F(OrxrunTest, EndsLinesWhereTheMacroDoes) {
    std::ofstream(folder / "lines.orx")
        << "Sub Main\nPrint \"a\";\nPrint \"b\"\nPrint\nPrint \"c\",\nEnd Sub\n";
    EXPECT_EQ(Run("lines.orx"), 0) << Errors();
    EXPECT_EQ(Output(), "ab\n\nc             ");
}
