/*
 * Compares the texts that macros show after querying, changing or failing to reach a copy of the
 * shop's database. SetUp puts findWithFailures in the way of the lookup of ODBC functions, so that
 * a test can make a chosen SQLFetch fail. Query surrounds the given statements with the
 * declarations and the opening and closing of connection c; tests that open connections themselves
 * use RunMain. Numbers are shown with a blank or minus before them and a blank after, texts bare,
 * which accounts for the spaces in the expected strings.
 */
#include "core/errors/messages.h"
#include "core/instance/instance.h"
#include "macros.h"
#include "platform/odbc.h"
#include "temporary_folder.h"

// Macros that query the shop of examples/shop. The shown texts follow each other without a break.

namespace {

// Stand before ODBC's own functions. Counts down to the call that fails; 0: none does.
int callsToFailingFetch = 0;

// Hands out the library's own function for each name except SQLFetch, which gets a wrapper that
// counts down before it calls the real one.
ORX_ENTRY findWithFailures(orxContext*, ORX_LIBRARY library, const char* name) {
    // Static, because the wrapper has to become a plain function pointer and so can't capture
    // anything.
    static decltype(&SQLFetch) fetch = nullptr;
    ORX_ENTRY found = platform::findFunction(library, name);
    if (std::string_view(name) == "SQLFetch") {
        fetch = reinterpret_cast<decltype(fetch)>(found);
        SQLRETURN(*wrapped)
        (SQLHSTMT) = [](SQLHSTMT statement) {
            // With 3, the first two calls leave 2 and 1 and go through, while the third reaches 0
            // and fails. Later calls find 0, and the first half of the condition keeps them from
            // counting below it.
            const bool fails = callsToFailingFetch && --callsToFailingFetch == 0;
            return fails ? SQLRETURN{SQL_ERROR} : fetch(statement);
        };
        return reinterpret_cast<ORX_ENTRY>(wrapped);
    }
    return found;
}

class SqlMacros : public Macros {
protected:
    SqlMacros() { std::filesystem::copy(shop, folder.Path("shop.db")); }
    void SetUp() override {
        Macros::SetUp();
        // The counter is global, so what an earlier test left of it must not reach this one.
        callsToFailingFetch = 0;
        // This call sets both hooks together, so the load hook is read back and passed in again.
        OrxSetDLLFuncs(instance, LoadLibraryHook(), findWithFailures, nullptr);
    }
    ORX_LOADLIBRARY_HOOK LoadLibraryHook() {
        ORX_LOADLIBRARY_HOOK load = nullptr;
        OrxGetDLLFuncs(instance, &load, nullptr, nullptr);
        return load;
    }

    // With the connection `c`, and variables for what the statements need.
    std::string Query(const std::string& statements) {
        // The statements must leave c open, or the closing line adds "not closed" to the text.
        return RunMain(declarations + "c = SQLOpen(\"DRIVER=SQLite3;DATABASE=shop.db\")\n" + statements +
                       "\nIf SQLClose(c) Then Print \"not closed\"");
    }

    // In a the first index is the column and the second the row, unless ORX_INSTANCE_ROWS_FIRST is
    // set: room for 4 columns and 9 rows. The array e takes two error records of three fields.
    const std::string declarations =
        "Dim c As Long, i As Integer, s As String, a(0 To 3, 0 To 8), t(1 To 20), u(1 To 9, 0 To 1), e(1 To "
        "2, 1 To 3)\n";

private:
    // Declared before folder, so the relative path is resolved before the temporary folder is
    // made.
    const std::filesystem::path shop = std::filesystem::absolute("examples/shop/shop.db");

protected:
    TemporaryFolder folder;
};

}  // namespace

TEST_F(SqlMacros, FetchRowsIntoArrays) {
    // Row 0 takes the names and column 0 the row numbers, so 7 customers fill rows 1 to 7, while
    // row 8 and column 3 stay Empty with VarType 0. A missing city is Null, and Köln has the
    // length 4 because ö is one byte here.
    EXPECT_EQ(Query(R"(
        Print SQLExecQuery(c, "SELECT customer_name, city FROM customer ORDER BY customer_id");
        Print SQLRetrieve(c, a, columnNames:=1, rowNumbers:=True);
        Print a(1, 0); " "; VarType(a(0, 4)); a(0, 4); IsNull(a(2, 4)); a(2, 7); Len(a(2, 7)); VarType(a(0, 8)); VarType(a(3, 1))
    )"),
              " 2  7 customer_name  3  4 -1 K\xf6ln 4  0  0 ");
    // The sum arrives as text, VarType 8. In the macro after it, 24 orders come as 10, 10 and 4
    // rows, then 0. There fetchFirst goes back to order 1, and since that call takes two rows, the
    // following one starts with order 3.
    EXPECT_EQ(Query(R"(
        i = SQLExecQuery(c, "SELECT sum(quantity * unit_price * (1 - discount)) FROM order_line JOIN product USING (product_id);")
        i = SQLRetrieve(c, a)
        Print VarType(a(0, 0)); a(0, 0)
    )"),
              " 8 8608.59");
    // A result goes on where the last call stopped, until one finds no more.
    EXPECT_EQ(Query(R"(
        Dim o(0, 1 To 10)
        i = SQLExecQuery(c, "SELECT order_id FROM orders ORDER BY order_id")
        Print SQLRetrieve(c, o); SQLRetrieve(c, o); o(0, 1); SQLRetrieve(c, o); SQLRetrieve(c, o);
        i = SQLExecQuery(c, "SELECT order_id FROM orders ORDER BY order_id")
        Print SQLRetrieve(c, o); SQLRetrieve(c, o, maxRows:=2, fetchFirst:=1); o(0, 1); SQLRetrieve(c, o, 1, 2); o(0, 1)
    )"),
              " 10  10 11 4  0  10  2 1 2 3");
    // The first index can be the row, for limits and names too.
    OrxSetInstanceFlags(instance, OrxGetInstanceFlags(instance) | ORX_INSTANCE_ROWS_FIRST);
    // Now r has 4 rows and 2 columns: the names and three regions fit, and the third selected
    // column is left out.
    EXPECT_EQ(Query(R"(
        Dim r(0 To 3, 0 To 1)
        i = SQLExecQuery(c, "SELECT region_name, region_id, region_id FROM region")
        Print SQLRetrieve(c, r, columnNames:=1); r(0, 1); r(3, 0); r(3, 1)
    )"),
              " 3 region_idAsia3");
}

// The file of the second macro has 5 + 40000 + 4 characters and three line ends of 2, which makes
// 40015. An array element can't take the 40000: the call raises error 14, the row before stays in
// the array, and a further call gives -1.
TEST_F(SqlMacros, KeepLongTextsWhole) {
    // These 30000 characters are 60000 bytes in UTF-8, so a buffer measured in characters would
    // cut them.
    EXPECT_EQ(Query(R"(
        s = String$(30000, Chr$(246))
        i = SQLExecQuery(c, "CREATE TABLE notes (body TEXT);")
        i = SQLExecQuery(c, "INSERT INTO notes VALUES ('" & s & "');")
        i = SQLExecQuery(c, "SELECT body FROM notes")
        i = SQLRetrieve(c, a)
        Print a(0, 0) = s
    )"),
              "-1 ");
    // Whatever the type of the column says of its length.
    EXPECT_EQ(Query(R"(
        i = SQLExecQuery(c, "CREATE TABLE parcel (ean INTEGER, code VARCHAR(3), story TEXT);")
        i = SQLExecQuery(c, "INSERT INTO parcel VALUES (4006381333931, 'longer', '" & String$(20000, "a") & "');")
        i = SQLExecQuery(c, "SELECT ean, code FROM parcel")
        i = SQLRetrieve(c, a)
        Print a(0, 0); " "; a(1, 0);
        i = SQLExecQuery(c, "SELECT 'first' UNION ALL SELECT story || story FROM parcel UNION ALL SELECT 'last'")
        Print SQLRetrieveToFile(c, "long.txt", 0, ""); FileLen("long.txt");
        i = SQLExecQuery(c, "SELECT 'first' UNION ALL SELECT story || story FROM parcel UNION ALL SELECT 'last'")
        On Error Resume Next
        i = SQLRetrieve(c, a, maxRows:=2)
        Print Err; a(0, 0); SQLRetrieve(c, a)
    )"),
              "4006381333931 longer 3  40015  14 first-1 ");
}

TEST_F(SqlMacros, AreToldOfCharactersThatTheyLack) {
    // Both rows are stored although the call raises an error, with "?" for the lacking letter, and
    // the next call finds 0 rows. Left$ stops at 40 characters, just behind U+0141. The expected d
    // is written as \x64 because a hex escape would take a plain d as one more digit.
    EXPECT_EQ(Query(R"(
        s = "SELECT char(321) || char(243) || 'd' AS city UNION ALL SELECT 'Nice'"
        i = SQLExecQuery(c, s)
        On Error Resume Next
        i = SQLRetrieve(c, a)
        Print Err; Left$(Error$, 40); "; "; a(0, 0); " "; a(0, 1); SQLRetrieve(c, a)
    )"),
              " 13 city has \"?\xf3\x64\" with the character U+0141; ?\xf3\x64 Nice 0 ");
    // A file has all of them, also where one comes late.
    EXPECT_EQ(Query(R"(
        s = "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 30000) SELECT "
        i = SQLExecQuery(c, s & "CASE i WHEN 29999 THEN char(321) ELSE char(246) || i END FROM n")
        Print SQLRetrieveToFile(c, "late.txt", 0, Chr$(228));
        i = SQLExecQuery(c, "SELECT char(246), 1")
        Print SQLRetrieveToFile(c, "plain.txt", 0, Chr$(228));
        i = SQLExecQuery(c, "SELECT char(65279) || 'marked'")
        Print SQLRetrieveToFile(c, "marked.txt", 0, "");
        i = SQLExecQuery(c, "SELECT char(65279) || 'marked'")
        Print SQLRetrieve(c, a); a(0, 0)
    )"),
              " 30000  1  1  1 marked");
    // Row 29999 needs Unicode, so the whole file is UTF-8 with a mark at its start, though the
    // 29998 rows before it would do without.
    std::string expected = "\xef\xbb\xbf";
    for (int i = 1; i <= 30000; ++i) expected += (i == 29999 ? "Ł" : "ö" + std::to_string(i)) + "\r\n";
    // EXPECT_EQ would print both texts, a quarter of a million bytes each, if they differed.
    EXPECT_TRUE(folder.Read("late.txt") == expected);
    // One byte for each character and no mark: ö, the delimiter ä and 1.
    EXPECT_EQ(folder.Read("plain.txt"), "\xf6\xe4\x31\r\n");
    // The first mark is the file's, the second is the U+FEFF in the data. Retrieved into an array,
    // that character is dropped without an error.
    EXPECT_EQ(folder.Read("marked.txt"), "\xef\xbb\xbf\xef\xbb\xbfmarked\r\n");
}

// In the second macro region 3 gives 3 - 9223372036854775807 - 4, exactly the least 64-bit
// integer, whose abs SQLite refuses. For a smaller id the subtraction already leaves the range and
// goes on in floating point, so those rows pass.
TEST_F(SqlMacros, LearnHowManyRowsChangedOrWhatFailed) {
    // The failed query leaves one record, so e(2, 1) keeps its text; after a query that works,
    // e(1, 1) is 0. The macro ends by opening c anew, as Query is going to close it.
    EXPECT_EQ(Query(R"(
        Print SQLExecQuery(c, "UPDATE product SET unit_price = unit_price + 1 WHERE category = 'Pots'");
        Print SQLExecQuery(c, "DELETE FROM orders WHERE order_id = 0");
        e(2, 1) = "as it was"
        Print SQLExecQuery(c, "SELECT * FROM orderz");
        SQLError e
        Print e(1, 1); e(1, 2); e(1, 3); e(2, 1);
        i = SQLExecQuery(c, "SELECT 1")
        SQLError e
        Print e(1, 1);
        Print SQLClose(c);
        SQLError e
        Print e(1, 1); e(1, 2); e(1, 3);
        SQLError t
        Print t(1)
        c = SQLOpen("DRIVER=SQLite3;DATABASE=shop.db")
    )"),
              " 3  0 -1 S1000 1 [SQLite]no such table: orderz (1)as it was 0  0 08003 0 "
              "Invalid datasource conenctionArray must be 2 dimensions and support 3 fields");
    // A fetch fails while columns are bound; each record is shown once.
    EXPECT_EQ(RunMain(declarations + R"(
        c = SQLOpen("DRIVER=SQLite3;DATABASE=shop.db;StepAPI=1")
        i = SQLExecQuery(c, "SELECT abs(region_id - 9223372036854775807 - 4) FROM region")
        Print SQLRetrieve(c, a);
        SQLError e
        Print e(1, 1); e(1, 3);
        SQLError e
        Print e(1, 1)
    )"),
              "-1 S1000[SQLite]integer overflow (1) 0 ");
}

TEST_F(SqlMacros, GetWhatTheFailingStepReturned) {
    const std::string regions = "\"SELECT region_name FROM region\"";
    const std::string open = "s = \"DRIVER=SQLite3;DATABASE=shop.db\"\n";
    const struct {
        int failingFetch;
        std::string statements, expected;
    } cases[] = {
        {3, "i = SQLExecQuery(c, " + regions + ")\nPrint SQLRetrieve(c, a); a(0, 1)", "-1 Americas"},
        {3, "i = SQLExecQuery(c, " + regions + ")\nPrint SQLRetrieveToFile(c, \"regions.txt\")", "-1 "},
        {3, open + "Print SQLRequest(s, " + regions + ", ref:=a)", "-1 "},
        {0, "Print SQLExecQuery(c, \"DELETE FROM order_lines\")", "-1 "},
        {0, open + "Print SQLRequest(s, \"DELETE FROM order_lines\", ref:=a)", "-1 "},
        {0, open + "Print SQLRequest(s, \"SELECT colour\", ref:=a);\nSQLError e\nPrint e(1, 3)",
         "-1 [SQLite]no such column: colour (1)"},
        {0,
         "Print SQLExecQuery(c, \"DELETE FROM region\" & Chr(0) & \" WHERE 1 = 0\");\nSQLError e\nPrint e(1, "
         "3)",
         "-1 The query has a zero character at its place 19"},
        {0, "Print SQLRetrieveToFile(c, \"no folder/x\");\nSQLError e\nPrint e(1, 3)",
         "-1 No file can be made here: no folder/x"},
        {0, "Print SQLExecQuery(c, \" \");\nSQLError e\nPrint e(1, 3)", "-1 The query is empty"},
        {0, "Dim query As String * 9\nPrint SQLExecQuery(c, query);\nSQLError e\nPrint e(1, 3)",
         "-1 The query is empty"},
        {0, "Print SQLRequest(\"DRIVER=nosuch\", \"SELECT 1\", ref:=a)", "-1 "},
        {0, open + "Print SQLRequest(s, " + regions + ", prompt:=1, ref:=a)", "-1 "},
        {0, open + "Print SQLRequest(s, " + regions + ", ref:=t)", "-1 "},
        {0, open + "Print SQLRequest(s, " + regions + ", s, 4, 1, a); a(0, 0); InStr(s, \"shop.db\") > 0",
         " 3 region_name-1 "},
        {0, "a(0, 0) = \"x\"\nPrint SQLRetrieve(c, a, -1); SQLRetrieve(c, a, 0, -1); a(0, 0)", "-1 -1 x"},
        {0, "Print SQLRetrieve(99, a); SQLClose(0); SQLExecQuery(c + 1, \"\"); SQLGetSchema(1, 4, ref:=t)",
         "-1 -1 -1 -1 "},
    };
    for (auto& test : cases) {
        callsToFailingFetch = test.failingFetch;
        EXPECT_EQ(Query(test.statements), test.expected) << test.statements;
    }
}

TEST_F(SqlMacros, WriteResultsToFiles) {
    // A third argument of 1 puts the names in the first line, uncounted in the 10; True, which is
    // -1, doesn't. Without a delimiter a tab follows each value, even the last. On Linux /dev/full
    // can be opened, but writes to it fail for want of space.
    EXPECT_EQ(Query(R"(
        i = SQLExecQuery(c, "SELECT unit_price FROM product ORDER BY product_id")
        Print SQLRetrieveToFile(c, "prices.txt", 1, ",");
        i = SQLExecQuery(c, "SELECT customer_name, city FROM customer WHERE customer_id IN (4, 7) ORDER BY 1 DESC")
        Print SQLRetrieveToFile(c, ".\CITIES.txt", True);
        i = SQLExecQuery(c, "SELECT city FROM customer")
        Print SQLRetrieveToFile(c, "no folder/x.txt"); SQLRetrieveToFile(c, "*.txt"); SQLRetrieveToFile(c, "/dev/full")
    )"),
              " 10  2 -1 -1 -1 ");
    EXPECT_TRUE(folder.Read("prices.txt").starts_with("unit_price\r\n24.9\r\n19.5\r\n7.25\r\n"));
    EXPECT_EQ(folder.Read("CITIES.txt"), "Casa Verde\t\t\r\nBalkon & Beet\tK\xf6ln\t\r\n");
}

TEST_F(SqlMacros, ListTablesAndColumns) {
    // In ODBC's name patterns _ stands for any character, so Order_Line could match order2line
    // too; the 5 columns are those of order_line alone. Case and the zero at the end don't matter.
    // Tables need an array of one dimension, columns one of two, hence two of the -1 at the end.
    EXPECT_EQ(Query(R"(
        Print SQLGetSchema(c, 4, , t); t(1); t(8); VarType(t(9));
        i = SQLExecQuery(c, "CREATE TABLE order2line (x INTEGER);")
        i = SQLExecQuery(c, "SELECT * FROM region")
        i = SQLRetrieve(c, a, maxRows:=1)
        Print SQLGetSchema(c, 5, "Order_Line" & Chr(0), u); u(5, 0); " "; u(5, 1);
        Print SQLGetSchema(c, 9, , t); t(1); SQLGetSchema(c, 2, , t); SQLGetSchema(c, 5, "region", t); SQLGetSchema(c, 4, , u)
    )"),
              " 8 regionorder_line 0  5 discount DECIMAL(4,2) 0 SQLite-1 -1 -1 ");
}

TEST_F(SqlMacros, KeepTheirConnectionsToTheirInstance) {
    // The 51st connection is refused. The number of the 50th has three digits, which makes five
    // characters with its blanks, and substr(5) leaves what the last SQLOpen gave.
    EXPECT_EQ(RunMain(R"(
        Dim i As Integer, number As Long
        For i = 1 To 50 : number = SQLOpen("DRIVER=SQLite3;DATABASE=shop.db") : Next
        Print number; SQLOpen("DRIVER=SQLite3;DATABASE=shop.db")
    )")
                  .substr(5),
              "-1 ");
    int32_t number = std::stoi(shown);
    orxInstance* other = nullptr;
    ASSERT_EQ(OrxInitiate(&other, 0), 0);
    // A number means nothing to an instance that didn't open it.
    EXPECT_EQ(SQLClose(number, other).asLong, -1);
    EXPECT_EQ(OrxTerminate(other), 0);

    // Counts the descriptors of this process that lead to the database, using Linux's /proc. One
    // that has gone meanwhile yields an empty path and isn't counted.
    auto countOpenDatabases = [&] {
        int count = 0;
        for (auto& file : std::filesystem::directory_iterator("/proc/self/fd")) {
            std::error_code gone;
            count += std::filesystem::read_symlink(file, gone) == folder.Path("shop.db");
        }
        return count;
    };
    EXPECT_EQ(countOpenDatabases(), 50);
    // The macro closed none of its 50 connections, so ending the instance has to.
    EXPECT_EQ(OrxTerminate(instance), 0);
    EXPECT_EQ(countOpenDatabases(), 0);
    // Gives the fixture a live instance again in place of the one just ended.
    Macros::SetUp();
}

TEST_F(SqlMacros, TellWhyOpeningFailed) {
    // Errors of opening can be read without a connection. The last string is a good one; what
    // fails is the prompt of 1, with ODBC's state for a feature that isn't supported.
    EXPECT_EQ(RunMain(R"(
        Dim e(1 To 2, 1 To 3) As Variant
        Print SQLOpen("DRIVER=NoSuchDriver;DATABASE=shop.db");
        SQLError e
        Print InStr(e(1, 3), "NoSuchDriver") > 0;
        Print SQLOpen("DSN=NoSuchSource");
        SQLError e
        Print e(1, 1);
        Print SQLOpen("DRIVER=SQLite3;DATABASE=shop.db", t$, 1);
        SQLError e
        Print e(1, 1))"),
              "-1 -1 -1 IM002-1 S1C00");
}

TEST_F(SqlMacros, CanTrapThatOdbcIsMissing) {
    // No library can be loaded from here on, whatever its name.
    OrxSetDLLFuncs(
        instance, [](orxContext*, const char*) -> ORX_LIBRARY { return nullptr; }, nullptr, nullptr);
    EXPECT_EQ(RunMain("On Error Resume Next\nc = SQLOpen(\"DRIVER=SQLite3\")\nPrint Err; Error$"),
              " 912 ODBC has not been installed on this computer");
    EXPECT_EQ(RunMain("Dim a(1 To 2, 1 To 3)\nSQLError a"), "E912");
}

TEST_F(SqlMacros, ExistUnlessTheHostSwitchesThemOff) {
    // Compiles a call of SQLOpen in the given instance and returns the first error reported, or 0.
    // The callback can't capture, so the error is static and has to be cleared on each call.
    auto firstError = [](orxInstance* host) {
        static ORX_ERROR first;
        first = 0;
        MemoryFiles::Serve(host);
        MemoryFiles::files["source"] = "Sub Main\nx = SQLOpen(\"\")\nEnd Sub\n";
        OrxCompile(
            host, "source", nullptr,
            [](int16_t, ORX_ERROR code, int32_t, const char*, const char*) -> ORX_ERROR {
                if (!first) first = code;
                return 0;
            },
            nullptr, nullptr, nullptr);
        return first;
    };
    EXPECT_EQ(firstError(instance), 0);
    const int32_t keyword[] = {209, 211};
    EXPECT_EQ(OrxCommandSet(instance, 0, 1, keyword), 0);
    EXPECT_EQ(firstError(instance), -2107);

    // Must be in place before the other instance is made, and holds until the end of the test.
    ReplacedMessage off(263, "off");
    orxInstance* other = nullptr;
    ASSERT_EQ(OrxInitiate(&other, 0), 0);
    EXPECT_EQ(firstError(other), -2113);
    EXPECT_EQ(OrxTerminate(other), 0);
}
