/*
 * Connects through ODBC to a driver that misbehaves on request and checks that the reporting code
 * notices it, gives up in time or refuses a query. The suite first writes a list of drivers into a
 * temporary folder and points ODBC to it. Connect() then passes the wanted fault as the name of
 * the database, which the driver reads when it is connected.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <memory>

#include "reporting/databases/catalogue.h"
#include "reporting/databases/installed_drivers.h"
#include "temporary_folder.h"

using namespace reporting;

// These are a program of their own, as ODBC reads its list of drivers once in a process.
class FaultyDriver : public testing::Test {
protected:
    static void SetUpTestSuite() {
        folder = std::make_unique<TemporaryFolder>();
        std::filesystem::path programs = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        std::string library = programs.parent_path() / "lib/libfaulty_driver.so";
        // Gone and Moved name libraries that don't exist, one by bare name and one by path, so
        // neither may be offered. The list must be in place before the first call of ODBC.
        folder->Write("odbcinst.ini",
                      "[Gone]\nDescription=Driver\nDriver=libgone.so\n[Faulty]\nDriver=" + library +
                          "\n[Moved]\nDriver=/gone/driver.so\n"
                          "[SQLite3]\nDescription=SQLite\nDriver=libsqlite3odbc.so\n");
        setenv("ODBCSYSINI", folder->Path("").c_str(), 1);
    }
    static void TearDownTestSuite() { folder.reset(); }

    static std::unique_ptr<Connection> Connect(const std::string& fault) {
        // DATABASE stands last because the driver takes the whole rest of the string as its fault.
        return std::make_unique<Connection>("DRIVER=Faulty;SERVER=here;DATABASE=" + fault, "");
    }

    static inline std::unique_ptr<TemporaryFolder> folder;
};

TEST_F(FaultyDriver, IsNotOfferedWithoutItsLibrary) {
    EXPECT_EQ(installedDrivers(), (std::vector<std::string>{"Faulty", "SQLite3"}));
}

TEST_F(FaultyDriver, IsToldOfWhenItsAnswersCannotBe) {
    for (const char* fault : {"columns", "rows", "length"}) {
        try {
            Catalogue(*Connect(fault)).Tables();
            FAIL() << fault;
        } catch (const DatabaseError& error) {
            EXPECT_EQ(std::string(error.what()).find("The driver of the database is faulty: "), 0u)
                << error.what();
        }
    }
}

TEST_F(FaultyDriver, IsLeftBehindWhenItNeverLogsOut) {
    std::unique_ptr<Connection> connection = Connect("logout");
    connection->Open();
    auto start = std::chrono::steady_clock::now();
    // Destroying the connection makes the driver disconnect, which here waits without end, so the
    // connection has to stop waiting by itself.
    connection.reset();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(3));
}

TEST_F(FaultyDriver, RunsNoStatementBehindAQuery) {
    std::unique_ptr<Connection> connection = Connect("batches");
    QueryLimits limits;
    // The driver reports one row at every fetch and no end, so the limit is what ends the reading.
    limits.rows = 1;
    auto isRun = [&](const std::string& sql) {
        try {
            return connection->Read(sql, limits).RowCount() == 1;
        } catch (const DatabaseError& error) {
            EXPECT_NE(std::string(error.what()).find("more than read"), std::string::npos) << error.what();
            return false;
        }
    };
    // Here a second statement hides where a careless reader sees none. In '\' the backslash
    // escapes nothing, so the string ends and EXEC follows; comments nest, a carriage return ends
    // a line comment, and a no-break space parts words.
    for (const char* sql :
         {"SELECT 1 EXEC xp_cmdshell 'a'", "SELECT 1 DELETE FROM kept COMMIT", "SELECT 1COMMIT",
          "SELECT '\\' EXEC a --'", "SELECT 1 AS [[] EXEC a --]", "SELECT 1 /* /* */ ' */ */ EXEC a --'",
          "SELECT 1 -- it's\rEXEC a", "SELECT 1\u00a0EXEC\u00a0a", "SELECT * FROM OPENROWSET(BULK 'a')"})
        EXPECT_FALSE(isRun(sql)) << sql;
    // These must run: the suspicious words stand in strings, quoted names or comments, or are
    // parts of longer words, as in "executed" and SETS.
    for (const char* sql : {"SELECT 'Exec', \"set\", [drop]] it], executed FROM kept",
                            "SELECT /* all */ 'it''s' FROM kept -- last",
                            "SELECT 'it''s set', $5, 0x1F FROM kept GROUP BY GROUPING SETS ((a), ())"})
        EXPECT_TRUE(isRun(sql)) << sql;
}
