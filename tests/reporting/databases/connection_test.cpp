/*
 * Runs queries through real ODBC drivers and checks types, limits, error texts and stopping. The
 * fixture has an SQLite file for what needs no server, while tests with a PostgresServer of their
 * own are skipped where that isn't installed. Most checks go through ErrorOf, which turns a
 * DatabaseError into its text. Tests of stopping read in one thread and cancel from another, so
 * they first have to make sure that the question has reached the database.
 */
#include "reporting/databases/connection.h"

#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <thread>

#include "postgres_server.h"
#include "reporting/databases/capabilities.h"
#include "temporary_folder.h"

namespace reporting {
namespace {

// The recursion has no end, so the count never gives its one row and the query runs until it is
// stopped.
constexpr const char* countForever =
    "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n) SELECT count(*) FROM n";

class ConnectionTest : public testing::Test {
protected:
    // Returns "none" where nothing was thrown. Exceptions of other types pass through and fail the
    // test.
    std::string ErrorOf(const std::function<void()>& work) {
        try {
            work();
        } catch (const DatabaseError& error) {
            return error.what();
        }
        return "none";
    }
    std::string ErrorOfOpening(const std::string& text) {
        return ErrorOf([&] { Connection(text, folder.Path("")).Open(); });
    }

    TemporaryFolder folder;
    // Must stay below the folder, whose path it takes. The file is written after this object is
    // made, which works because the connection first needs it when it opens.
    Connection database{"DRIVER=SQLite3;DATABASE=new.db", folder.Path("data")};
    ConnectionTest() { folder.Write("data/new.db"); }
};

TEST_F(ConnectionTest, ReadsTypedColumns) {
    // The query gives five columns and the caller describes three. Those take the name and type of
    // the caller, so the text '12.5' becomes a number and the number 3 a text. The others keep
    // what the database says.
    ResultSet rows = database.Read(
        "SELECT '12.5' a, 3 b, date('2023-01-09') c, 'é' d, NULL e UNION ALL SELECT 7, 4, '2023-01-10', 'x', "
        "1",
        {}, {{"Price", ValueType::number}, {"Number", ValueType::text}, {"Day", ValueType::date}});
    ASSERT_EQ(rows.columns.size(), 5u);
    ASSERT_EQ(rows.RowCount(), 2u);
    EXPECT_EQ(rows.columns[0].Name(), "Price");
    EXPECT_EQ(rows.columns[0].At(0), Value(12.5));
    EXPECT_EQ(rows.columns[1].At(0), Value("3"));
    EXPECT_EQ(toText(rows.columns[2].At(1)), "2023-01-10");
    EXPECT_EQ(rows.columns[3].Name(), "d");
    EXPECT_EQ(rows.columns[3].At(0), Value("é"));
    EXPECT_TRUE(rows.columns[4].IsMissing(0));

    ResultColumn price("Price", ValueType::number);
    // The first row is a number and the second is not, so the type proves wrong after a value has
    // been read. With mayBecomeText the whole column turns into text, also the rows before. The
    // literal 007 is a number to SQLite, hence "7".
    const char* lateText = "SELECT 007 UNION ALL SELECT 'none'";
    EXPECT_THROW(database.Read(lateText, {}, {price}), DatabaseError);
    price.mayBecomeText = true;
    rows = database.Read(lateText, {}, {price});
    EXPECT_EQ(rows.columns[0].Type(), ValueType::text);
    EXPECT_EQ(rows.columns[0].TextAt(0), "7");
    EXPECT_EQ(rows.columns[0].TextAt(1), "none");
}

TEST_F(ConnectionTest, ReadsTimesOfOtherZonesAsTexts) {
    ASSERT_EQ(std::system("sqlite3 data/new.db \"CREATE TABLE call (id INTEGER, at DATETIME); "
                          "INSERT INTO call VALUES (1, '2026-12-24 10:00:00+05:00')\""),
              0);
    const ResultSet rows = database.Read("SELECT id, at FROM call");
    EXPECT_EQ(rows.columns[0].At(0), Value(std::int64_t{1}));
    // A date without its offset would be another moment, so the text stays whole. A type that the
    // caller demands, as below, is not given up like this but ends in an error.
    EXPECT_EQ(rows.columns[1].At(0), Value("2026-12-24 10:00:00+05:00"));
    EXPECT_THROW(database.Read("SELECT at FROM call", {}, {{"Price", ValueType::number}}), DatabaseError);
}

TEST_F(ConnectionTest, ReadsWhatIsNotOfItsColumnsTypeAsTexts) {
    // SQLite takes any value in any column, whatever type was declared. One text makes the column
    // a text one, so the price 7 is read as "7".
    ASSERT_EQ(
        std::system("sqlite3 data/new.db \"CREATE TABLE dish (id INTEGER, price DECIMAL(8,2), since DATE); "
                    "INSERT INTO dish VALUES (1, 7, '2026-12-24'), (2, 'as the market', 'always')\""),
        0);
    const ResultSet rows = database.Read("SELECT id, price, since FROM dish");
    EXPECT_EQ(rows.columns[0].At(1), Value(std::int64_t{2}));
    EXPECT_EQ(rows.columns[1].At(0), Value("7"));
    EXPECT_EQ(rows.columns[1].At(1), Value("as the market"));
    EXPECT_EQ(rows.columns[2].At(1), Value("always"));
}

TEST(ConnectionParameters, SayWhatTheDatabaseLacks) {
    UniverseDefinition universe;
    EXPECT_TRUE(allowsDistinct(universe));
    // The parameter names something missing, so Yes and 1 take DISTINCT away, while No or an empty
    // value leaves it.
    for (auto [value, hasDistinct] :
         {std::pair("", true), {"No", true}, {"n", true}, {"Yes", false}, {"1", false}}) {
        universe.connectionParameters = {{"No_Distinct", value}};
        EXPECT_EQ(allowsDistinct(universe), hasDistinct) << value;
    }
}

TEST_F(ConnectionTest, ReadsTextsOfAnyLengthAndCutsThemAtWholeCharacters) {
    // printf makes 9999 zeros and replace turns each into an é of two bytes, so 19998 bytes are
    // expected. A buffer of fixed size would cut this or split a character.
    std::string sql = "SELECT replace(printf('%09999d', 0), '0', 'é'), 'short' UNION ALL SELECT 'éèà', 'xyz'";
    ResultSet rows = database.Read(sql);
    EXPECT_EQ(rows.columns[0].TextAt(0).size(), 2u * 9999);
    EXPECT_EQ(rows.columns[1].TextAt(0), "short");
    // The limit counts characters, not bytes: two of them are four bytes here.
    rows = database.Read(sql, {.rows = 1, .characters = 2});
    EXPECT_EQ(rows.RowCount(), 1u);
    EXPECT_EQ(rows.columns[0].TextAt(0), "éé");
}

TEST_F(ConnectionTest, SaysWhatIsWrong) {
    EXPECT_EQ(ErrorOf([&] { database.Read("SELECT x FROM nowhere"); }), "no such table: nowhere (1)");
    EXPECT_EQ(ErrorOf([&] { database.Read("CREATE TABLE t (x)"); }),
              "The SQL text is no single query. Nothing was run.");
    // Shows that the refused CREATE TABLE really made nothing.
    EXPECT_EQ(ErrorOf([&] { database.Read("SELECT x FROM t"); }), "no such table: t (1)");
    EXPECT_EQ(ErrorOf([&] {
                  database.Read("SELECT 'many'", {}, {{"Quantity", ValueType::number}});
              }),
              "The database gives \"many\" for \"Quantity\", which is no number. "
              "Change the type of the object in the universe.");
    // SQLite itself would create a missing file and open it as an empty database, so the next
    // check looks that none was left.
    EXPECT_EQ(ErrorOfOpening("DRIVER=SQLite3;DATABASE=missing.db"),
              "There is no database file " + folder.Path("missing.db"));
    EXPECT_FALSE(std::filesystem::exists(folder.Path("missing.db")));
    // The file is large enough for a database but doesn't begin like one.
    folder.Write("data/text.db", std::string(5000, 'x'));
    EXPECT_EQ(ErrorOfOpening("DRIVER=SQLite3;DATABASE=data/text.db"),
              "This is no SQLite database: " + folder.Path("data/text.db"));
    // Only the first 58 characters are compared, since the rest depends on the machine.
    EXPECT_EQ(ErrorOfOpening("DRIVER=Nonsense;DATABASE=data/new.db").substr(0, 58),
              "There is no database driver \"Nonsense\" on this machine. In");
    EXPECT_EQ(toText(database.Read("SELECT 1").columns[0].At(0)), "1");  // the connection still serves
}

TEST_F(ConnectionTest, RunsNothingButQueries) {
    ASSERT_EQ(std::system("sqlite3 data/new.db 'CREATE TABLE kept (x); INSERT INTO kept VALUES (1)'"), 0);
    // Deleting with "returning" gives rows like a query, so having columns is not enough to pass.
    // Of two statements neither may run, whichever comes first.
    for (const char* sql : {"DELETE FROM kept", "delete from kept returning x", "DROP TABLE kept",
                            "DELETE FROM kept; SELECT 1", "SELECT 1; DELETE FROM kept"})
        EXPECT_NE(ErrorOf([&] { database.Read(sql); }), "none") << sql;
    // The one row is still there, and a semicolon at the end doesn't make a second statement.
    EXPECT_EQ(toText(database.Read("SELECT count(*) FROM kept;").columns[0].At(0)), "1");
}

// Files that a reader makes beside the database of another program would keep this from writing it.
TEST_F(ConnectionTest, LeavesNothingBesideDatabasesOfOthers) {
    ASSERT_EQ(std::system("sqlite3 data/new.db 'PRAGMA journal_mode=wal; CREATE TABLE t (x)' >log"), 0);
    // Without the right to write, the connection must refuse to read rather than make those files.
    std::filesystem::permissions("data/new.db", std::filesystem::perms(0444));
    EXPECT_EQ(ErrorOf([&] { database.Read("SELECT count(*) FROM t"); }).find("Only who may write this"), 0u);
    EXPECT_FALSE(std::filesystem::exists("data/new.db-shm"));
    EXPECT_FALSE(std::filesystem::exists("data/new.db-wal"));
}

TEST_F(ConnectionTest, StopsWhatTakesTooLong) {
    EXPECT_EQ(ErrorOf([&] { database.Read(countForever, {.secondsToAnswer = 1}); }),
              "The database didn't answer within 1 s.");

    std::atomic<bool> ended = false;
    std::thread reader([&] {
        EXPECT_NE(ErrorOf([&] { database.Read(countForever); }), "none");
        ended = true;
    });
    // A Cancel that comes before the query has started may have nothing to stop, so it is repeated
    // until the reader ends.
    while (!ended) {
        database.Cancel();
        std::this_thread::yield();
    }
    reader.join();
}

// The server waits for a lock before it takes the text, and can't be stopped meanwhile.
TEST_F(ConnectionTest, NeverRunsWhatWasStoppedBefore) {
    // LOCK TABLE takes the strongest lock, which keeps even readers out, and the function holds it
    // for 1.5 s.
    PostgresServer server(
        "CREATE TABLE t (x INT)\n"
        "INSERT INTO t VALUES (1)\n"
        "CREATE FUNCTION keep() RETURNS INT LANGUAGE plpgsql AS "
        "'BEGIN LOCK TABLE t; PERFORM pg_sleep(1.5); RETURN 1; END'\n");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    // Three connections are needed: one holds the lock, one waits for it, and the third can still
    // ask the server how they stand.
    Connection holder(server.ConnectionText(), ""), asked(server.ConnectionText(), ""),
        observer(server.ConnectionText(), "");
    // Asks again every 20 ms until the query gives the expected number of rows, for at most 20 s,
    // so the test depends on no fixed delay.
    auto waitForRows = [&](const std::string& sql, std::size_t count) {
        auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        std::size_t found = observer.Read(sql).RowCount();
        for (; found != count && std::chrono::steady_clock::now() < end;
             found = observer.Read(sql).RowCount())
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        EXPECT_EQ(found, count) << sql;
    };
    std::thread holding([&] { holder.Read("SELECT keep()"); });
    // The lock must be held before the second query is sent, and that one must be seen waiting
    // before it is cancelled. In another order the test would stop something else or nothing.
    waitForRows("SELECT 1 FROM pg_locks WHERE relation = 't'::regclass AND granted", 1);
    std::thread asking(
        [&] { EXPECT_NE(ErrorOf([&] { asked.Read("SELECT pg_sleep(60), x FROM t"); }), "none"); });
    waitForRows("SELECT 1 FROM pg_locks WHERE NOT granted", 1);
    asked.Cancel();
    asking.join();
    holding.join();
    // Without the server's own processes, such as its autovacuum.
    waitForRows(
        "SELECT 1 FROM pg_stat_activity WHERE state = 'active' AND pid <> pg_backend_pid() "
        "AND backend_type = 'client backend'",
        0);
}

TEST_F(ConnectionTest, ReadsDatesOfPostgres) {
    PostgresServer server("");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    Connection connection(server.ConnectionText(), "");
    // Two columns share the name a and must both survive. A date shows no time and a time shows no
    // date, while the third column has no alias and is named by the server.
    ResultSet rows =
        connection.Read("SELECT date '2024-02-29' AS a, time '10:00' AS a, timestamptz '2024-02-29 10:00Z'");
    std::string found;
    for (const ResultColumn& column : rows.columns) {
        EXPECT_EQ(column.Type(), ValueType::date);
        found += column.Name() + '=' + toText(column.At(0)) + '|';
    }
    EXPECT_EQ(found, "a=2024-02-29|a=10:00:00|timestamptz=2024-02-29 10:00:00|");
}

TEST_F(ConnectionTest, OutlivesItsServer) {
    // Held by pointer so that the server can be ended while the connection lives on.
    auto server = std::make_unique<PostgresServer>("CREATE TABLE t (x INT)\n");
    if (!server->IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    Connection connection(server->ConnectionText(), "");
    // Opened beforehand, so the 300 ms below have to cover the question alone.
    connection.Open();
    std::string error;
    std::thread asking([&] { error = ErrorOf([&] { connection.Read("SELECT pg_sleep(60)"); }); });
    std::this_thread::sleep_for(std::chrono::milliseconds(300));  // the question is on its way
    server.reset();
    asking.join();
    EXPECT_NE(error, "none");
    // The next question must fail as well and not hang on the lost server.
    EXPECT_NE(ErrorOf([&] { connection.Read("SELECT 1"); }), "none");
}

TEST_F(ConnectionTest, TellsWhereNoServerAnswers) {
    for (const char* driver : {"MariaDB Unicode", "PostgreSQL Unicode"}) {
        // Nothing is expected to listen on port 1, so opening fails at once without a server.
        Connection connection(std::string("DRIVER=") + driver + ";SERVER=127.0.0.1;PORT=1", "");
        connection.UseName("Theatre");
        const std::string error = ErrorOf([&] { connection.Open(); });
        if (error.find("Can't open lib") != error.npos) continue;  // it isn't installed
        EXPECT_NE(error.find("\nThe connection Theatre leads to 127.0.0.1, port 1. Check"), error.npos)
            << error;
    }
}

TEST_F(ConnectionTest, LeavesAServerBehindThatNeverAnswers) {
    PostgresServer server("CREATE TABLE t (x INT)\n");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    Connection connection(server.ConnectionText(), "");
    connection.Open();
    // The first round asks over a connection that is already open. Nothing wakes the server
    // afterwards, so in the second round a new connection hangs while it opens. Cancel has to free
    // the caller in both.
    for (bool isOpening : {false, true}) {
        Connection later(server.ConnectionText(), "");
        Connection& asked = isOpening ? later : connection;
        std::string error;
        std::thread asking([&] { error = ErrorOf([&] { asked.Read("SELECT pg_sleep(3)"); }); });
        std::this_thread::sleep_for(std::chrono::milliseconds(300));  // the question is on its way
        server.Freeze();
        auto start = std::chrono::steady_clock::now();
        asked.Cancel();
        asking.join();
        EXPECT_EQ(error, "The database doesn't answer.");
        // The limit shows that the caller doesn't wait for the server, which will never confirm
        // that it has stopped.
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
    }
    // The server is still frozen. The argument of Open limits the wait to 1 s, and the error must
    // name the place to look at.
    EXPECT_EQ(ErrorOf([&] { Connection(server.ConnectionText(), "").Open(1); }),
              "The database let nobody in within 1 s: " + server.Place() +
                  ", port 5432. It may be too busy, or something else answers there.");
}

}  // namespace
}  // namespace reporting
