// Macros get the values of servers as these write them, though their drivers write some as others.

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

#include "mariadb_server.h"
#include "postgres_server.h"
#include "temporary_folder.h"

namespace fs = std::filesystem;

namespace {

// One column of the table under test: its SQL type, the literal inserted into it, and the text
// that a macro should print for it.
struct Case {
    std::string type, literal, read;
};

// Gives SQL that makes a table of one row with a column for each case, so that its first two
// columns might be "v0 DATE, v1 TIMESTAMP". The number comes from the element's address within the
// vector, so the loop must go by reference, not by copy.
std::string statementsFor(const std::vector<Case>& cases) {
    std::string columns, values;
    for (const Case& value : cases) {
        const std::string separator = columns.empty() ? "" : ", ";
        columns += separator + "v" + std::to_string(&value - cases.data()) + ' ' + value.type;
        values += separator + value.literal;
    }
    return "CREATE TABLE kept (" + columns + ");\nINSERT INTO kept VALUES (" + values + ");\n";
}

// Runs the script with the reporter program, which has to lie in the same folder as this test's
// own executable. The command uses bare file names, so the temporary folder must be the current
// one meanwhile. Error output is caught too and so shows up in the compared text.
std::string printedBy(const std::string& script) {
    const fs::path program = fs::read_symlink("/proc/self/exe").replace_filename("reporter");
    TemporaryFolder folder;
    folder.Write("read.spt", script);
    EXPECT_EQ(std::system((program.native() + " read.spt >out.txt 2>&1").c_str()), 0);
    return folder.Read("out.txt");
}

// The first value that each query gives, or how many rows it has changed.
std::string firstValues(const std::string& connectionText, const std::vector<std::string>& queries) {
    // All queries share the connection c, so a BEGIN holds for those after it. Numbers print with
    // a blank on either side and text without, which tells a row count " 1 " from a fetched value
    // "1". A query stands within a Basic string and can't contain double quotes.
    std::string script =
        "Dim c As Long\nSub Ask(query As String)\nDim i As Long, found(1 To 1, 1 To 1)\n"
        "i = SQLExecQuery(c, query)\n"
        "If SQLRetrieve(c, found) = 1 Then Print found(1, 1) Else Print i\nEnd Sub\n"
        "Sub Main\nc = SQLOpen(\"" +
        connectionText + "\")\n";
    for (const std::string& query : queries) script += "Ask \"" + query + "\"\n";
    return printedBy(script + "End Sub\n");
}

// The first index of found is the column and the second the row, so the values print in the order
// of the cases.
void expectRead(const std::string& connectionText, const std::vector<Case>& cases) {
    std::string wanted;
    for (const Case& value : cases) wanted += value.read + '\n';
    EXPECT_EQ(printedBy("Sub Main\nDim c As Long, i As Long, found(1 To " + std::to_string(cases.size()) +
                        ", 1 To 1)\nc = SQLOpen(\"" + connectionText +
                        "\")\ni = SQLExecQuery(c, \"SELECT * FROM kept\")\n"
                        "i = SQLRetrieve(c, found)\nFor i = 1 To UBound(found)\n"
                        "Print found(i, 1)\nNext\nEnd Sub\n"),
              wanted);
}

}  // namespace

TEST(ServerValues, ComeFromPostgresAsItWritesThem) {
    // 16777215 takes all 24 bits of a REAL's precision, so rounding to fewer digits would show.
    // BYTEA is expected as bare hex digits without the \x, and CHAR(5) without its padding.
    const std::vector<Case> cases = {
        {"DATE", "'0044-03-15'", "0044-03-15"},
        {"TIMESTAMP", "'2024-05-06 07:08:09.25'", "2024-05-06 07:08:09.25"},
        {"REAL", "16777215", "16777215"},
        {"UUID", "'A0EEBC99-9C0B-4EF8-BB6D-6BB9BD380A11'", "A0EEBC99-9C0B-4EF8-BB6D-6BB9BD380A11"},
        {"BYTEA", "'\\x00ff'", "00ff"},
        {"CHAR(5)", "'ab'", "ab"}};
    PostgresServer server(statementsFor(cases));
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    expectRead(server.ConnectionText(), cases);
}

TEST(ServerValues, ComeFromEveryQueryOfPostgres) {
    PostgresServer server("CREATE TABLE kept (until DATE);\n");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    // The second round can insert and create the table late again only because ROLLBACK has undone
    // both. The further ROLLBACK has no transaction to end and still gives 0.
    for (const char* fetching : {"", ";UseDeclareFetch=1"})
        EXPECT_EQ(firstValues(
                      server.ConnectionText() + fetching,
                      {"BEGIN", "INSERT INTO kept VALUES ('infinity')", "SELECT until FROM kept;",
                       " select until, 1 FROM kept FOR UPDATE -- the end", "SELECT until INTO late FROM kept",
                       "SELECT until FROM late", "ROLLBACK", "ROLLBACK", "SELECT DATE '2000-06-15 BC'"}),
                  " 0 \n 1 \ninfinity\ninfinity\n 1 \ninfinity\n 0 \n 0 \n2000-06-15 BC\n");
    // No BEGIN comes first, so the inserted row stays for the next queries. The semicolon in 'a;b'
    // mustn't end the statement. The DELETE inside WITH gives -1, and the count of 1 shows that
    // the row is still there.
    EXPECT_EQ(firstValues(server.ConnectionText(),
                          {"INSERT INTO kept VALUES ('infinity') RETURNING until",
                           "WITH old AS (SELECT until FROM kept) SELECT until FROM old WHERE 'a;b' > ''",
                           "WITH gone AS (DELETE FROM kept RETURNING until) SELECT until FROM gone",
                           "SELECT count(*) FROM kept"}),
              "infinity\ninfinity\n-1 \n1\n");
}

TEST(ServerValues, ComeFromPostgresAgainFromTheFirst) {
    PostgresServer server("CREATE TABLE kept (id INTEGER);\nINSERT INTO kept VALUES (1), (2), (3);\n");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    // With room for two rows, the first call takes 1 and 2 and the next only 3, hence " 1 3".
    // fetchFirst starts over with two rows from 1. After VALUES (4) the error number is 0, and
    // fetchFirst goes to the new result.
    for (const char* fetching : {"", ";UseDeclareFetch=1"})
        EXPECT_EQ(printedBy("Sub Main\nDim c As Long, i As Long, found(1 To 1, 1 To 2), problem(1 To 1, 1 To "
                            "3)\nc = SQLOpen(\"" +
                            server.ConnectionText() + fetching +
                            "\")\ni = SQLExecQuery(c, \"SELECT id FROM kept\")\n"
                            "i = SQLRetrieve(c, found)\nPrint SQLRetrieve(c, found); found(1, 1)\n"
                            "Print SQLRetrieve(c, found, fetchFirst:=1); found(1, 1)\n"
                            "i = SQLExecQuery(c, \"VALUES (4)\")\nSQLError problem\nPrint problem(1, 1);\n"
                            "Print SQLRetrieve(c, found, fetchFirst:=1); found(1, 1)\nEnd Sub\n"),
                  " 1 3\n 2 1\n 0  1 4\n");
}

// A ROLLBACK takes back all since BEGIN, and what was written without one stays.
const std::vector<std::string> transactions = {
    "INSERT INTO kept VALUES (1)", "BEGIN", "INSERT INTO kept VALUES (2)", "DELETE FROM kept", "ROLLBACK",
    "SELECT count(*) FROM kept",   "BEGIN", "INSERT INTO kept VALUES (3)", "COMMIT",           "ROLLBACK",
    "SELECT sum(id) FROM kept"};
// DELETE finds rows 1 and 2, but the ROLLBACK leaves just 1. The later ROLLBACK can't take back
// the committed 3, so the sum is 4.
const std::string transactionResults = " 1 \n 0 \n 1 \n 2 \n 0 \n1\n 0 \n 1 \n 0 \n 0 \n4\n";

TEST(ServerTransactions, AreThoseOfTheMacroInPostgres) {
    PostgresServer server("CREATE TABLE kept (id INTEGER);\n");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    // Rows 1 and 3 remain afterwards, which is why the COPY to a program below counts 2.
    EXPECT_EQ(firstValues(server.ConnectionText(), transactions), transactionResults);
    // The driver would wait for ever for the rows of a COPY.
    EXPECT_EQ(firstValues(server.ConnectionText(),
                          {"COPY kept TO STDOUT", " copy kept (id) from stdin",
                           "COPY kept TO PROGRAM 'cat >/dev/null'", "SELECT 'copy to stdout'"}),
              "-1 \n-1 \n 2 \ncopy to stdout\n");
}

TEST(ServerTransactions, AreThoseOfTheMacroInMariaDb) {
    MariaDbServer server("CREATE TABLE kept (id INTEGER);\n");
    if (!server.IsRunning()) GTEST_SKIP() << "MariaDB isn't installed";
    // This needs a default storage engine with transactions, since the table names none.
    EXPECT_EQ(firstValues(server.ConnectionText(), transactions), transactionResults);
}

TEST(ServerValues, ComeFromMariaDbAsNumbersAndDigits) {
    // The bits 00110001 are 49 but also the character "1", so a value read as text would show. 64
    // set bits exceed a signed 64-bit integer. VARBINARY comes as hex digits, BLOB as its text.
    const std::vector<Case> cases = {
        {"BIT(8)", "b'00110001'", "49"},   {"BIT(64)", "0xffffffffffffffff", "18446744073709551615"},
        {"FLOAT", "16777215", "16777215"}, {"VARBINARY(9)", "x'00ff'", "00ff"},
        {"BLOB", "'abc'", "abc"},          {"DATE", "'0000-00-00'", "0000-00-00"},
        {"CHAR(5)", "'ab'", "ab"},         {"TIME", "'-838:59:59'", "-838:59:59"}};
    MariaDbServer server(statementsFor(cases));
    if (!server.IsRunning()) GTEST_SKIP() << "MariaDB isn't installed";
    expectRead(server.ConnectionText(), cases);
}
