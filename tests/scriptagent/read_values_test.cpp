// What a script has read from a column is found again, in whichever way it asks for it: what its types hold.

#include <gtest/gtest.h>

#include <cstdint>
#include <cstring>
#include <filesystem>
#include <map>
#include <random>
#include <sstream>
#include <string>
#include <vector>

#include "mariadb_server.h"
#include "postgres_server.h"
#include "reporting/files/universe_file.h"
#include "temporary_folder.h"

namespace fs = std::filesystem;

namespace {

using reporting::ColumnType;

// The name serves as the column of the table and as the object of the universe. literal makes a
// random value, ready to stand in an SQL statement.
struct Column {
    std::string name, sqlType;
    ColumnType type;
    std::string (*literal)(std::mt19937& chance);
};

// Gives 0 to end - 1, so end must not be 0.
std::uint32_t below(std::mt19937& chance, std::uint32_t end) {
    return chance() % end;
}

// Puts zeros before the number: 7 with 2 digits becomes "07". The minimum keeps the unsigned
// difference from wrapping around when the number has more digits than asked for; it then stays as
// it is.
std::string padded(std::uint32_t number, std::size_t digits) {
    std::string text = std::to_string(number);
    return std::string(digits - std::min(digits, text.size()), '0') + text;
}

// Half of the numbers are multiplied and reach about 1.7e16. That fits into 64 bits but lies
// beyond 2^53, about 9.0e15, from where on a double can't hold each whole number. A script that
// kept such a value as a double could find the wrong row or none.
std::string wholeNumber(std::mt19937& chance) {
    return std::to_string(std::int64_t(chance()) * (below(chance, 2) ? 4000037 : 1) - 1000);
}

// At most 1999999.99, well within NUMERIC(12,2). The padding matters: 5 hundredths have to become
// ".05" and not ".5".
std::string amount(std::mt19937& chance) {
    return std::to_string(below(chance, 2000000)) + '.' + padded(below(chance, 100), 2);
}

// Years run from 1950 to 2024. Days end at 28, so the date exists in each month.
std::string day(std::mt19937& chance) {
    return '\'' + padded(1950 + below(chance, 75), 4) + '-' + padded(1 + below(chance, 12), 2) + '-' +
           padded(1 + below(chance, 28), 2) + '\'';
}

// Two days and two seconds give four different moments. Six rows without NULL must therefore share
// some, and a condition has to find several rows at once.
std::string moment(std::mt19937& chance) {
    return "'2024-03-0" + std::to_string(1 + below(chance, 2)) + " 08:15:3" +
           std::to_string(below(chance, 2)) + '\'';
}

// Joins up to four pieces that mean something elsewhere: wildcards, separators, quotation marks, a
// "?" as it stands for lost letters, and a text that looks like a date. "''" is one apostrophe
// inside an SQL literal.
std::string text(std::mt19937& chance) {
    static const char* const parts[] = {"Rose", "''", "?",  "1,5", "3/5/24", "%",
                                        "_",    " ",  "\"", "É",   "[a]",    "\\"};
    std::string value = "'";
    for (std::uint32_t i = below(chance, 5); i > 0; --i) value += parts[below(chance, std::size(parts))];
    return value + "x'";  // databases differ in blanks at the end
}

// The INSERT statements name no columns, so their values follow this order. The long script names
// the same columns itself; a new one has to be added there too, and to its loop from 2 to 6.
const std::vector<Column> columns = {
    {"whole", "BIGINT", ColumnType::number, wholeNumber},
    {"price", "NUMERIC(12,2)", ColumnType::number, amount},
    {"born", "DATE", ColumnType::date, day},
    {"arrived", "TIMESTAMP", ColumnType::date, moment},
    {"name", "VARCHAR(80)", ColumnType::text, text},
};

// The same seed gives the same table within a build, so a failure can be repeated. Ids run from 1
// to 6 and are never NULL, because the script tells the rows apart by them.
std::string statementsFor(unsigned seed) {
    std::mt19937 chance(seed);
    std::string made = "CREATE TABLE thing (id INT";
    for (const Column& column : columns) made += ", " + column.name + ' ' + column.sqlType;
    made += ");\n";
    for (int id = 1; id <= 6; ++id) {
        made += "INSERT INTO thing VALUES (" + std::to_string(id);
        // below gives 0 in one of eight cases, and then the value is NULL. The script asks for
        // such rows with a condition on a missing value and compares with IS NULL.
        for (const Column& column : columns)
            made += ", " + (below(chance, 8) ? column.literal(chance) : "NULL");
        made += ");\n";
    }
    return made;
}

// Writes Things.universe into the working directory, with one table, one class and an object for
// each column. The scripts ask for the universe, the class and the objects by these names.
void makeUniverse(const std::string& connection) {
    reporting::UniverseFile file;
    reporting::Universe& universe = file.Universe();
    universe.ModifyDefinition([&](reporting::UniverseDefinition& definition) {
        definition.name = "Things";
        definition.connectionText = connection;
        // MariaDB encloses names in backticks unless its mode says otherwise.
        if (connection.find("MariaDB") != connection.npos) definition.sqlNames.quote = "`";
    });
    reporting::TableValues table{.name = "thing"};
    // The map adds the id to the columns and sorts them by name. Their order in the universe may
    // differ from the table's, since objects are chosen by name.
    std::map<std::string, ColumnType> types = {{"id", ColumnType::number}};
    for (const Column& column : columns) types[column.name] = column.type;
    for (const auto& [name, type] : types) table.columns.push_back({.name = name, .type = type});
    universe.Tables().Add(table);
    // The class has to exist first, as each object is added under its id.
    auto owner = universe.AddClass({.name = "Things"}).Id();
    for (const auto& [name, type] : types)
        universe.AddObject({.name = name, .select = "thing." + name, .type = type}, owner);
    file.Save("Things.universe");
}

// The database itself tells which rows have the value, and the script must find these in each way.
constexpr const char* script = R"script(
Dim rows As ZuDataProvider, asked As ZuDataProvider, truth As ZuDataProvider, report As ZuReport
Dim faults As Long, count As Long

Function Found(p As ZuDataProvider) As String
    Dim ids As String, i As Long
    For i = 1 To p.Columns(1).Count
        ids = ids & p.Columns(1)(i) & " "
    Next
    Found = ids
End Function

Function InFormula(about As String, value As Variant) As String
    Dim t As String, i As Long
    t = value
    If about = "born" Then t = Format$(value, "yyyy-mm-dd")
    If about = "name" Then
        For i = Len(t) To 1 Step -1
            If Mid$(t, i, 1) = """" Then t = Left$(t, i) & Mid$(t, i)
        Next
    End If
    If about = "name" Or about = "born" Then t = """" & t & """"
    InFormula = t
End Function

Sub Check(way As String, about As String, row As Long, wanted As String)
    Dim ids As String
    On Error Resume Next
    asked.Refresh
    If Err Then ids = Error$ Else ids = Found(asked)
    asked.Queries(1).Conditions.Remove 1
    count = count + 1
    If ids = wanted Then Exit Sub
    faults = faults + 1
    Print way; " "; about; " of row"; row; " <"; rows.Columns(about)(row); "> finds "; ids; "instead of "; wanted
End Sub

Sub Ask(about As String, row As Long)
    Dim value As Variant, q As ZuQuery, equal As String, more As String, t As String
    value = rows.Columns(about)(row)
    Set q = asked.Queries(1)
    truth.SQL = "SELECT id FROM thing WHERE " & about & " = (SELECT b." & about & " FROM thing b WHERE b.id = " & row & ") ORDER BY id"
    If IsNull(value) Then truth.SQL = "SELECT id FROM thing WHERE " & about & " IS NULL ORDER BY id"
    truth.Refresh
    equal = Found(truth)
    q.Conditions.Add "Things", about, "equal to", rows.Columns(about)(row)
    Check "value", about, row, equal
    q.Conditions.Add "Things", about, "in list", value
    Check "list", about, row, equal
    If IsNull(value) Then Exit Sub
    truth.SQL = "SELECT id FROM thing WHERE " & about & " > (SELECT b." & about & " FROM thing b WHERE b.id = " & row & ") ORDER BY id"
    truth.Refresh
    more = Found(truth)
    q.Conditions.Add "Things", about, "greater than", value
    Check "more", about, row, more
    Application.Variables("Which?") = value
    q.Conditions.Add "Things", about, "equal to", "Which?", "prompt"
    Check "answer", about, row, equal
    If about = "arrived" Then Exit Sub
    t = rows.Columns(about)(row)
    q.Conditions.Add "Things", about, "equal to", t
    Check "text", about, row, equal
    report.AddComplexFilter about, "[" & about & "] = " & InFormula(about, value)
    report.ExportAsText "filtered"
    Dim shown As String, ids As String
    Open "filtered.txt" For Input As 1
    Line Input #1, shown
    While Not EOF(1)
        Line Input #1, shown
        ids = ids & Left$(shown, InStr(shown, Chr$(9)) - 1) & " "
    Wend
    Close 1
    report.AddComplexFilter about, ""
    count = count + 1
    If ids = equal Then Exit Sub
    faults = faults + 1
    Print "filter "; about; " of row"; row; " <"; value; "> finds "; ids; "instead of "; equal
End Sub

Sub Main
    Dim d As ZuDocument, about As Long, row As Long
    Set d = Documents.Add
    d.Activate
    Set rows = d.DataProviders.AddQueryTechnique("Things")
    Set asked = d.DataProviders.AddQueryTechnique("Things")
    Set truth = d.DataProviders.AddQueryTechnique("Things")
    rows.Queries(1).Results.Add "Things", "id"
    asked.Queries(1).Results.Add "Things", "id"
    truth.Queries(1).Results.Add "Things", "id"
    rows.Queries.Sorts.Add "Things", "id", 1
    asked.Queries.Sorts.Add "Things", "id", 1
    rows.Queries(1).Results.Add "Things", "whole"
    rows.Queries(1).Results.Add "Things", "price"
    rows.Queries(1).Results.Add "Things", "born"
    rows.Queries(1).Results.Add "Things", "arrived"
    rows.Queries(1).Results.Add "Things", "name"
    rows.Refresh
    Set report = d.Reports.CreateQuickReport(rows.Name)
    For about = 2 To 6
        For row = 1 To rows.Columns(1).Count
            Ask rows.Columns(about).Name, row
        Next
    Next
    Print count; "asked,"; faults; "wrong"
End Sub
)script";

// Ask runs the long script with settings and a stored connection, for any database. AskSqlite
// fills a new SQLite file and runs a script of the test's own. Both make the universe and end in
// Run, whose result is the whole output, messages included.
class ReadValues : public testing::Test {
protected:
    // create_directories works in the current directory but folder.Write in the temporary folder.
    // Both must be the same, which is why tests with a server go back to the folder before they
    // call this.
    std::string Ask(const std::string& connection, const std::string& settings = "") {
        makeUniverse(connection);
        fs::create_directories("home/.config/orx");
        folder.Write("home/.config/orx/settings.ini", "[intl]\n" + settings);
        // The connection is listed under the user's own, with the very text that the universe has.
        folder.Write("home/.config/orx/connections", "name=Things\ntext=" + connection + '\n');
        return Run(script);
    }
    // The statements go through a file, so their quotation marks need no escaping for the shell.
    // The table must not exist yet, so a test calls this once.
    std::string AskSqlite(const std::string& statements, const char* asking) {
        folder.Write("make.sql", statements);
        EXPECT_EQ(std::system("sqlite3 things.db <make.sql"), 0);
        makeUniverse("DRIVER=SQLite3;DATABASE=things.db");
        return Run(asking);
    }
    // HOME leads the program to the settings that Ask wrote, away from those of whoever runs the
    // tests. Both streams go into out.txt, so messages stand among the printed lines. The exit
    // status must be 0 even where a script provokes errors.
    std::string Run(const char* asking) {
        folder.Write("ask.spt", asking);
        std::string call = "HOME=" + folder.Path("home") + " " + program.native() + " ask.spt >out.txt 2>&1";
        EXPECT_EQ(std::system(call.c_str()), 0);
        return folder.Read("out.txt");
    }

    // The link gives an absolute path, which stays right when the working directory changes.
    fs::path program = fs::read_symlink("/proc/self/exe").replace_filename("reporter");
    TemporaryFolder folder;
};

}  // namespace

TEST_F(ReadValues, AreFoundAgainInPostgres) {
    // A "\" hides the quotation mark behind it on such a server.
    PostgresServer server(statementsFor(3) +
                          "ALTER DATABASE postgres SET standard_conforming_strings=off;\n");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    fs::current_path(folder.Path(""));  // the server has one of its own
    std::string answer = Ask(server.ConnectionText());
    // The script prints how many questions it asked and how many went wrong. Its lines about the
    // wrong ones stand before this and are shown when the test fails.
    EXPECT_NE(answer.find("asked, 0 wrong"), answer.npos) << answer;
}

TEST_F(ReadValues, AreFoundAgainInMariaDb) {
    // The mode holds for the session that inserts the rows. Without NO_BACKSLASH_ESCAPES a "\"
    // before "''" would hide the first apostrophe, and the second would end the literal too early.
    MariaDbServer server("SET sql_mode='ANSI_QUOTES,NO_BACKSLASH_ESCAPES';\n" + statementsFor(4));
    if (!server.IsRunning()) GTEST_SKIP() << "MariaDB isn't installed";
    fs::current_path(folder.Path(""));
    std::string answer = Ask(server.ConnectionText());
    EXPECT_NE(answer.find("asked, 0 wrong"), answer.npos) << answer;
}

TEST_F(ReadValues, AreFoundAgainInSqlite) {
    // Each round has another seed and thus other rows. The settings change the decimal sign, the
    // order of dates and the separator of times, through which a value passes when the script
    // turns it into text and back.
    unsigned seed = 0;
    for (const char* settings :
         {"", "sDecimal=,\nsThousand=.\nsShortDate=dd.MM.yyyy\n", "sShortDate=yyyy.MM.dd.\nsTime=.\n"}) {
        folder.Write("make.sql", statementsFor(++seed));
        // The table is created anew in each round, which would fail in the file of the round
        // before.
        ASSERT_EQ(std::system("rm -f things.db; sqlite3 things.db <make.sql"), 0);
        std::string answer = Ask("DRIVER=SQLite3;DATABASE=things.db", settings);
        EXPECT_NE(answer.find("asked, 0 wrong"), answer.npos) << answer;
    }
}

// A text with "?" is no other text, whatever a script has read, and the log tells once that letters were
// lost.
TEST_F(ReadValues, MeanWhatTheySay) {
    // Scripts can't hold U+0141 or U+017A, so the first name reaches them as "?ód?". That is
    // exactly the name of row 2.
    const std::string answer = AskSqlite(
        "CREATE TABLE thing (id INT, whole BIGINT, price NUMERIC(12,2), born DATE, arrived TIMESTAMP, "
        "name VARCHAR(80));"
        "INSERT INTO thing(id, name, arrived) VALUES (1, '\u0141\u00f3d\u017a', '2024-03-01 08:15:30.25'),"
        "(2, '?\u00f3d?', '2024-03-01 08:15:31'), (3, '\u017b\u00f3dz', '2024-03-01T08:15:30Z');",
        R"script(
Dim asked As ZuDataProvider

Sub Ask(about As String, value)
    Dim i As Long
    asked.Queries(1).Conditions.Add "Things", about, "equal to", value
    asked.Refresh
    For i = 1 To asked.Columns(1).Count
        Print asked.Columns(1)(i);
    Next
    Print ";";
    asked.Queries(1).Conditions.Remove 1
End Sub

Sub Main
    Dim city, arrived
    Set asked = Documents.Add.DataProviders.AddQueryTechnique("Things")
    asked.Queries(1).Results.Add "Things", "id"
    asked.Queries(1).Results.Add "Things", "name"
    asked.Queries(1).Results.Add "Things", "arrived"
    asked.Refresh
    city = asked.Columns("name")(1)
    arrived = asked.Columns("arrived")(1)
    Ask "name", city
    Ask "arrived", arrived
    Ask "arrived", DateSerial(2024, 3, 1)
End Sub
)script");
    // The first mention of U+0141 is also the last of any letter U+01xx, so neither the other lost
    // letters nor the later readings add a notice.
    EXPECT_EQ(answer.find("U+0141"), answer.rfind("U+01")) << answer;
    // The name finds row 2 alone, and not row 1 from which it was read. The moment finds rows 1
    // and 3, which share the second 08:15:30 despite the fraction and the "Z". A date without a
    // time finds the whole day, so three rows.
    EXPECT_NE(answer.find(" 2 ; 1  3 ; 1  2  3 ;"), answer.npos) << answer;
}

// Only in lists does a text with ";" stand for several values, wherever it comes from. A missing one is no
// answer.
TEST_F(ReadValues, AreAnsweredAsTheyAreGiven) {
    // "Rose; Thorn" is one name for "equal to" and finds row 2, but "Rose;Thorn" in a list finds
    // rows 1 and 3. A value read from a column finds row 2 again. The whole column in place of a
    // value is refused, and the count of 0 shows that no condition was left behind. Null as an
    // answer leads to the message at the end.
    EXPECT_EQ(
        AskSqlite("CREATE TABLE thing (id INT, whole BIGINT, price NUMERIC(12,2), "
                  "born DATE, arrived TIMESTAMP, name VARCHAR(80));"
                  "INSERT INTO thing(id, name) VALUES (1, 'Rose'), (2, 'Rose; Thorn'), (3, 'Thorn');",
                  R"script(
Dim asked As ZuDataProvider

Sub Ask(comparison As String, answer)
    Dim i As Long
    Application.Variables("Which?").Value = answer
    asked.Queries(1).Conditions.Add "Things", "name", comparison, "Which?", "prompt"
    asked.Refresh
    For i = 1 To asked.Columns(1).Count
        Print asked.Columns(1)(i);
    Next
    Print ";";
    asked.Queries(1).Conditions.Remove 1
End Sub

Sub Main
    Dim all As ZuDataProvider, d As ZuDocument
    Set d = Documents.Add
    Set asked = d.DataProviders.AddQueryTechnique("Things")
    asked.Queries(1).Results.Add "Things", "id"
    Ask "equal to", "Rose; Thorn"
    Ask "in list", "Rose;Thorn"
    Set all = d.DataProviders.AddQueryTechnique("Things")
    all.Queries(1).Results.Add "Things", "name"
    all.Refresh
    Ask "equal to", all.Columns(1)(2)
    On Error Resume Next
    asked.Queries(1).Conditions.Add "Things", "name", "equal to", all.Columns("name")
    Print Left$(Error$, 22); asked.Queries(1).Conditions.Count
    Ask "equal to", Null
End Sub
)script"),
        " 2 ; 1  3 ; 2 ;An object stands here  0 \n"
        "reporter: Data provider \"Things\": The condition on \"name\" asks for the variable \"Which?\", "
        "which "
        "has no value.\n");
}

// The number and the text 2024 must both be refused. A bare number could otherwise pass for a
// count of days, and the condition would quietly compare with a date in 1905.
TEST_F(ReadValues, TakeNoYearForADay) {
    std::string answer = AskSqlite(statementsFor(1), R"script(
Sub Ask(moment As Variant)
    Dim asked As ZuDataProvider
    On Error Resume Next
    Set asked = Documents.Add.DataProviders.AddQueryTechnique("Things")
    asked.Queries(1).Results.Add "Things", "id"
    asked.Queries(1).Conditions.Add "Things", "arrived", "greater than", moment
    asked.Refresh
End Sub

Sub Main
    Ask "2024"
    Ask 2024
End Sub
)script");
    // The second search starts one character later, so it needs a second message. Without a first
    // one, npos + 1 is 0 and the search fails again.
    std::size_t first = answer.find("\"2024\" is no date");
    EXPECT_NE(answer.find("\"2024\" is no date", first + 1), answer.npos) << answer;
}
