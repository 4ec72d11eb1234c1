// Runs the scripts of tests/scriptagent/scripts/ as users do. NAME.out beside a script holds what it prints.

#include <gtest/gtest.h>
#include <sys/wait.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <set>
#include <string>
#include <thread>

#include "postgres_server.h"
#include "reporting/connections/connection_list.h"
#include "reporting/databases/connection.h"
#include "reporting/files/universe_file.h"
#include "temporary_folder.h"

namespace fs = std::filesystem;

namespace {

// Gives each test a temporary folder with a copy of the shop and runs the real program there
// through the shell. What it printed is read back from out.txt and err.txt. Tests that need both
// streams in their order call the shell themselves and write into one file.
class Reporter : public testing::Test {
protected:
    Reporter() { CopyShop(); }

    // Copies into the working directory. A copy fails where the file exists already, so this needs
    // a new folder each time.
    void CopyShop() {
        for (const char* name : {"shop.db", "Shop.universe", "sales.document"})
            fs::copy(sources / "examples/shop" / name, name);
    }

    // The shell splits the arguments, so a name with blanks needs quotation marks. Input comes
    // from /dev/null, so nothing can wait for an answer. The next call overwrites both output
    // files: read them before. A call that didn't end by itself gives -1.
    int Run(const std::string& arguments) {
        std::string call = program.native() + " " + arguments + " >out.txt 2>err.txt </dev/null";
        int status = std::system(call.c_str());
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }

    // Members are made in this order: the sources are found from the directory where the tests
    // start, before the temporary folder takes its place.
    fs::path sources = fs::current_path();
    fs::path program = fs::read_symlink("/proc/self/exe").replace_filename("reporter");
    TemporaryFolder folder;
};

}  // namespace

// Each script runs in a folder of its own and has to print exactly what its .out file holds. A new
// script needs no change here, just the two files.
TEST_F(Reporter, RunsScripts) {
    int count = 0;
    for (const auto& file : fs::directory_iterator(sources / "tests/scriptagent/scripts")) {
        fs::path script = file.path();
        if (script.extension() != ".spt") continue;
        TemporaryFolder own;  // scripts change their document and leave files
        CopyShop();
        fs::copy(script, script.filename());
        EXPECT_EQ(Run("--document sales " + script.filename().native()), 0) << script << own.Read("err.txt");
        // replace_extension changes script itself, so this comes after the copy and the run that
        // need the .spt name.
        EXPECT_EQ(own.Read("out.txt"), own.Read(script.replace_extension(".out").native())) << script;
        count++;
    }
    // An empty or wrong directory would otherwise pass without running a script.
    EXPECT_GT(count, 0);
}

// The examples share one folder and run in the order of the list, so later ones see what earlier
// ones left. For each, one telling part of the output is compared, and below some of the files it
// writes.
TEST_F(Reporter, RunsTheExamples) {
    for (const auto& file : fs::directory_iterator(sources / "examples/shop"))
        if (file.path().extension() == ".spt") fs::copy(file.path(), file.path().filename());
    fs::copy(sources / "examples/shop/events", "events");
    // The "/" can't be part of a file's name. each_region still prints the name with it, but
    // writes Asia-Pacific.xlsx.
    const char* renameRegion =
        "sqlite3 shop.db \"UPDATE region SET region_name='Asia/Pacific' WHERE region_name='Asia'\"";
    ASSERT_EQ(std::system(renameRegion), 0);  // it becomes the name of a file
    // The environment passes to the reporter, where an example can read it.
    setenv("COUNTRY", "France", 1);
    struct {
        const char *script, *part;  // of what it prints
    } cases[] = {
        {"revenue", "\nBrazil\tPots\t112.86\t22\n"},
        {"explore", "\n    shows Measures > Revenue\n"},
        {"sellers", "Moreau 3 \nLindqvist 2 \nTanaka 2 \nSilva 1 \n"},
        {"publish", "/published\n"},
        {"monthly", "\nBrazil:  2 rows\n"},
        {"question", "Jardins d'\xc3\x89t\xc3\xa9, Lyon\n"},
        {"filter", "/large.txt\n"},
        {"each_region", "Americas 5 rows\nAsia/Pacific 4 rows\n"},
        {"events/refresh", "Asking the database for sales\nDone\n"},
        {"first_report", "countries.pdf has 6 rows\n"},
        {"new_report", "suppliers has 3 reports\n"},
    };
    for (auto [script, part] : cases) {
        EXPECT_EQ(Run(std::string("--document sales ") + script + ".spt"), 0);
        EXPECT_NE(folder.Read("out.txt").find(part), std::string::npos) << folder.Read("out.txt");
    }
    // The whole file is compared: a heading and two rows must be left after the filter, with tabs
    // between values and CR LF after each line.
    EXPECT_EQ(folder.Read("large.txt"),
              "Country\tCategory\tRevenue\tQuantity\r\nGermany\tPlants\t1152\t18\r\nGermany\tTools\t1719."
              "63\t93\r\n");
    EXPECT_TRUE(fs::exists("regions/Asia-Pacific.xlsx"));
    EXPECT_NE(folder.Read("refreshes.txt").find(" 17 rows\r\n"), std::string::npos);
    EXPECT_NE(folder.Read("published/all.htm").find("<td>Pots</td>"), std::string::npos);
    EXPECT_TRUE(fs::exists("published/Customers.xlsx"));
    fs::directory_iterator monthly("monthly");
    EXPECT_EQ(std::distance(begin(monthly), end(monthly)), 18);  // of six countries
}

// Output before the first refresh is written but comes with a message that names the data
// provider. After the refresh, the same PrintOut must say nothing more.
TEST_F(Reporter, TellsThatRowsAreMissingBeforeTheFirstRefresh) {
    folder.Write("a.spt",
                 "Sub Main\nActiveDocument.Reports(1).PrintOut \"a.pdf\"\n"
                 "ActiveDocument.DataProviders(2).ConvertTo ExpExcel, 0, \"a\"\nPrint \"refreshed\"\n"
                 "ActiveDocument.Refresh\nActiveDocument.PrintOut \"a.pdf\"\nEnd Sub\n");
    // One file for both streams shows which messages came before "refreshed". The exit status
    // isn't looked at.
    std::system((program.native() + " --document sales a.spt >all.txt 2>&1").c_str());
    const std::string told = folder.Read("all.txt");
    EXPECT_NE(told.find("\"Revenue by country\": It was never refreshed"), std::string::npos) << told;
    EXPECT_NE(told.find("\"Customers\": It was never refreshed"), std::string::npos) << told;
    // Ending here means that the last PrintOut, after the refresh, added no message.
    EXPECT_TRUE(told.ends_with("ActiveDocument.Refresh first.\nrefreshed\n")) << told;
}

// A failed refresh has two outcomes. Without earlier rows, printing and converting raise errors
// 2014 and 2012 and write no file. With earlier rows, these are kept and written, and a message
// says that they are old.
TEST_F(Reporter, PretendsNoRowsAfterARefreshThatFailed) {
    folder.Write("a.spt",
                 "Sub Main\nOn Error Resume Next\nDim rows As ZuDataProvider\nDocuments.Add.Activate\n"
                 "Set rows = ActiveDocument.DataProviders.AddQueryTechnique(\"Shop\")\n"
                 "rows.SQL = \"SELECT a FROM nowhere\"\nrows.Refresh\n"
                 "ActiveDocument.Reports.CreateQuickReport\nActiveDocument.PrintOut \"none.pdf\"\nPrint Err\n"
                 "rows.ConvertTo ExpExcel, 0, \"none\"\nPrint Err\n"
                 "rows.SQL = \"SELECT region_name FROM region\"\nrows.Refresh\n"
                 "ActiveDocument.PrintOut \"new.pdf\"\nrows.SQL = \"SELECT a FROM nowhere\"\nrows.Refresh\n"
                 "ActiveDocument.PrintOut \"old.pdf\"\nEnd Sub\n");
    // No document is named, as the script adds and activates its own.
    Run("a.spt");
    EXPECT_EQ(folder.Read("out.txt"), " 2014 \n 2012 \n");
    EXPECT_FALSE(fs::exists("none.pdf") || fs::exists("none.xlsx"));
    EXPECT_TRUE(fs::exists("new.pdf") && fs::exists("old.pdf"));
    const std::string told = folder.Read("err.txt");
    EXPECT_NE(told.find("there are no rows, and nothing is written"), std::string::npos) << told;
    EXPECT_NE(told.find("what is written has its earlier rows"), std::string::npos) << told;
}

// The formats are set in the universe, not in the document, and have to reach RTF, HTML and the
// saved document's output alike.
TEST_F(Reporter, ShowsValuesByTheFormatsOfTheUniverse) {
    reporting::UniverseFile universe("Shop.universe");
    // The object is looked up by class and name, then changed through its id. It has to exist,
    // since the result of the search is used at once.
    auto setFormat = [&](const char* owner, const char* object, const char* format) {
        universe.Universe().Objects().Modify(
            universe.Universe().FindObject(owner, object)->Id(),
            [&](reporting::ObjectValues& values) { values.format.numberFormat = format; });
    };
    // Six digits before the decimal point are forced and one is kept behind it: 112.86 becomes
    // 000,112.9.
    setFormat("Measures", "Revenue", "000,000.0");
    setFormat("Customers", "Customer since", "dd.mm.yyyy");
    // The reporter is another program and reads the file, so the change has to be saved before it
    // runs.
    universe.Save("Shop.universe");
    folder.Write("a.spt",
                 "Sub Main\nActiveDocument.DataProviders(2).SQL = \"VALUES ('','','1066-10-14'), "
                 "('','','0001-01-01')\"\n"
                 "ActiveDocument.Refresh\nActiveDocument.Reports(1).ExportAsRtf \"a\"\n"
                 "Print ActiveDocument.DataProviders(2).Columns(3)(2)\n"
                 "ActiveDocument.Save\nActiveDocument.LuskSave 1\nEnd Sub\n");
    EXPECT_EQ(Run("--document sales a.spt"), 0) << folder.Read("err.txt");
    EXPECT_NE(folder.Read("a.rtf").find("000,112.9\\cell"), std::string::npos);
    // The year 1066 follows the format of the universe, while the first day of year 1 stays as the
    // database wrote it.
    for (const char* value : {">000,112.9<", ">14.10.1066<", ">0001-01-01<"})
        EXPECT_NE(folder.Read("sales.htm").find(value), std::string::npos) << value;
    EXPECT_EQ(folder.Read("out.txt"), "0001-01-01\n");  // scripts have no such date
}

TEST_F(Reporter, RunsOneProcedureAndTellsWhatIsWrong) {
    folder.Write(
        "a.spt",
        "Sub Main\nEnd Sub\nSub Total\nPrint \"total\"\nx = 0\nx = 1 / x\nEnd Sub\nSub Show(x)\nEnd Sub\n");
    // Though "Print 1" stands before the wrong line, nothing is printed: the script is compiled as
    // a whole before it runs.
    folder.Write("b.spt", "Sub Main\nPrint 1\nPrint ActiveDocument.Nonsense\nEnd Sub\n");
    // Six declarations of one name give five messages, one for each after the first.
    folder.Write("e.spt", "Sub Main\nDim a, a, a, a, a, a\nEnd Sub\n");
    // A call without arguments to a procedure further down compiles and fails when it runs, with
    // R53. In d.spt the call has arguments, and the compiler already refuses it. Run by name,
    // Later works.
    folder.Write("c.spt", "Sub Main\nLater\nEnd Sub\nSub Later\nPrint \"Größe\"\nEnd Sub\n");
    folder.Write("d.spt", "Sub Main\nLater 1, 2\nEnd Sub\nSub Later(a, b)\nEnd Sub\n");
    struct {
        const char* arguments;
        int status;
        const char* output;
        const char* errors;
    } cases[] = {
        {"a.spt", 0, "", ""},
        {"a.spt Total", 1, "total\n", "a!Total(6) - R11 \"Division by zero: x is 0\"\n"},
        {"a.spt Missing", 1, "",
         "a.spt: there is no procedure Missing to run\nreporter: a.spt has the procedures Main, Total, "
         "Show.\n"},
        {"a.spt Show", 1, "",
         "OrxRun failed: (5) - Illegal function call\n"
         "a.spt: Show needs arguments, so it can't be run by itself\n"},
        {"b.spt", 1, "", "b.spt(3) E--2478: Nonsense is not a member of the class ZuDocument\n"},
        {"e.spt", 1, "",
         "e.spt(2) E--2110: Variable 'a' redefinition: declared in line 2\n"
         "e.spt(2) E--2110: Variable 'a' redefinition: declared in line 2\n"
         "e.spt(2) E--2110: Variable 'a' redefinition: declared in line 2\n"
         "e.spt(2) E--2110: Variable 'a' redefinition: declared in line 2\n"
         "e.spt(2) E--2110: Variable 'a' redefinition: declared in line 2\n"},
        {"c.spt", 1, "",
         "c!Main(2) - R53 \"File 'Later' not found. The procedure Later stands below its call: "
         "move it up, or Declare it above\"\n"},
        {"d.spt", 1, "",
         "d.spt(2) E--2330: Too many arguments to implicit call to 'Later': it stands in line 4: move it up, "
         "or "
         "Declare it above\n"},
        {"c.spt Later", 0, "Größe\n", ""},
        {"missing.spt", 1, "", "missing.spt: file not found\n"},
    };
    for (auto [arguments, status, output, errors] : cases) {
        EXPECT_EQ(Run(arguments), status) << arguments;
        EXPECT_EQ(folder.Read("out.txt"), output) << arguments;
        EXPECT_EQ(folder.Read("err.txt"), errors) << arguments;
    }
    // A document that can't be opened ends the run with 1, and the message shows the name with its
    // extension.
    EXPECT_EQ(Run("--document missing a.spt"), 1);
    EXPECT_NE(folder.Read("err.txt").find("missing.document"), std::string::npos);
}

// Printed text and messages go to different streams, but both end in one file here. They must
// stand there in the order in which they came about, so printed text can't wait in a buffer while
// a message overtakes it.
TEST_F(Reporter, PrintsInOrderWithWhatFails) {
    folder.Write("a.spt",
                 "Sub Main\nFor i = 1 To 3: Print i; \";\";: Next\nPrint\n"
                 "ActiveDocument.SaveAs\nPrint \"saved\"\nError 5\nEnd Sub\n");
    std::system((program.native() + " --document sales a.spt >all.txt 2>&1").c_str());
    EXPECT_EQ(folder.Read("all.txt"),
              " 1 ; 2 ; 3 ;\n"
              "reporter: Nothing was saved: the script has to name the file.\n"
              "saved\na!Main(6) - R5 \"Illegal function call\"\n");
}

// The ";" leaves the line open. The message must not be joined to "waiting", so a line break comes
// before it.
TEST_F(Reporter, BeginsLinesForErrors) {
    folder.Write("a.spt", "Sub Main\nPrint \"waiting\";\nError 5\nEnd Sub\n");
    std::system((program.native() + " a.spt >all.txt 2>&1").c_str());
    EXPECT_EQ(folder.Read("all.txt"), "waiting\na!Main(3) - R5 \"Illegal function call\"\n");
}

// Ending the reporter must also end the query it waits for, or the server would go on working for
// nobody. The query sleeps for 60 seconds; the two waits take about 20 at most, so it can't have
// finished by itself.
TEST_F(Reporter, StopsTheDatabaseWhenItIsEnded) {
    PostgresServer server("");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    fs::current_path(folder.Path(""));  // the server has one of its own
    reporting::UniverseFile universe("Shop.universe");
    universe.Universe().ModifyDefinition([&](reporting::UniverseDefinition& definition) {
        definition.connectionText = server.ConnectionText();
    });
    universe.Save("Shop.universe");
    folder.Write("a.spt",
                 "Sub Main\nActiveDocument.DataProviders(1).SQL = \"SELECT pg_sleep(60)\"\n"
                 "ActiveDocument.DataProviders(1).Refresh\nEnd Sub\n");
    // The list of connections is kept below this directory. The test and the reporter, which
    // inherits the variable, then use the same list, and not that of whoever runs the test.
    setenv("XDG_CONFIG_HOME", folder.Path("config").c_str(), 1);
    // The reporter refuses a document's connection that isn't in the user's list, and then no
    // query would start.
    reporting::ConnectionList().Store("", {.name = "Shop", .text = server.ConnectionText()});
    reporting::Connection observer(server.ConnectionText(), "");
    // Asks up to 200 times with 50 ms between, so for about 10 seconds, until the number of
    // sleeping queries is the wanted one. The observer's own query waits for no PgSleep and isn't
    // counted.
    auto waitUntilItRuns = [&](const char* count) {
        for (int attempt = 0; attempt < 200; ++attempt) {
            reporting::ResultSet rows = observer.Read(
                "SELECT count(*) FROM pg_stat_activity WHERE state = 'active' AND wait_event = 'PgSleep'");
            if (toText(rows.columns[0].At(0)) == count) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
        return false;
    };
    // The shell prints its process id, and exec puts the reporter into the same process. The
    // signal below therefore reaches the reporter and not a shell around it.
    FILE* run = popen(("echo $$; exec " + program.native() + " --document sales a.spt 2>&1").c_str(), "r");
    char line[100] = "";
    pid_t process = std::atoi(std::fgets(line, sizeof line, run));
    // Ending it earlier would prove nothing, as the query has to be running on the server first.
    EXPECT_TRUE(waitUntilItRuns("1"));
    kill(process, SIGTERM);
    EXPECT_TRUE(waitUntilItRuns("0"));
    // Waits for the process to end and releases it.
    pclose(run);
    unsetenv("XDG_CONFIG_HOME");
}

// SaveAs and Open without a name would ask the user for a file. Here there is nobody to ask, so
// each leaves a message, and the script goes on and ends with 0.
TEST_F(Reporter, TellsThatNobodyCanChooseFiles) {
    folder.Write("a.spt", "Sub Main\nActiveDocument.SaveAs\nDocuments.Open\nEnd Sub\n");
    EXPECT_EQ(Run("--document sales a.spt"), 0);
    EXPECT_EQ(folder.Read("err.txt"),
              "reporter: Nothing was saved: the script has to name the file.\n"
              "reporter: Nothing was opened: the script has to name the file.\n");
}

// Which may have the same name in each folder. A document without one finds that of the folder where the
// program was started.
TEST_F(Reporter, FindsUniversesBesideTheirDocuments) {
    // north and south get their own database and a universe that bears the folder's name. bare
    // gets the document alone, and so has to find the universe above it.
    for (const char* name : {"north", "south", "bare"}) {
        fs::create_directory(name);
        fs::copy("sales.document", fs::path(name) / "sales.document");
        if (name == std::string("bare")) continue;
        fs::copy("shop.db", fs::path(name) / "shop.db");
        reporting::UniverseFile universe("Shop.universe");
        // The file keeps the name Shop.universe in each folder; just the name inside differs. That
        // is what the script prints to show which one was found.
        universe.Universe().ModifyDefinition(
            [&](reporting::UniverseDefinition& definition) { definition.name = name; });
        universe.Save(fs::path(name) / "Shop.universe");
    }
    // One customer instead of seven shows that south reads its own database and not merely its own
    // universe.
    std::system("sqlite3 south/shop.db 'DELETE FROM customer WHERE customer_id > 1'");
    folder.Write("a.spt",
                 "Sub Show(d As ZuDocument)\nd.Refresh\n"
                 "Print d.DataProviders(\"Customers\").Columns(1).Count;\n"
                 "Print d.DataProviders.AddQueryTechnique(\"Shop\").UniverseName\nEnd Sub\n"
                 "Sub Main\nShow Documents.Open(\"north/sales\")\nShow Documents.Open(\"south/sales\")\n"
                 "Show Documents.Open(\"bare/sales\")\nEnd Sub\n");
    // The results must not depend on which document was opened first, or on whether one was opened
    // at all.
    for (const char* document : {"", "--document north/sales ", "--document sales "}) {
        EXPECT_EQ(Run(std::string(document) + "a.spt"), 0) << folder.Read("err.txt");
        EXPECT_EQ(folder.Read("out.txt"), " 7 north\n 1 south\n 7 Shop\n") << document;
    }
    folder.Write(
        "south/b.spt",
        "Sub Main\nPrint Documents.Add.DataProviders.AddQueryTechnique(\"Shop\").UniverseName\nEnd Sub\n");
    // A new document has no folder yet. With the universe of the starting folder gone, the one
    // beside the script in south has to be found.
    fs::remove("Shop.universe");
    EXPECT_EQ(Run("south/b.spt"), 0) << folder.Read("err.txt");
    EXPECT_EQ(folder.Read("out.txt"), "south\n");
}

// Wherever it is started, and although scripts lack some of the letters.
TEST_F(Reporter, WritesFilesBesideTheDocumentUnderTheirOwnNames) {
    // Two letters of this folder's name can't be held by scripts. ActiveDocument.Path must still
    // lead MkDir and the exports to the real folder.
    fs::create_directory("Łódź");
    for (const char* name : {"shop.db", "Shop.universe", "sales.document"})
        fs::rename(name, fs::path("Łódź") / name);
    folder.Write("a.spt", R"script(
Sub Main
    Dim p As ZuDataProvider, q As ZuDataProvider, r As ZuReport, city As String, folder As String, i
    folder = ActiveDocument.Path & "/out"
    MkDir folder
    Set r = ActiveDocument.Reports(1)
    Set p = ActiveDocument.DataProviders(2)
    Set q = ActiveDocument.DataProviders(1)
    p.SQL = "SELECT 'x', column1, '2023-01-09' FROM (VALUES ('Zürich'), (char(321)||'ar'))"
    p.Refresh
    For i = 1 To 2
        city = p.Columns("City")(i)
        On Error Resume Next
        p.ConvertTo ExpAsciiCSV, 0, "out/" & city
        If Err Then Print city; " "; Left$(Error$, 22): Exit For
        q.SQL = "SELECT '" & city & "', '', 1, 2"
        q.Refresh
        r.Name = "Sales of " & city
        r.ExportAsText "out/" & city
        r.ExportAsHtml folder, city & " St. Gallen", 0, 0, 0, 0, 0, 0, 0, 0
        r.PrintOut "out/" & city & ".pdf"
        ActiveDocument.SaveAs "out/2026 " & city
    Next
End Sub)script");
    EXPECT_EQ(Run("--document Łódź/sales a.spt"), 0) << folder.Read("err.txt");
    // char(321) is "Ł", which the script sees as "?". Writing to "?ar" would give a file with a
    // wrong name, so it is refused, and the loop ends there.
    EXPECT_EQ(folder.Read("out.txt"), "?ar A file can't be named \n");
    // Comparing the complete set also shows that nothing was left under a distorted name. The "."
    // in "St. Gallen" is no extension: .htm is added behind it.
    std::set<std::string> names;
    for (const auto& entry : fs::directory_iterator("Łódź/out")) names.insert(entry.path().filename());
    EXPECT_EQ(names, (std::set<std::string>{"2026 Zürich.document", "Zürich St. Gallen.htm", "Zürich.csv",
                                            "Zürich.pdf", "Zürich.txt"}));
    EXPECT_NE(folder.Read("Łódź/out/Zürich St. Gallen.htm").find("Sales of Zürich"), std::string::npos);
}

// A document may have come with links, to files of whoever got it.
TEST_F(Reporter, FollowsLinksWithinTheFolderOfTheDocumentAlone) {
    // create_directory changes nothing when the folder is there already, so it may stand in the
    // loop.
    for (const char* name : {"shop.db", "Shop.universe", "sales.document"}) {
        fs::create_directory("received");
        fs::rename(name, fs::path("received") / name);
    }
    folder.Write("letter", "Dear Ana");
    fs::create_directory("own");
    // Each link has the name that one of the exports below will choose, and leads to the letter
    // outside the document's folder.
    for (const char* name : {"all.htm", "all.document", "all.csv", "all.pdf"})
        fs::create_symlink("../letter", fs::path("received") / name);
    fs::create_symlink("../own", "received/folder");
    // This link stays within the folder. Its target doesn't exist yet and has to be created by the
    // export.
    fs::create_symlink("later.txt", "received/inside.txt");
    folder.Write(
        "write.spt",
        "Sub Main\nOn Error Resume Next\nWith ActiveDocument\n.Refresh\n.PrintOut \"inside.txt\"\n"
        ".PrintOut \"all.pdf\"\n.SaveAs \"all\"\n.DataProviders(1).ConvertTo ExpAsciiCSV, 0, \"all\"\n"
        "Print .ExportSheetsAsHtml(\"folder/new\", \"all\", \"\", 0, 0, 0, 0, 0, 0, 0, 0, 0)\n"
        "Print .Reports(1).ExportAsHtml(\"all\", 0, 0, 0, 0, 0, 0, 0, 0, 0)\nEnd With\nEnd Sub\n");
    // Errors are expected here, so the status isn't compared; the files and messages tell the
    // outcome.
    Run("--document received/sales write.spt");
    EXPECT_EQ(folder.Read("letter"), "Dear Ana");
    EXPECT_TRUE(fs::is_empty("own"));
    EXPECT_GT(folder.Read("received/later.txt").size(), 0u);
    // The message has to name both the link and where it leads, so that the user can see why
    // nothing was written.
    const std::string errors = folder.Read("err.txt"),
                      line = folder.Path("received/all.pdf") + " leads to " + folder.Path("letter");
    EXPECT_NE(errors.find(line), std::string::npos) << errors;
    // One line for each of the five refused exports, and none for inside.txt.
    EXPECT_EQ(std::ranges::count(errors, '\n'), 5) << errors;
}

// A script for each region may well run beside the others.
TEST_F(Reporter, PrintsAllPagesOfProgramsThatRunTogether) {
    // Four programs print 20 times each into one folder. Fewer than 80 files would mean that two
    // of them chose the same name and one overwrote the other.
    folder.Write("a.spt",
                 "Sub Main\nActiveDocument.Refresh\nFor i = 1 To 20\nActiveDocument.Print\nNext\nEnd Sub\n");
    const std::string call = program.native() + " --document sales a.spt & ";
    // The shell's wait makes the call return after all four have ended, so the files can be
    // counted.
    EXPECT_EQ(std::system((call + call + call + call + "wait").c_str()), 0);
    EXPECT_EQ(std::distance(fs::directory_iterator("printed"), fs::directory_iterator()), 80);
}

// The cases build on each other: the scripts stored first are listed, run and taken out later. A
// script is stored under the name of its file without .spt. The Latin-1 byte in hello.spt has to
// be printed as UTF-8.
TEST_F(Reporter, KeepsScriptsInDocuments) {
    folder.Write("hello.spt", "Sub Main\nPrint \"Main\"\nEnd Sub\nSub Other\nPrint \"\xd6ther\"\nEnd Sub\n");
    fs::copy("hello.spt", "second.spt");
    struct {
        const char* arguments;
        int status;
        const char *output, *errors;
    } cases[] = {
        {"--store hello.spt", 0, "", ""},
        {"--store second.spt", 0, "", ""},
        {"--scripts", 0, "hello\nsecond\n", ""},
        {"--run hello", 0, "Main\n", ""},
        {"--run hello Other", 0, "Öther\n", ""},
        {"--run none", 1, "",
         "reporter: The document has no script none. --scripts lists those that it has.\n"},
        {"--take-out hello", 1, "", "reporter: hello.spt exists already.\n"},
    };
    for (auto [arguments, status, output, errors] : cases) {
        EXPECT_EQ(Run(std::string("--document sales ") + arguments), status) << arguments;
        EXPECT_EQ(folder.Read("out.txt"), output) << arguments;
        EXPECT_EQ(folder.Read("err.txt"), errors) << arguments;
    }
    // This is no directory, so the temporary copy that --run needs can't be made. The reason has
    // to appear in the message.
    setenv("TMPDIR", "/dev/null", 1);
    EXPECT_EQ(Run("--document sales --run hello"), 1);
    EXPECT_EQ(folder.Read("err.txt"),
              "reporter: The script can't be put into the folder for temporary files: Not a directory.\n");
    unsetenv("TMPDIR");
    std::string text = folder.Read("hello.spt");
    fs::remove("hello.spt");
    // The link leads to a file that doesn't exist. Looking just for the target would call the name
    // free, and the script would be written to "strange".
    fs::create_symlink("strange", "hello.spt");  // which may have come with the document
    EXPECT_EQ(Run("--document sales --take-out hello"), 1);
    EXPECT_FALSE(fs::exists("strange"));
    fs::remove("hello.spt");
    // Taking a script out also removes it from the document. As that can't be done here, no file
    // may stay behind either, or the script would exist twice.
    fs::permissions("sales.document", fs::perms::owner_read);
    EXPECT_EQ(Run("--document sales --take-out hello"), 1);
    EXPECT_FALSE(fs::exists("hello.spt"));
    fs::permissions("sales.document", fs::perms::owner_write, fs::perm_options::add);
    EXPECT_EQ(Run("--document sales --take-out hello"), 0) << folder.Read("err.txt");
    EXPECT_EQ(folder.Read("hello.spt"), text);
    // One script is left, so --take-out has moved hello and not copied it.
    Run("--document sales --scripts");
    EXPECT_EQ(folder.Read("out.txt"), "second\n");
    // The name has a "." but doesn't end in .spt, so ".2b" must not be cut off as if it were an
    // extension.
    fs::copy("hello.spt", "stock v1.2b");
    Run("--document sales --store \"stock v1.2b\"");
    Run("--document sales --scripts");
    EXPECT_EQ(folder.Read("out.txt"), "second\nstock v1.2b\n");
    // The same text in Latin-1, in UTF-8 and in UTF-8 with a mark at its start, then a letter that
    // Latin-1 lacks. Each has to come back byte for byte, whichever encoding the file had.
    for (const char* written :
         {"' St\xfchle", "' St\xc3\xbchle", "\xef\xbb\xbf' St\xc3\xbchle", "' \xe2\x86\x92"}) {
        folder.Write("hello.spt", written);
        EXPECT_EQ(Run("--document sales --store hello.spt"), 0);
        fs::remove("hello.spt");
        EXPECT_EQ(Run("--document sales --take-out hello"), 0);
        EXPECT_EQ(folder.Read("hello.spt"), written);
    }
}

namespace {

// In place of quillon stands a program that does what SESSION says with the script, its "$3".
class EditingReporter : public Reporter {
protected:
    EditingReporter() {
        fs::create_directory("bin");
        fs::copy(program, "bin/reporter");
        fs::create_directory_symlink(program.parent_path().parent_path() / "lib", "lib");
        folder.Write("bin/quillon", "#!/bin/sh\neval \"$SESSION\"\n");
        fs::permissions("bin/quillon", fs::perms::owner_all);
        program = folder.Path("bin/reporter");
        setenv("XDG_CONFIG_HOME", folder.Path("config").c_str(), 1);
    }
    // The environment belongs to the whole test process and would reach the tests that follow.
    ~EditingReporter() override {
        unsetenv("XDG_CONFIG_HOME");
        unsetenv("SESSION");
    }

    // The session is shell code: it can write to "$3" as a user would save, send signals, or call
    // the reporter a second time. The result is the reporter's exit status.
    int Edit(const std::string& session) {
        setenv("SESSION", session.c_str(), 1);
        return Run("--document sales --edit a");
    }

    // Reads the document's database directly, without the reporter, so a wrong answer from it
    // can't hide what is stored. sqlite3 adds a line break, which the comparisons have to include.
    std::string TextInDocument() {
        std::system(
            "sqlite3 sales.document \"SELECT content FROM storage_entry WHERE name = 'a' AND storage LIKE "
            "'Script%'\" >text.txt");
        return folder.Read("text.txt");
    }
};

}  // namespace

// Text that was saved in quillon must reach the document even if the session ends badly. First the
// signals come while the editor still runs: the reporter has to outlive them and store what is
// written afterwards.
TEST_F(EditingReporter, StoresWhatWasSavedWhenQuillonEnds) {
    folder.Write("a.spt", "'first");
    ASSERT_EQ(Run("--document sales --store a.spt"), 0);
    // The terminal is closed, and Ctrl+C pressed.
    EXPECT_EQ(Edit("kill -HUP $PPID; kill -INT $PPID; sleep 0.1; echo -n \"'afterwards\" >\"$3\""), 0);
    EXPECT_EQ(TextInDocument(), "'afterwards\n");
    // The working copy is removed once the document has the text.
    EXPECT_TRUE(fs::is_empty("config/orx/scripts"));

    // First quillon itself is interrupted, then the reporter is killed, so it can't tidy up. Both
    // times the saved text has to wait for the next session.
    for (const char* end : {"kill -INT $$", "kill -KILL $PPID"}) {
        SCOPED_TRACE(end);
        const std::string saved = std::string("'before ") + end[5];
        EXPECT_NE(Edit("echo -n \"" + saved + "\" >\"$3\"; " + end), 0);
        // This session changes nothing. It opens with the text kept from the broken one, and that
        // text is then stored in the document.
        EXPECT_EQ(Edit("cp \"$3\" opened.txt"), 0);
        EXPECT_EQ(folder.Read("opened.txt"), saved);
        EXPECT_EQ(TextInDocument(), saved + '\n');
    }
}

// Storing a newer version of the same file is silent. If the script was changed inside the
// document since, that text exists nowhere else, so it is first written to a file beside the old
// one.
TEST_F(EditingReporter, KeepsWhatAStoredFileReplaces) {
    // Returns the messages, which are empty when nothing had to be rescued.
    auto store = [&](const char* text) {
        folder.Write("a.spt", text);
        EXPECT_EQ(Run("--document sales --store a.spt"), 0);
        EXPECT_EQ(TextInDocument(), text + std::string("\n"));
        return folder.Read("err.txt");
    };
    EXPECT_EQ(store("'first"), "");
    EXPECT_EQ(store("'second"), "");  // the file's next version
    EXPECT_EQ(Edit("echo -n \"'written in the document\" >\"$3\""), 0);
    fs::permissions("sales.document", fs::perms::owner_read);
    // The document can't take the new text, so its present script isn't replaced, and no copy of
    // it may appear.
    EXPECT_EQ(Run("--document sales --store a.spt"), 1);
    EXPECT_FALSE(fs::exists("a 2.spt"));
    fs::permissions("sales.document", fs::perms::owner_write, fs::perm_options::add);
    EXPECT_EQ(store("'second"),
              "reporter: The document had another script a. It is in " + folder.Path("a 2.spt") + " now.\n");
    EXPECT_EQ(folder.Read("a 2.spt"), "'written in the document");
    // The document now holds what the file gave it, so neither storing it again nor the next
    // version makes another copy.
    EXPECT_EQ(store("'second"), "");
    EXPECT_EQ(store("'third"), "");
    EXPECT_FALSE(fs::exists("a 3.spt"));
}

// During the session either another reporter stores its own script a, or the document becomes
// read-only. The written text isn't forced into the document; it stays in a file that the message
// names.
TEST_F(EditingReporter, KeepsWhatWasWrittenWhenTheDocumentDoesNotTakeIt) {
    for (const auto& [meanwhile, error] :
         {std::pair("echo \"'theirs\" >a.spt; bin/reporter --document sales --store a.spt",
                    "reporter: Somebody else has changed the script a meanwhile.\n"),
          {"chmod a-w sales.document", "sales.document is write-protected"}}) {
        folder.Write("a.spt", "'first\n");
        ASSERT_EQ(Run("--document sales --store a.spt"), 0);
        EXPECT_EQ(Edit(std::string(meanwhile) + "\necho \"'mine\" >\"$3\""), 1) << meanwhile;
        const std::string errors = folder.Read("err.txt"), told = "What you have written is in ";
        EXPECT_NE(errors.find(error), errors.npos) << errors;
        const std::size_t place = errors.find(told);
        ASSERT_NE(place, errors.npos) << errors;
        // The path stands between the told words and the last "." of the messages. Searching from
        // the end keeps the dots within the path.
        const std::string file = errors.substr(place + told.size(), errors.rfind('.') - place - told.size());
        EXPECT_EQ(folder.Read(file), "'mine\n");
        // The next round opens the same script and must not find this text waiting.
        fs::remove(file);
        fs::permissions("sales.document", fs::perms::owner_write, fs::perm_options::add);
    }
}

// The first run turns the procedure into old.spt and says so. The second finds it done and is
// silent. When old.spt has other contents, it may be the user's own work: the run fails and leaves
// it as it is.
TEST_F(Reporter, MakesScriptsOfOldProcedures) {
    folder.Write("old.procedure", "setdocumentname \"June\"\n");
    EXPECT_EQ(Run("--document sales old.procedure"), 0);
    EXPECT_NE(folder.Read("err.txt").find("old.procedure has become the script "), std::string::npos);
    EXPECT_EQ(Run("--document sales old.procedure"), 0);
    EXPECT_EQ(folder.Read("err.txt"), "");
    folder.Write("old.spt", "Sub Main\nEnd Sub\n");
    EXPECT_EQ(Run("--document sales old.procedure"), 1);
    EXPECT_EQ(folder.Read("old.spt"), "Sub Main\nEnd Sub\n");
}

// One run changes and saves the document, and another one shows it, so what is printed must have
// come from the file. Conditions, their order "#2 OR #1", the removed result and the three rows
// all have to survive, as show.spt refreshes nothing.
TEST_F(Reporter, KeepsWhatScriptsSave) {
    folder.Write("change.spt",
                 "Sub Main\nDim q As ZuQuery\nSet q = ActiveDocument.DataProviders(2).Queries(1)\n"
                 "q.Conditions.Add \"Geography\", \"Country\", \"in list\", \"Germany;Brazil\"\n"
                 "q.Conditions.Add \"Customers\", \"City\", \"is null\", \"\"\n"
                 "q.Conditions.Format = \"#2 OR #1\"\nq.Results.RemoveByIndex 3\n"
                 "ActiveDocument.DataProviders(2).Refresh\nActiveDocument.Save\nEnd Sub\n");
    folder.Write("show.spt",
                 "Sub Main\nDim p As ZuDataProvider\nSet p = ActiveDocument.DataProviders(2)\n"
                 "Print p.Queries(1).Conditions(1).Operand(1); p.Queries(1).Conditions.Format\n"
                 "Print p.Columns(1).Count; p.Columns.Count; p.Columns(1)(1)\nEnd Sub\n");
    EXPECT_EQ(Run("--document sales change.spt"), 0) << folder.Read("err.txt");
    EXPECT_EQ(Run("--document sales show.spt"), 0);
    EXPECT_EQ(folder.Read("out.txt"), "Germany;Brazil (#2 OR #1) \n 3  2 Balkon & Beet\n");
}

// A refresh has to read the database again, not the rows kept in the document. So the sum changes
// with the table, and without the database the run fails instead of printing 429 once more.
TEST_F(Reporter, ReadsWhatTheDatabaseHoldsNow) {
    folder.Write("rows.spt",
                 "Sub Main\nActiveDocument.Refresh\n"
                 "Print ActiveDocument.Evaluate(\"Sum([Revenue by country].[Quantity])\")\nEnd Sub\n");
    Run("--document sales rows.spt");
    EXPECT_EQ(folder.Read("out.txt"), " 429 \n");
    ASSERT_EQ(
        std::system("sqlite3 shop.db \"UPDATE order_line SET quantity = quantity + 1 WHERE order_id = 1\""),
        0);
    Run("--document sales rows.spt");
    EXPECT_NE(folder.Read("out.txt"), " 429 \n");
    fs::remove("shop.db");
    EXPECT_EQ(Run("--document sales rows.spt"), 1);
    EXPECT_NE(folder.Read("err.txt").find("Command failed"), std::string::npos) << folder.Read("err.txt");
}

// Three states of the user's list follow each other: the connection is missing, it is there
// without a password, and it has one. Just the last can read the table, and the first two have
// messages of their own that say what to do.
TEST_F(Reporter, UsesThePasswordThatIsKeptWithTheConnection) {
    PostgresServer server("CREATE TABLE a (x INT)\nINSERT INTO a VALUES (7)\n", "secret");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    fs::current_path(folder.Path(""));  // the server has one of its own
    setenv("XDG_CONFIG_HOME", folder.Path("config").c_str(), 1);
    reporting::UniverseFile universe("Shop.universe");
    universe.Universe().ModifyDefinition([&](reporting::UniverseDefinition& definition) {
        definition.connectionName = "Sales";
        definition.connectionText = server.ConnectionText();
    });
    universe.Save("Shop.universe");
    folder.Write("a.spt",
                 "Sub Main\nDim p As ZuDataProvider\nSet p = ActiveDocument.DataProviders(1)\n"
                 "p.SQL = \"SELECT x FROM a\"\np.Refresh\nPrint p.Columns(1)(1)\nEnd Sub\n");
    EXPECT_EQ(Run("--document sales a.spt"), 1);
    EXPECT_NE(folder.Read("err.txt").find("connection isn't among yours"), std::string::npos);
    // The name and text match those in the universe, but the password is left out.
    reporting::ConnectionList().Store("", {.name = "Sales", .text = server.ConnectionText()});
    EXPECT_EQ(Run("--document sales a.spt"), 1);
    EXPECT_EQ(folder.Read("err.txt").find("reporter: No password is kept for the connection Sales. "), 0u);
    // The first argument is the name of the entry that is there already; it was empty for the new
    // one.
    reporting::ConnectionList().Store(
        "Sales", {.name = "Sales", .text = server.ConnectionText(), .password = "secret"});
    EXPECT_EQ(Run("--document sales a.spt"), 0) << folder.Read("err.txt");
    EXPECT_EQ(folder.Read("out.txt"), "7\n");
    unsetenv("XDG_CONFIG_HOME");
}

// SQL that stands in a document can read but not write. Each case tries another way: functions
// that write files or load libraries, a change hidden behind WITH, a setting of the database and a
// second database file. The messages differ because different rules stop them.
TEST_F(Reporter, LetsDocumentsOnlyReadTheirDatabase) {
    struct {
        const char *sql, *error;
    } attacks[] = {
        {"SELECT blob_export(x'41','evil')", "no such function: blob_export"},
        {"SELECT load_extension('evil.so')", "not authorized"},
        {"WITH a AS (SELECT 1) DELETE FROM employee RETURNING *", "attempt to write a readonly database"},
        {"PRAGMA journal_mode=wal", "not authorized"},
        {"ATTACH 'evil' AS e", "The SQL text is no single query. Nothing was run."},
    };
    // The bytes of the whole file are kept, so a change is noticed wherever it happens.
    std::string before = folder.Read("shop.db");
    for (auto [sql, error] : attacks) {
        folder.Write("a.spt", "Sub Main\nActiveDocument.DataProviders(1).SQL = \"" + std::string(sql) +
                                  "\"\nActiveDocument.DataProviders(1).Refresh\nEnd Sub\n");
        EXPECT_EQ(Run("--document sales a.spt"), 1) << sql;
        EXPECT_NE(folder.Read("err.txt").find(error), std::string::npos) << folder.Read("err.txt");
    }
    EXPECT_FALSE(fs::exists("evil"));
    EXPECT_EQ(folder.Read("shop.db"), before);

    // A macro's own connection keeps all rights, also while the document's one is open.
    folder.Write(
        "b.spt",
        "Sub Main\nActiveDocument.Refresh\nDim c As Long\nc = SQLOpen(\"DRIVER=SQLite3;DATABASE=shop.db\")\n"
        "Print SQLExecQuery(c, \"CREATE TABLE made (x)\") >= 0\nEnd Sub\n");
    EXPECT_EQ(Run("--document sales b.spt"), 0) << folder.Read("err.txt");
    // The new table has to be in the file, which shows that the limits belong to the document's
    // connection and not to the whole program.
    EXPECT_NE(folder.Read("shop.db"), before);
}

// Tamrel.spt is found in the working directory and its procedures are called by their names.
// Refreshing a single data provider calls no event, so "before" and "after" appear once, for
// ActiveDocument.Refresh. OnStart comes before the script and OnQuit after it.
TEST_F(Reporter, RunsTheUsersMacrosForEvents) {
    folder.Write("Tamrel.spt",
                 "Sub OnStart\nPrint \"start\"\nEnd Sub\nSub OnQuit\nPrint \"quit\"\nEnd Sub\n"
                 "Sub OnBeforeRefreshDocument\nPrint \"before\"\nEnd Sub\n"
                 "Sub OnAfterRefreshDocument\nPrint \"after \"; ActiveDataProvider.Name\nEnd Sub\n");
    folder.Write("refresh.spt",
                 "Sub Main\nActiveDocument.DataProviders(2).Refresh\nActiveDocument.Refresh\n"
                 "Print ActiveDataProvider.Name\nEnd Sub\n");
    EXPECT_EQ(Run("--document sales refresh.spt"), 0);
    EXPECT_EQ(folder.Read("out.txt"), "start\nbefore\nafter Revenue by country\nCustomers\nquit\n");
    EXPECT_EQ(folder.Read("err.txt"), "");

    // A mistake in the user's macros is reported with its file and line, but the script itself
    // still runs and ends with 0.
    folder.Write("Tamrel.spt", "Sub OnStart\nx =\nEnd Sub\n");
    EXPECT_EQ(Run("--document sales refresh.spt"), 0);
    EXPECT_EQ(folder.Read("err.txt").find(folder.Path("Tamrel.spt") + "(2) E--2393"), 0u);
}

// The name inside the universe differs from the name of its file and contains a ".". Scripts get
// the inner name and can use it to add a data provider, which then bears it too.
TEST_F(Reporter, NamesUniversesAsTheyNameThemselves) {
    reporting::UniverseFile universe("Shop.universe");
    universe.Universe().ModifyDefinition(
        [](reporting::UniverseDefinition& definition) { definition.name = "Shop v1.2"; });
    universe.Save("Shop.universe");
    folder.Write("a.spt",
                 "Sub Main\nDim p As ZuDataProvider\nSet p = ActiveDocument.DataProviders(1)\n"
                 "Print p.UniverseName\n"
                 "Print ActiveDocument.DataProviders.AddQueryTechnique(p.UniverseName).UniverseName\n"
                 "Print ActiveDocument.DataProviders(ActiveDocument.DataProviders.Count).Name\n"
                 "p.Refresh\nEnd Sub\n");
    EXPECT_EQ(Run("--document sales a.spt"), 0) << folder.Read("err.txt");
    EXPECT_EQ(folder.Read("out.txt"), "Shop v1.2\nShop v1.2\nShop v1.2\n");
    // Without its universe a document still opens, and the name is empty instead of an error.
    fs::remove("Shop.universe");
    folder.Write("a.spt", "Sub Main\nPrint ActiveDocument.DataProviders(1).UniverseName\nEnd Sub\n");
    EXPECT_EQ(Run("--document sales a.spt"), 0);
    EXPECT_EQ(folder.Read("out.txt"), "\n");
}

// Quit within OnStart ends the program before Main, but OnQuit still runs. This has to hold with
// and without a named procedure.
TEST_F(Reporter, EndsWhenTheMacroForItsStartQuits) {
    folder.Write("Tamrel.spt",
                 "Sub OnStart\nPrint \"start\"\nApplication.Quit\nEnd Sub\n"
                 "Sub OnQuit\nPrint \"quit\"\nEnd Sub\n");
    folder.Write("a.spt", "Sub Main\nPrint \"main\"\nEnd Sub\n");
    for (const char* arguments : {"a.spt", "a.spt Main"}) {
        EXPECT_EQ(Run(arguments), 0);
        EXPECT_EQ(folder.Read("out.txt") + folder.Read("err.txt"), "start\nquit\n") << arguments;
    }
}

// The script prints the same file again and again. It makes "begun" after the first print, so the
// signal comes while june.pdf exists and probably while it is being replaced.
TEST_F(Reporter, LeavesNoUnfinishedFilesWhenItIsEnded) {
    folder.Write("loop.spt", R"(
Sub Main
    ActiveDocument.Refresh
    Do
        ActiveDocument.PrintOut "out/june.pdf"
        If Dir$("begun") = "" Then Open "begun" For Output As 1: Close 1
    Loop
End Sub)");
    fs::create_directory("out");
    // exec makes $! the reporter itself and not a shell around it. The second wait returns its
    // status, which isn't 0 after the signal.
    const std::string call = "exec " + program.native() +
                             " --document sales loop.spt >log 2>&1 & "
                             "while [ ! -e begun ]; do sleep 0.01; done; kill $!; wait $!";
    EXPECT_NE(std::system(call.c_str()), 0);
    // june.pdf alone may be left; a second entry would be a half-written file.
    EXPECT_EQ(std::distance(fs::directory_iterator("out"), fs::directory_iterator()), 1);
}
