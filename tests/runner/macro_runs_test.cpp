/*
 * Runs whole macros through the debugger and compares what they print, what the console and status
 * line tell, and which files appear. Most of the tests concern the way from source to module: a
 * run saves the active editor, compiles what has changed along with the modules it calls, and then
 * starts Main. The rest cover nested runs, arguments and results, the log file and input. Sources
 * are often rewritten on disk behind an open editor, which works because a run takes its text from
 * the file.
 */
#include <filesystem>

#include "dialogs/false_windows.h"
#include "platform/spelled_names.h"
#include "runner/debugging_host.h"
#include "runner/macro_file.h"

namespace fs = std::filesystem;
using namespace std::chrono_literals;

TEST_F(HostTest, ListsCompileErrorsAndWalksThroughThem) {
    FileEditor& editor = Edit("v.orx", "Sub Main\n  x% = \n  Next\nEnd Sub\n");
    host.debugger.RunCommand();
    ASSERT_EQ(host.errors.ErrorCount(), 2) << host.console;
    EXPECT_TRUE(host.console.ends_with("2 Errors in " + editor.path + "\r\n")) << host.console;
    EXPECT_EQ(host.GetRunState(), RunState::error);
    EXPECT_EQ(editor.errors, (std::vector<int>{2, 3}));

    std::vector<std::string> walk;
    for (auto step : {&CompileErrors::NextError, &CompileErrors::NextError, &CompileErrors::NextError,
                      &CompileErrors::PreviousError, &CompileErrors::NextError, &CompileErrors::NextError}) {
        (host.errors.*step)();
        // The status begins with a path that differs from run to run, so the comparison starts at
        // the parenthesis; "(2) Error" is nine characters long. The end of the list has no
        // parenthesis and is kept whole.
        std::size_t place = host.status.find('(');
        walk.push_back(place == std::string::npos ? host.status : host.status.substr(place, 9));
    }
    EXPECT_EQ(walk, (std::vector<std::string>{"(2) Error", "(3) Error", "End of error list.", "(3) Error",
                                              "End of error list.", "(2) Error"}));
    folder.Write("v.orx", "Sub Main\nEnd Sub\n");
    host.debugger.RunCommand();
    EXPECT_EQ(editor.errors, std::vector<int>{});
    EXPECT_EQ(host.GetRunState(), RunState::editing);
}

TEST_F(HostTest, CountsWhatACompileFound) {
    const struct {
        std::vector<int16_t> kinds;
        const char* summary;
    } cases[] = {
        {{errorMessage, warningMessage, warningMessage}, "1 Error and 2 Warnings in "},
        {{errorMessage, errorMessage}, "2 Errors in "},
        {{warningMessage}, "1 Warning in "},
    };
    FileEditor& editor = Edit("v.orx", "Sub Main\nEnd Sub\n");
    for (const auto& [kinds, summary] : cases) {
        // Puts messages into the list just before the compile and answers 99, which CompileMacro
        // hands back as its result. The source itself is sound, so the summary counts the added
        // messages alone.
        host.answer = [&, &kinds = kinds](HostNotice& notice) {
            if (notice.event != HostEvent::beforeCompile) return 0;
            for (int16_t kind : kinds)
                host.errors.AddCompileMessage(kind, kind == 30 ? 7 : -9002, 4, "f", "t");
            return 99;
        };
        host.console.clear();
        EXPECT_EQ(host.compiler.CompileMacro(editor), 99);
        EXPECT_TRUE(host.console.ends_with(summary + editor.path + "\r\n")) << host.console;
        // Numbers are filled up to four digits, 7 becoming 0007, while -9002 keeps its minus sign
        // after the dash. Each form may appear just when messages of its kind were added.
        EXPECT_EQ(host.console.find("f(4) E-0007: t\r\n") != std::string::npos, host.errors.ErrorCount() > 0);
        EXPECT_EQ(host.console.find("f(4) W--9002: t\r\n") != std::string::npos,
                  host.errors.WarningCount() > 0);
    }
}

// No file named File1 exists. The save that comes before the run changes the path to named.orx, so
// a path read before the save would lead nowhere.
TEST_F(HostTest, RunsAMacroThatGetsItsNameJustBefore) {
    folder.Write("named.orx", "Sub Main\n  Print \"runs\"\nEnd Sub\n");
    FileEditor& editor = host.Open(folder.Path("File1"));
    editor.modified = true;
    editor.newPath = folder.Path("named.orx");
    host.debugger.RunCommand();
    EXPECT_EQ(host.output, "runs\r\n") << host.status;
}

// The text goes between the quotes of a Basic string as it is, so it must hold no quote or line
// break.
static std::string saying(const std::string& text) {
    return "Sub Main\n  Print \"" + text + "\"\nEnd Sub\n";
}

TEST_F(HostTest, RunsItsPresentTextWhateverWasCompiledBefore) {
    auto run = [&](FileEditor& editor) {
        host.output.clear();
        host.active = &editor;
        host.debugger.RunCommand();
        return host.output;
    };
    // Two sources in different folders whose modules are both named v; the runs with loaded
    // modules below must not mix them up.
    FileEditor &editor = Edit("v.orx", saying("one")), &other = Edit("other/v.orx", saying("other"));
    EXPECT_EQ(run(editor), "one\r\n");
    const std::string first = folder.Read("v.orb");

    folder.Write("v.orx", saying("two"));
    // Makes the changed source a day old, hence older than its module. Comparing times alone would
    // run "one" again.
    fs::last_write_time(folder.Path("v.orx"), fs::file_time_type::clock::now() - 24h);
    EXPECT_EQ(run(editor), "two\r\n");
    folder.Write("v.orb", first);  // newer than the source, and sound
    EXPECT_EQ(run(editor), "two\r\n");
    folder.Write("v.orb", "damaged");
    EXPECT_EQ(run(editor), "two\r\n");

    host.keepsModules = true;  // the engine knows them by their names alone
    EXPECT_EQ(run(editor) + run(other) + run(editor), "two\r\nother\r\ntwo\r\n");

    // With no source left to compile, the module counts as it stands: it holds "one", although
    // "two" ran last.
    fs::remove(folder.Path("v.orx"));
    folder.Write("v.orb", first);
    EXPECT_EQ(run(editor), "one\r\n") << "a module without a source runs";
}

// Each damaged module is tried twice: called from another macro, where the console tells of it,
// and run by itself, where the status line does.
TEST_F(HostTest, NamesADamagedModuleThatHasNoSource) {
    FileEditor& library = Edit("library.orx", "Sub Main\nEnd Sub\nSub Say\nPrint \"one\"\nEnd Sub\n");
    host.debugger.RunCommand();
    const std::string whole = folder.Read("library.orb");
    // As long as the source is there, a damaged module is simply compiled anew, and there would be
    // nothing to tell.
    fs::remove(folder.Path("library.orx"));
    std::string changed = whole;
    changed[4] ^= 1;
    FileEditor& calling = Edit("v.orx", "Declare Sub Say BasicLib \"library\" ()\nSub Main\nSay\nEnd Sub\n");
    // Cut off after five bytes, short of its last byte, and of full length with one bit changed.
    // The last can't be noticed by the size.
    for (const std::string& damaged : {whole.substr(0, 5), whole.substr(0, whole.size() - 1), changed}) {
        folder.Write("library.orb", damaged);
        const std::string told = folder.Path("library.orb") + " is damaged. Compile its source";
        host.console.clear();
        host.active = &calling;
        host.debugger.RunCommand();
        EXPECT_NE(host.console.find(told), std::string::npos) << host.console;
        host.active = &library;
        host.debugger.RunCommand();
        EXPECT_NE(host.status.find(told), std::string::npos) << host.status;
    }
}

// The first run has to announce its compile, or the empty console after the second would prove
// nothing.
TEST_F(HostTest, SaysNothingOfCompilingAnUnchangedMacro) {
    Edit("v.orx", saying("one"));
    host.debugger.RunCommand();
    EXPECT_TRUE(host.console.starts_with("Compiling ")) << host.console;
    host.console.clear();
    host.debugger.RunCommand();
    EXPECT_EQ(host.console, "");
}

TEST_F(HostTest, CompilesTheModulesThatAMacroCalls) {
    // The declaration arrives through an included file and spells the name with a capital, unlike
    // library.orx, so the search must follow includes and disregard case.
    folder.Write("declared.txt", "Declare Sub Say BasicLib \"Library\" ()\n");
    folder.Write("library.orx",
                 "Declare Sub Again BasicLib \"other\" ()\nSub Say\nPrint \"one\"\nAgain\nEnd Sub\n");
    // Declares the library that in turn calls this module. The two refer to each other, so
    // following the calls must end at a module already met.
    folder.Write("other.orx", "Declare Sub Say BasicLib \"library\" ()\nSub Again\nPrint \"two\"\nEnd Sub\n");
    // The second line is a comment to Basic; "none" must not be looked for, as there is no such
    // file.
    Edit("v.orx", "'$Include: 'declared.txt'\n' BasicLib \"none\"\nSub Main\nSay\nEnd Sub\n");
    host.debugger.RunCommand();
    EXPECT_EQ(host.output, "one\r\ntwo\r\n") << host.console;

    host.output.clear();
    // Changes the module two calls away from v.orx, while v.orx and the library stay as they were.
    // The change has to be found all the same.
    folder.Write("other.orx", "Sub Again\nPrint \"three\"\nEnd Sub\n");
    host.debugger.RunCommand();
    EXPECT_EQ(host.output, "one\r\nthree\r\n") << host.console;

    host.output.clear();
    folder.Write("library.orx", "Sub Say\nPrint 1 +\nEnd Sub\n");
    host.debugger.RunCommand();
    // The error in the library is found before Main starts, so nothing is printed.
    EXPECT_EQ(host.output, "");
    EXPECT_EQ(host.errors.ErrorCount(), 1) << host.console;
}

TEST_F(HostTest, ListsTheErrorsOfAMacroThatIsFoundWhenItsNameIsReached) {
    folder.Write("other.orx", "Sub Main\nPrint 1 +\nEnd Sub\n");
    Edit("v.orx", "Sub Main\nPrint \"one\"\nother \"text\"\nEnd Sub\n");
    host.debugger.RunCommand();
    EXPECT_EQ(host.output, "one\r\n");
    EXPECT_EQ(host.status, "1 Error in " + folder.Path("other.orx")) << host.console;
    EXPECT_EQ(host.GetRunState(), RunState::error);
    EXPECT_EQ(host.editors.front().errors, std::vector<int>{2});
    host.errors.NextError();
    EXPECT_NE(host.status.find("other.orx(2) Error"), std::string::npos) << host.status;

    folder.Write("other.orx", "Sub Main\nEnd Sub\n");
    host.debugger.RunCommand();
    EXPECT_EQ(host.GetRunState(), RunState::editing) << host.console;
}

TEST_F(HostTest, NamesTheLineOfAnIncludedFileWhereAMacroFails) {
    folder.Write("half.inc", "Sub Halve(n As Integer)\n\nPrint 1 / n\nEnd Sub\n");
    Edit("v.orx", "'$Include: 'half.inc'\nSub Main\nHalve 0\nEnd Sub\n");
    host.debugger.RunCommand();
    EXPECT_NE(host.console.find("half.inc!Halve(3) - R11 "), std::string::npos) << host.console;
    EXPECT_EQ(host.pauses, std::vector<int>{3});
}

// The engine tells modules apart by name, not by folder. First "part" clashes with the loaded
// "lib/part", then "lib/v" with the running v.orx. Tell still prints "lib" in both turns, while
// Again is refused instead of running the wrong Tell.
TEST_F(HostTest, RunsNoOtherModuleOfTheSameName) {
    folder.Write("lib/part.orx", "Sub Tell\nPrint \"lib\"\nEnd Sub\n");
    folder.Write("lib/v.orx", "Sub Tell\nPrint \"lib/v\"\nEnd Sub\n");
    folder.Write("part.orx", "Sub Tell\nPrint \"part\"\nEnd Sub\n");
    for (const char* other : {"part", "lib/v"}) {
        host.console.clear();
        Edit("v.orx", std::string("Declare Sub Tell BasicLib \"lib/part\" ()\n") +
                          "Declare Sub Again BasicLib \"" + other + "\" Alias \"Tell\" ()\n" +
                          "Sub Main\nTell\nAgain\nEnd Sub\n");
        host.canShowSources = false;
        host.debugger.RunCommand();
        EXPECT_NE(host.console.find("another name"), std::string::npos) << host.console;
    }
    EXPECT_EQ(host.output, "lib\r\nlib\r\n");
}

// Each macro runs twice, and both macros have a module named v. The text printed shows that
// neither run takes the unwritable file or the other folder's module for its own.
TEST_F(HostTest, RunsAMacroWhoseModuleItCantWrite) {
    for (const char* name : {"one/v.orx", "two/v.orx"}) {
        Edit(name, std::string("Sub Main\n  Print \"") + name + "\"\nEnd Sub\n");
        fs::path module = fs::path(folder.Path(name)).replace_extension(".orb");
        // Write takes names relative to the folder, so the full path is shortened again.
        folder.Write(module.lexically_relative(folder.Path("")).native(), "not ours");
        fs::permissions(module, fs::perms::owner_read);  // so root can't write it either
        host.debugger.RunCommand();
        host.debugger.RunCommand();
    }
    EXPECT_EQ(host.output, "one/v.orx\r\none/v.orx\r\ntwo/v.orx\r\ntwo/v.orx\r\n") << host.console;
    EXPECT_EQ(folder.Read("one/v.orb"), "not ours");
}

TEST_F(HostTest, WritesAListingAfterTheCompile) {
    FileEditor& editor = Edit("v.orx", "Sub Main\nEnd Sub\n");
    host.compiler.dumpAfterCompile = true;
    EXPECT_EQ(host.compiler.CompileMacro(editor), 0);
    std::string line = "Dumping " + folder.Path("v.orb") + " to " + folder.Path("v.orm") + "...done.\r\n";
    EXPECT_TRUE(host.console.ends_with(line)) << host.console;
    EXPECT_TRUE(fs::exists(folder.Path("v.orm")));
}

TEST_F(HostTest, TellsWhatItCantRun) {
    FileEditor& editor = Edit("v.orx", "Sub Other\nEnd Sub\n");
    editor.saveResult = SaveResult::cancelled;
    editor.modified = true;
    host.debugger.RunCommand();
    // The user called off the save, so the run is dropped without a word.
    EXPECT_EQ(host.console + host.status, "");

    // The editor still counts as modified, so this run saves again, now with success, and gets as
    // far as looking for Main.
    editor.saveResult = SaveResult::done;
    host.debugger.RunCommand();
    EXPECT_EQ(host.status, "Error locating procedure MAIN in " + editor.path + " - -1017");
    EXPECT_TRUE(host.console.ends_with("has no Sub Main, where a run begins.\r\n")) << host.console;
    EXPECT_EQ(host.GetRunState(), RunState::editing);

    // Neither opened in the host nor present on disk; RunMacro returns 53, Basic's number for a
    // file not found.
    FileEditor missing(folder.Path("missing.orx"));
    EXPECT_EQ(host.RunMacro(&missing, {}), 53);
    EXPECT_TRUE(host.console.ends_with("missing.orx: file not found\r\n")) << host.console;
}

TEST_F(HostTest, NestsFiveRuns) {
    FileEditor& editor = Edit("v.orx", "Sub Main\n  Print \"a\"\n  Print \"b\"\nEnd Sub\n");
    editor.breakpoints = {2, 3};
    RunRequest request{.stopsAtBreakpoints = true};
    std::vector<ORX_ERROR> results;
    auto runInside = [&] {
        // The result is stored after the inner run returns, so the deepest comes first: the
        // refused start, then four zeros.
        results.push_back(host.RunMacro(&editor, request));
        EXPECT_EQ(host.GetRunState(), RunState::paused);
        host.debugger.RunCommand();
    };
    host.answers.assign(5, runInside);
    for (int i = 0; i < 5; i++) host.answers.push_back([&] { host.debugger.RunCommand(); });
    EXPECT_EQ(host.RunMacro(&editor, request), 0);
    EXPECT_EQ(results, (std::vector<ORX_ERROR>{1, 0, 0, 0, 0}));
    EXPECT_EQ(host.pauses, (std::vector<int>{2, 2, 2, 2, 2, 3, 3, 3, 3, 3}));
    EXPECT_NE(host.console.find("Too many threads\r\n"), std::string::npos);
    EXPECT_EQ(host.output, "a\r\nb\r\na\r\nb\r\na\r\nb\r\na\r\nb\r\na\r\nb\r\n");
}

TEST_F(HostTest, PassesArgumentsAndResults) {
    FileEditor& editor =
        Edit("v.orx", R"(Function Describe(count As Integer, price As Double, unit As String) As String
    Describe = count & unit & price & Command$
    count = count + 1
End Function
)");
#pragma pack(push, 1)
    OrxText unit("kg");
    // The arguments lie end to end as the prototype lists them: count at offset 0, price at 2,
    // unit at 10. Without the packing price would move to offset 8.
    struct {
        int16_t count = 3;
        double price = 2.5;
        orxRef<char> unit;
    } packed;
#pragma pack(pop)
    packed.unit = unit.Get();
    orxRef<char> text = nullptr;
    ProcedureCache* cache = host.procedureCaches.AddProcedureCache();
    RunRequest request{.procedure = "describe",
                       .commandLine = "!",
                       .packedArguments = &packed,
                       .result = &text,
                       .cache = cache};
    // The result type comes first, then the parameters in order.
    request.prototype = {ORX_DATATYPE_STRING, ORX_DATATYPE_INTEGER, ORX_DATATYPE_DOUBLE, ORX_DATATYPE_STRING};
    // Unloading a module makes its cache invalid, as the last lines show, so the module has to
    // stay for the second turn to use the cache.
    host.keepsModules = true;
    // The macro raises count after building its text, and the change comes back into packed. So
    // the turns see 3 and 4, and 5 is left at the end.
    for (const char* expected : {"3kg2.5!", "4kg2.5!"}) {
        EXPECT_EQ(host.RunMacro(&editor, request), 0) << host.console;
        EXPECT_STREQ(text.Get(), expected);
        // The result text belongs to the caller, who frees it before the next run puts another in
        // its place.
        OrxFreeMem(text.Get());
        EXPECT_TRUE(cache->valid);
    }
    EXPECT_EQ(packed.count, 5);

    request.cache = nullptr;
    // Leaves out the type of unit, so the prototype no longer fits the function's three parameters
    // and the run is refused.
    request.prototype.pop_back();
    EXPECT_EQ(host.RunMacro(&editor, request), -3008);
    EXPECT_EQ(OrxUnload(host.Instance(), cache->module), 0);
    EXPECT_FALSE(cache->valid);
}

// The macro lies in sub, but the log is expected one folder above. A run starts the log afresh, a
// zero character is written as a blank, and the Greek letter becomes a question mark.
TEST_F(HostTest, KeepsALogWhereItWasStarted) {
    folder.Write("quillon.log", "what an older macro has printed\r\n");
    Edit("sub/v.orx", "Sub Main\n  Print \"a\"; Chr$(0); \"b\"\nEnd Sub\n");
    host.logsToFile = true;
    host.debugger.RunCommand();
    host.Printf(ConsoleText::output, "%s\r\n", platform::nameFromUtf8("\u03bb.orx").c_str());
    const std::string log = folder.Read("quillon.log");
    EXPECT_TRUE(log.starts_with("Compiling ")) << log;
    EXPECT_TRUE(log.ends_with("a b\r\n?.orx\r\n")) << log;
    EXPECT_EQ(log.find("older"), log.npos);
}

// A semicolon lets "b" follow "a", and an empty Print ends a line of its own. Dividing by the
// unset zero fails before anything is printed. The comma fills "c" up to 14 columns, and the end
// of the run closes that line, so the second run begins on a new one.
TEST_F(HostTest, LeavesALineOpenThatPrintDoesNotEnd) {
    Edit("v.orx",
         "Sub Main\n  On Error Resume Next\n  Print \"a\";\n  Print \"b\"\n  Print\n  Print 1 \\ zero\n"
         "  Print \"c\",\nEnd Sub\n");
    host.debugger.RunCommand();
    host.debugger.RunCommand();
    std::string once = "ab\r\n\r\nc             \r\n";
    EXPECT_EQ(host.output, once + once);
}

// No windows have been set for the engine, so Input fails at once instead of waiting. The macro
// goes on, with the error number in Err and n$ still empty.
TEST_F(HostTest, RefusesToAskWithoutWindows) {
    Edit("v.orx", "Sub Main\n  On Error Resume Next\n  Input \"name\", n$\n  Print Err; n$\nEnd Sub\n");
    host.debugger.RunCommand();
    EXPECT_EQ(host.output, " 51 \r\n");
}

TEST_F(HostTest, SaysWhatAnInputWithoutAPromptIs) {
    const struct {
        const char* statement;
        const char* question;
    } cases[] = {{"Line Input n$", "The macro reads a line from the console:"},
                 {"Input n$", "The macro reads a line from the console:"},
                 {"Input \"Name\", n$", "Name"}};
    ASSERT_EQ(OrxSetWindows(host.Instance(), &FalseWindows::hooks, sizeof FalseWindows::hooks), 0);
    for (auto [statement, question] : cases) {
        FalseWindows::Begin();
        // Prepared before the run, because RunCommand comes back only after the macro has had its
        // answer.
        FalseWindows::Click("OK");
        Edit("v.orx", std::string("Sub Main\n") + statement + "\nEnd Sub\n");
        host.debugger.RunCommand();
        EXPECT_TRUE(
            std::ranges::count(FalseWindows::Newest().controls, question, &FalseWindows::Control::text))
            << statement;
    }
}
