/*
 * Takes documents through their whole life: refreshing from a database, filtering, exporting,
 * saving and opening again, also when the disk is full, another program writes or the process
 * dies. The fixture opens sales.document from a temporary shop and points the application to the
 * universe there; refreshing then fills the data providers, which reports and exports read. What a
 * refresh has to tell arrives through the log. A replaced fsync lets a test act in the middle of a
 * save.
 */
#include "reporting/documents/document.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <sstream>
#include <utility>

#include "platform/sqlite/sqlite_database.h"
#include "reporting/application/refreshes.h"
#include "reporting/documents/exports/export_file.h"
#include "reporting/documents/report_table.h"
#include "reporting/files/file_error.h"
#include "reporting/shop.h"

// Runs once, at the next fsync of this process. A test sets it right before the save that it wants
// to disturb.
static std::function<void()> whileTheDiskWrites;

// The visible symbol in the test program takes precedence over that of the C library, so saves
// inside shared libraries come through here too.
__attribute__((visibility("default"))) int fsync(int file) {  // for the library too
    // The exchange empties the variable before the call. The function may itself save a document
    // and so get here again, which would otherwise never end.
    if (whileTheDiskWrites) std::exchange(whileTheDiskWrites, nullptr)();
    // The system call is made directly, as calling fsync would only lead back to this function.
    return static_cast<int>(syscall(SYS_fsync, file));
}

namespace reporting {
namespace {

class DocumentTest : public testing::Test {
protected:
    DocumentTest() {
        application.directories.Set(Directory::universes, shop.folder.Path(""));
        // Keeps just the last line, and nothing clears it between refreshes, so an old message
        // stays until a new one comes.
        application.log.onLine = [this](const LogLine& line) { lastInLog = line.text; };
    }

    // Ends each value with a bar, so a missing value shows as two bars in a row.
    std::string Row(const DataProvider& provider, std::size_t row) {
        std::string text;
        for (const ResultColumn& column : provider.Rows().columns) text += toText(column.At(row)) + '|';
        return text;
    }
    void ChangeDatabase(const std::string& sql) {
        ASSERT_EQ(std::system(("sqlite3 shop.db \"" + sql + "\"").c_str()), 0);
    }
    std::string ErrorOfRefresh() { return refreshDocument(application, document) ? "none" : lastInLog; }
    // A fatal failure leaves only this helper, not the test that called it.
    void Refresh() { ASSERT_EQ(ErrorOfRefresh(), "none"); }

    Shop shop;
    Application application{"test"};
    std::string lastInLog;
    std::string path = shop.folder.Path("sales.document");
    std::shared_ptr<Document> document = Document::Open(path);
    // These references belong to the document opened above and don't follow when another one is
    // assigned to it.
    DataProvider& revenue = *document->DataProviders().at(0);
    DataProvider& customers = *document->DataProviders().at(1);
};

TEST_F(DocumentTest, BringsTheRowsOfItsDatabase) {
    EXPECT_EQ(document->Name(), "sales");
    // The opened document has no rows yet; they come with the first refresh.
    EXPECT_EQ(revenue.Rows().RowCount(), 0u);
    Refresh();
    ASSERT_EQ(revenue.Rows().RowCount(), 17u);
    EXPECT_EQ(Row(revenue, 0), "Brazil|Pots|112.86|22|");
    EXPECT_EQ(Row(revenue, 16), "Portugal|Tools|971.01|49|");
    EXPECT_EQ(Row(customers, 1), "Casa Verde||2020-02-29|");
    EXPECT_TRUE(document->IsModified());
    EXPECT_TRUE(customers.LastExecution());

    FormulaColumns columns = formulaColumns(*document);
    EXPECT_EQ(Formula("Sum([Revenue by country].[Quantity])").Evaluate(columns), Value(std::int64_t{429}));
    EXPECT_EQ(Formula("Max([Customer since])").Evaluate(columns), Value(DateTime{2022, 4, 4}));

    ChangeDatabase("UPDATE customer SET city='Recife' WHERE customer_name='Casa Verde'");
    // A change in the database doesn't show until the next refresh.
    EXPECT_EQ(Row(customers, 1), "Casa Verde||2020-02-29|");
    Refresh();
    EXPECT_EQ(Row(customers, 1), "Casa Verde|Recife|2020-02-29|");
}

TEST_F(DocumentTest, KeepsAllRowsWhenOneDataProviderFails) {
    Refresh();
    customers.SetSql("SELECT nonsense");
    ChangeDatabase("DELETE FROM order_line");
    // The first data provider could have been refreshed and would now have no rows. It keeps its
    // 17, since a refresh replaces the rows of all data providers or of none.
    EXPECT_EQ(ErrorOfRefresh(), "Data provider \"Customers\": no such column: nonsense (1)");
    EXPECT_EQ(revenue.Rows().RowCount(), 17u);
    EXPECT_EQ(customers.Rows().RowCount(), 7u);
    // The queries are still in the definition after SetSql, so they can be taken from there to
    // replace the wrong SQL.
    std::vector<Query> queries = customers.Definition().queries;
    queries.front().sorts.clear();
    customers.SetQueries(queries);
    customers.SetLimits(3, 0);
    EXPECT_EQ(ErrorOfRefresh(), "none");
    EXPECT_EQ(revenue.Rows().RowCount(), 0u);
    EXPECT_EQ(customers.Rows().RowCount(), 3u);
}

TEST_F(DocumentTest, TellsWhatRowsLack) {
    // The limit equals the 17 rows that there are, so nothing is cut off and nothing may be
    // reported. The universe has to be saved after each change, because a refresh reads it from
    // the folder.
    shop.Universe().ModifyDefinition([](UniverseDefinition& definition) {
        definition.controls[std::size_t(Control::rows)] = {true, 17};
    });
    shop.file->Save(shop.folder.Path("Shop.universe"));
    Refresh();
    EXPECT_EQ(lastInLog, "");  // there are no more
    revenue.SetLimits(16, 0);  // as the user wants it
    Refresh();
    EXPECT_EQ(lastInLog, "");
    // Lifts the user's own limit, so that the 16 of the universe is what cuts the rows and a
    // message is due.
    revenue.SetLimits(0, 0);
    shop.Universe().ModifyDefinition(
        [](UniverseDefinition& definition) { definition.controls[std::size_t(Control::rows)].value = 16; });
    shop.file->Save(shop.folder.Path("Shop.universe"));
    Refresh();
    EXPECT_EQ(revenue.Rows().RowCount(), 16u);
    EXPECT_EQ(
        lastInLog,
        "Data provider \"Revenue by country\": There are more rows than the 16 that the universe allows. "
        "Totals of its columns lack the others.");
    document->Save("cut");
    // That the rows were cut has to be kept in the file, or the title would promise all of them to
    // the next reader.
    const std::shared_ptr<Document> copy = Document::Open("cut");  // as others get it
    exportReports(*copy, copy->Reports(), ReportFormat::html, "cut.html");
    EXPECT_NE(shop.folder.Read("cut.html").find("<h1>First 16 rows of Revenue</h1>"), std::string::npos);
    Report& report = *document->Reports().at(0);
    filterReport(*document, report, {"Quantity", "[Quantity] > 10"});
    EXPECT_EQ(reportTable(*document, report).title, "First 16 rows of Revenue, filtered");

    std::vector<Query> queries = customers.Definition().queries;
    queries.front().sorts = {{shop.Object("Region"), true}};
    customers.SetQueries(queries);
    Refresh();
    EXPECT_EQ(
        lastInLog,
        "Data provider \"Customers\": Its rows aren't sorted by \"Region\", which isn't among the results.");
}

TEST_F(DocumentTest, IsTheSameWhenItIsOpenedAgain) {
    Refresh();
    document->SetAbout({.author = "Ann \"A\"", .comments = "two\nlines"});
    Query query = revenue.Definition().queries.front();
    query.conditions.Add({shop.Condition("Not shipped"), true});
    // Nests the conditions under "any", so that their arrangement has to survive the file as well,
    // not only the list.
    query.conditions.Arrange({ConditionNode::Kind::any, 0, {{}, {ConditionNode::Kind::condition, 1, {}}}});
    revenue.SetQueries({query, Query()});
    // Neither an accent, a data provider number such as 99 nor a formula that compares nothing may
    // be lost or refused on saving.
    document->AddReport({.name = "Été", .dataProvider = 99, .filters = {{"City", "= 1"}}});
    document->File().WriteEntry("Scripts", "a", "Sub Main");
    document->Save("copy");
    EXPECT_EQ(document->Name(), "copy");
    EXPECT_FALSE(document->IsModified());

    std::shared_ptr<Document> copy = Document::Open("copy");
    EXPECT_EQ(copy->About(), document->About());
    EXPECT_EQ(copy->DataProviders().at(0)->Definition(), revenue.Definition());
    EXPECT_EQ(Row(*copy->DataProviders().at(0), 16), Row(revenue, 16));
    EXPECT_EQ(copy->DataProviders().at(1)->LastExecution(), customers.LastExecution());
    EXPECT_EQ(copy->Reports().back()->filters, document->Reports().back()->filters);
    EXPECT_EQ(copy->File().ReadEntry("Scripts", "a"), "Sub Main");
    EXPECT_FALSE(copy->IsModified());
}

TEST_F(DocumentTest, ShowsRowsInReports) {
    Refresh();
    Report& report = *document->Reports().at(1);
    // Builds the table anew at each call from the same report object, so it shows what
    // ChangeReport has just set.
    auto lines = [&] {
        std::ostringstream output;
        exportAsText(output, {reportTable(*document, report)}, ColumnNames::none);
        return output.str();
    };
    Report changed = report;
    // Both filters have to hold. Köln comes after "K" too, but its customer dates from 2022-04-04
    // and fails the second one, which compares a date with a text.
    changed.filters = {{"City", "[City] > \"K\" & \"\""}, {"Customer", "[Customer since] < \"2021-12-31\""}};
    document->ChangeReport(report, changed);
    EXPECT_EQ(lines(),
              "Jardins d'\xc9t\xe9\tLyon\t2019-06-15\r\nMaple & Sons\tToronto\t2020-01-20\r\n"
              "Midori Gardens\tKyoto\t2021-09-09\r\n");
    // The listed values come first in the given order, and one that no row has does no harm.
    customers.SortRows(1, {"Toronto", "nowhere", "Lyon"});
    EXPECT_EQ(lines().substr(0, 12), "Maple & Sons");
    // Quantity belongs to the other data provider. Its maximum is a single value that any row can
    // be compared with, whereas the plain column in the loop below has to fail.
    changed.filters = {{"City", "Max([Quantity]) < 0"}};
    document->ChangeReport(report, changed);
    EXPECT_EQ(lines(), "");
    // Other data has no row that belongs to one of the report.
    for (const ReportFilter& wrong : {ReportFilter{"Size", "1"}, ReportFilter{"City", "[Quantity] < 0"}}) {
        changed.filters = {wrong};
        document->ChangeReport(report, changed);
        EXPECT_THROW(lines(), FormulaError) << wrong.formula;
    }
}

TEST_F(DocumentTest, ExportsWholeFiles) {
    Refresh();
    exportRows(customers, RowsFormat::commas, ColumnNames::first, "cust.csv");
    EXPECT_EQ(
        shop.folder.Read("cust.csv").substr(0, 85),
        "Customer,City,Customer since\r\nBalkon & Beet,K\xf6ln,2022-04-04\r\nCasa Verde,,2020-02-29\r\n");
    std::string rows = shop.folder.Read("cust.csv");
    exportReports(*document, document->Reports(), ReportFormat::html, "sales.html");
    EXPECT_NE(shop.folder.Read("sales.html").find("<h1>Customers</h1>"), std::string::npos);
    exportReports(*document, document->Reports(), ReportFormat::text, "sales.txt");
    EXPECT_NE(shop.folder.Read("sales.txt").find("\r\n\r\nCustomer\tCity"), std::string::npos);
    std::shared_ptr<Report> wrong = document->AddReport(
        {.name = document->UnusedReportName("Revenue"), .dataProvider = 1, .filters = {{"Quantity", "1 +"}}});
    EXPECT_EQ(wrong->name, "Revenue (2)");
    // The target already exists. The formula "1 +" fails, and the file must still have its former
    // contents, as the last line of the test checks.
    EXPECT_THROW(exportReports(*document, {wrong}, ReportFormat::text, "cust.csv"), FormulaError);
    EXPECT_THROW(exportRows(customers, RowsFormat::tabs, ColumnNames::first, "nowhere/cust.txt"), FileError);
    EXPECT_EQ(shop.folder.Read("cust.csv"), rows);
}

TEST_F(DocumentTest, LosesNoChangesOfAnotherProgram) {
    std::shared_ptr<Document> other = Document::Open(path);
    other->SetAbout({.author = "other"});
    document->SetAbout({.author = "own"});
    usleep(20000);  // file systems don't tell shorter times apart
    // Both documents were opened from the same state of the file. This save makes the state that
    // the other one knows out of date, so its save has to be refused.
    other->Save(path);
    EXPECT_THROW(document->Save(path), FileError);
    EXPECT_EQ(Document::Open(path)->About().author, "other");

    std::shared_ptr<Document> late = Document::Open(path);
    late->SetAbout({.author = "late"});
    // Here the file changes when the late save has already begun, so a check at its start isn't
    // enough. The other document can save because it wrote the current file itself.
    whileTheDiskWrites = [&] {
        usleep(20000);
        other->Save(path);
    };
    EXPECT_THROW(late->Save(path), FileError);
    EXPECT_EQ(Document::Open(path)->About().author, "other");

    document->Save("own.document");
    // A document's own save doesn't count as a change by others, and neither does a file that is
    // gone, so none of these calls may throw.
    document->Save("own.document");
    std::filesystem::remove("own.document");
    document->Save("own.document");
}

TEST_F(DocumentTest, LeavesTheOldFileWhenItCanNotBeSaved) {
    std::string before = shop.folder.Read("sales.document");
    Refresh();
    rlimit limit{}, old{};
    getrlimit(RLIMIT_FSIZE, &old);
    // No file may grow beyond 4096 bytes now, which makes the save fail midway as on a full disk.
    // The signal has to be ignored first, since by default it ends the process.
    limit = {4096, old.rlim_max};
    auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &limit);
    EXPECT_THROW(document->Save(path), FileError);
    // The limit holds for the whole process, so it is lifted before anything else is written. For
    // the same reason the check above isn't fatal: a return there would leave the limit on.
    setrlimit(RLIMIT_FSIZE, &old);
    std::signal(SIGXFSZ, handler);
    EXPECT_EQ(shop.folder.Read("sales.document"), before);
    EXPECT_TRUE(document->IsModified());
    document->Save(path);
    EXPECT_EQ(Document::Open(path)->DataProviders().at(0)->Rows().RowCount(), 17u);
}

TEST_F(DocumentTest, IsWholeWheneverTheProgramIsKilled) {
    Refresh();
    document->Save(path);
    for (int round = 0; round < 100; ++round) {
        pid_t saver = fork();
        if (saver == 0) {
            // The child needs a freshly opened document: earlier rounds have changed the file, and
            // a save from the older state would be refused.
            document = Document::Open(path);
            for (int author = 0;; ++author) {
                document->SetAbout({.author = std::to_string(author)});
                document->Save(path);
            }
        }
        // Waits from 1000 microseconds in the first round to 10603 in the last, so that the kill
        // hits a save at different moments.
        usleep(static_cast<useconds_t>(1000 + round * 97));
        kill(saver, SIGKILL);
        // The child has to be gone before the file is opened, or it might still be writing.
        waitpid(saver, nullptr, 0);
        ASSERT_EQ(Document::Open(path)->DataProviders().at(0)->Rows().RowCount(), 17u);
    }
}

TEST_F(DocumentTest, RefusesDamagedFiles) {
    Refresh();
    document->Save(path);
    std::string whole = shop.folder.Read("sales.document");
    shop.folder.Write("half.document", whole.substr(0, whole.size() / 2));
    shop.folder.Write("text.document", "some text");
    for (const char* name : {"half.document", "text.document", "Shop.universe"}) {
        try {
            Document::Open(name);
            ADD_FAILURE() << name;
        } catch (const FileError& error) {
            EXPECT_EQ(error.Fault(), FileFault::damaged) << error.what();
        }
    }
    // One letter within a customer's name leaves the file readable, yet the change has to be
    // noticed.
    std::string changed = whole;
    changed.at(whole.find("Casa Verde")) = 'M';
    shop.folder.Write("changed.document", changed);
    EXPECT_THROW(Document::Open("changed.document"), FileError);
    // A document is an SQLite database, so this one is changed by proper means and is intact as a
    // database. Only its content is wrong: a column whose type is 0.
    platform::SqliteDatabase database;
    database.CopyFrom(path);
    database.Execute("UPDATE data_provider SET content = json_set(content, '$.columns[0].type', 0)");
    shop.folder.Write("untyped.document", "");
    database.CopyTo("untyped.document");
    EXPECT_THROW(Document::Open("untyped.document"), FileError);
    // Every file that can be opened at all can also be refreshed and exported.
    for (std::size_t place = 100; place < whole.size(); place += 211) {
        std::string damaged = whole;
        damaged[place] = static_cast<char>(damaged[place] ^ 0x15);
        shop.folder.Write("damaged.document", damaged);
        try {
            std::shared_ptr<Document> opened = Document::Open("damaged.document");
            std::ostringstream output;
            for (const std::shared_ptr<Report>& report : opened->Reports())
                exportAsText(output, {reportTable(*opened, *report)});
            refreshDocument(application, opened);
        } catch (const std::runtime_error&) {
        }
    }
}

}  // namespace
}  // namespace reporting
