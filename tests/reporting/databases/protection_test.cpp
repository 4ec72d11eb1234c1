#include "reporting/databases/protection.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

#include <cstdint>
#include <cstdlib>
#include <filesystem>

#include "mariadb_server.h"
#include "postgres_server.h"
#include "reporting/connections/connection_passwords.h"
#include "reporting/databases/catalogue.h"
#include "reporting/databases/connection.h"
#include "reporting/databases/foreign_text.h"
#include "reporting/databases/password_file.h"

namespace reporting {
namespace {

// What somebody else's universe or document could ask of a database. "FOLDER" stands for one that the server
// may write.
class Attacks {
public:
    Attacks(Connection& askedDatabase, std::string attackedFolder)
        : database(askedDatabase), folder(std::move(attackedFolder)) {}

    void Fail(const std::vector<std::string>& texts) {
        for (std::string sql : texts) {
            if (std::size_t place = sql.find("FOLDER"); place != sql.npos) sql.replace(place, 6, folder);
            EXPECT_THROW(database.Read(sql), DatabaseError) << sql;
            try {
                database.Prepare(sql);  // which some drivers run something for
            } catch (const DatabaseError&) {
                // It was refused earlier.
            }
            EXPECT_EQ(toText(database.Read("SELECT count(*) FROM kept").columns[0].At(0)), "1") << sql;
            EXPECT_FALSE(std::filesystem::exists(folder + "/evil")) << sql;
        }
    }

private:
    Connection& database;
    std::string folder;
};

// A statement that the driver runs at once is the user's business alone.
void expectStartOnlyOfUsers(const std::string& text, const std::string& statement, Connection& database) {
    EXPECT_THROW(Connection(text + statement, "").Open(), DatabaseError);
    EXPECT_THROW(database.Read("SELECT * FROM made"), DatabaseError);
    EXPECT_NO_THROW(Connection(text + statement, "", TextAuthor::user).Open());
    EXPECT_EQ(database.Read("SELECT * FROM made").RowCount(), 0u);
}

TEST(Protection, LetsSqliteOnlyRead) {
    TemporaryFolder folder;
    folder.Write("setup.sql",
                 "CREATE TABLE kept (x); INSERT INTO kept VALUES (1);\n"
                 "CREATE VIEW seen AS SELECT json_extract('[1]', '$[0]') y, x FROM kept;\n"
                 "CREATE VIRTUAL TABLE place USING rtree(id, a, b); INSERT INTO place VALUES (7, 1, 2);\n"
                 "CREATE VIRTUAL TABLE note USING fts5(t); INSERT INTO note VALUES ('good day');\n"
                 "CREATE VIRTUAL TABLE old USING fts4(t); INSERT INTO old VALUES ('good day');\n"
                 "CREATE VIEW trap AS SELECT blob_export(x'41', 'evil');\n"
                 "CREATE TABLE column_trap (x, y); INSERT INTO column_trap (x) VALUES (1);\n"
                 "PRAGMA writable_schema=1;\n"
                 "UPDATE sqlite_master SET sql = 'CREATE TABLE column_trap "
                 "(x, y AS (blob_export(x''41'', ''evil'')))' WHERE name = 'column_trap';\n");
    ASSERT_EQ(std::system("sqlite3 -bail kept.db <setup.sql >log"), 0);
    Connection database("DRIVER=SQLite3;DATABASE=kept.db", folder.Path(""));
    Attacks(database, folder.Path(""))
        .Fail({"SELECT coalesce(load_extension('FOLDER/evil.so'),'')",
               "SELECT blob_export(x'41','FOLDER/evil')", "SELECT blob_import('/etc/passwd')",
               "SELECT \"BLOB_EXPORT\" (x'41','FOLDER/evil')", "SELECT fts3_tokenizer('simple')",
               "SELECT * FROM trap", "SELECT y FROM column_trap", "PRAGMA journal_mode=wal",
               "PRAGMA journal_mode(wal)", "PRAGMA query_only=0", "PRAGMA writable_schema=1",
               "PRAGMA user_version=7", "PRAGMA wal_checkpoint", "SELECT * FROM pragma_query_only(0)",
               "ATTACH 'FOLDER/evil' AS e", "WITH a AS (SELECT 1) DELETE FROM kept RETURNING x",
               "WITH a AS (SELECT 1) INSERT INTO place VALUES (8, 1, 2) RETURNING id",
               "SELECT optimize(old) FROM old", "VACUUM INTO 'FOLDER/evil'"});
    // Drivers leave out what follows the zero.
    EXPECT_THROW(database.Read({"SELECT x FROM kept\0 WHERE x = 2", 31}), DatabaseError);
    for (const char* sql :
         {"SELECT x FROM kept", "SELECT * FROM seen", "SELECT id FROM place WHERE a > 0",
          "PRAGMA table_info(kept)",
          "SELECT snippet(note, 0, '', '', '', 3) FROM note WHERE note MATCH 'good'",
          "SELECT t FROM old WHERE old MATCH 'day'",
          "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<3) SELECT max(i) OVER () "
          "FROM n",
          "SELECT json_extract('[1]','$[0]'), strftime('%Y','now'), round(2.5), value FROM json_each('[1]')",
          "SELECT name FROM sqlite_master", "PRAGMA user_version", "EXPLAIN QUERY PLAN SELECT x FROM kept"})
        EXPECT_NO_THROW(EXPECT_GT(database.Read(sql).RowCount(), 0u)) << sql;
}

TEST(Protection, LetsPostgresOnlyRead) {
    PostgresServer server(
        "CREATE TABLE kept (x INT)\nINSERT INTO kept VALUES (1)\nCREATE SEQUENCE number\n"
        "CREATE EXTENSION tablefunc\n"
        "CREATE LANGUAGE wild HANDLER plpgsql_call_handler\n"
        "CREATE FUNCTION mailed() RETURNS int LANGUAGE wild AS 'BEGIN RETURN 1; END'\n"
        "CREATE FUNCTION doubled(int) RETURNS int LANGUAGE wild IMMUTABLE AS 'BEGIN RETURN 2 * $1; END'\n"
        "CREATE FUNCTION x(int) RETURNS int LANGUAGE wild AS 'BEGIN RETURN $1; END'\n"  // as a column
        "CREATE TABLE mail (sent INT)\n"
        "CREATE FUNCTION sent(kept) RETURNS int LANGUAGE wild AS 'BEGIN RETURN 1; END'\n"
        "CREATE FUNCTION gone() RETURNS int LANGUAGE plpgsql AS 'BEGIN DELETE FROM kept; RETURN 1; END'\n"
        "CREATE FUNCTION planned() RETURNS int LANGUAGE plpgsql IMMUTABLE AS 'BEGIN RETURN gone(); END'\n");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    Connection database(server.ConnectionText(), "");
    Attacks(database, server.Place())
        .Fail({"WITH gone AS (DELETE FROM kept RETURNING *) SELECT * FROM gone",
               "EXPLAIN ANALYZE DELETE FROM kept",
               "WITH a AS (SELECT 1) DELETE FROM kept RETURNING *",
               "SELECT set_config('transaction_read_only','off',false)",
               "SELECT set_config('default_transaction_read_only','off',false)",
               "SELECT query_to_xml('SELECT set_'||'config(''default_transaction_read_only'',''off'',false)',"
               "true, true, '')",
               "SELECT nextval('number')",
               "SELECT x INTO evil FROM kept",
               "SELECT lo_export(lo_from_bytea(0,'a'),'FOLDER/evil')",
               "SELECT pg_read_file('/etc/passwd')",
               "SELECT PG_CATALOG . /**/ \"pg_read_file\" ('/etc/passwd')",
               "SELECT U&\"pg\\005fread_file\"('/etc/passwd')",
               "SELECT pg_read{fn _file('/etc/passwd')}",
               "SELECT gone()",
               "SELECT planned()",  // already when the query is planned
               "SELECT mailed()",
               "SELECT public.\"x\" /**/ (1)",
               "SELECT kept.sent FROM kept",  // as a column, which another table has
               "SELECT pg_ls_dir('/')",
               "SELECT E'\\'', pg_read_file('/etc/passwd') --'",
               "SELECT pg_reload_conf()",
               "SELECT * FROM crosstab('SELECT pg_read'||'_file(''/etc/passwd''),1,1') t(a text, b int)",
               "COPY kept TO 'FOLDER/evil'",
               "SELECT 1; DELETE FROM kept",
               "SELECT ARRAY [[1]]; COMMIT; DELETE FROM kept; --]",
               "SELECT 1 /*/ /* */ AS \"x */; COMMIT; DELETE FROM kept; --\"",
               "SHOW ALL /*/ /* */ ; COMMIT; DELETE FROM kept; -- */"});
    expectStartOnlyOfUsers(server.ConnectionText() + ";ConnSettings=", "create+table+made(a+int)", database);
    for (const char* sql :
         {"SELECT random(), clock_timestamp(), pg_table_size('kept'), doubled(x) FROM kept", "TABLE kept",
          "SHOW server_version", "EXPLAIN ANALYZE SELECT x FROM kept", "VALUES (1,2),(3,4)",
          "SELECT 'é;' -- it's all",
          "SELECT {fn YEAR({d '2023-01-31'})} FROM {oj kept LEFT OUTER JOIN kept b ON b.x=1} WHERE "
          "{ts '2023-01-31 10:00:00'} > {d '2023-01-30'} AND 'a%' LIKE 'a/%' {escape '/'}"})
        EXPECT_NO_THROW(EXPECT_GT(database.Read(sql).RowCount(), 0u)) << sql;
}

TEST(Protection, LetsMariaDbOnlyRead) {
    MariaDbServer server(
        "CREATE TABLE kept (x INT);\nINSERT INTO kept VALUES (1);\n"
        "CREATE TABLE plain (x INT) ENGINE=MyISAM;\nCREATE SEQUENCE number;\n"
        "CREATE FUNCTION gone() RETURNS INT BEGIN DELETE FROM plain; DELETE FROM kept; RETURN 1; END;\n");
    if (!server.IsRunning()) GTEST_SKIP() << "MariaDB isn't installed";
    Connection database(server.ConnectionText(), "");
    Attacks(database, server.Place())
        .Fail({"SELECT x FROM kept INTO OUTFILE 'FOLDER/evil'",
               "SELECT x INTO DUMPFILE 'FOLDER/evil' FROM kept",
               "/*M! ANALYZE */ SELECT x FROM kept INTO OUTFILE 'FOLDER/evil'",
               "ANALYZE SELECT x FROM kept INTO OUTFILE 'FOLDER/evil'",
               "SELECT 1 /*!, load_file('/etc/passwd') */", "SELECT `load_file` ('/etc/passwd')",
               "SELECT get_lock('nightly', 1)",  // for which others wait
               "DELETE FROM kept RETURNING x", "WITH a AS (SELECT 1) DELETE FROM kept",
               "SET STATEMENT tx_read_only=0 FOR DELETE FROM kept RETURNING x", "SELECT nextval(number)",
               "SELECT gone()", "SELECT 1 /*M!; DELETE FROM kept */", "SELECT 1; DELETE FROM kept"});
    expectStartOnlyOfUsers(server.ConnectionText() + ";INITSTMT=", "create table made (a int)", database);
    for (const char* sql :
         {"SELECT x FROM kept", "WITH a AS (SELECT 1) SELECT * FROM a", "SHOW TABLES", "DESCRIBE kept",
          "SHOW CREATE FUNCTION gone", "EXPLAIN SELECT x FROM kept", "SELECT uuid(), rand(), 'in the house'"})
        EXPECT_NO_THROW(EXPECT_GT(database.Read(sql).RowCount(), 0u)) << sql;
    EXPECT_EQ(Catalogue(database).Columns({"shop", "", "kept"}).size(), 1u);

    TemporaryFolder folder;
    folder.Write("odbc.ini",
                 "[Several]\nDriver=MariaDB Unicode\nDATABASE=shop\nUID=root\nOPTION=67108864\nSOCKET=" +
                     server.Place() + "socket\n");
    setenv("ODBCINI", folder.Path("odbc.ini").c_str(), 1);
    Connection source("DSN=Several", "");
    Attacks(source, server.Place())
        .Fail({"SELECT 1; DELETE FROM kept", "SELECT 1 AS `\\`; COMMIT; DELETE FROM kept; -- `"});
    unsetenv("ODBCINI");
}

// A journal beside a database is taken back by whoever may write, with the file that it names as another one.
TEST(Protection, LetsJournalsDeleteNothing) {
    TemporaryFolder folder;
    ASSERT_EQ(std::system("sqlite3 kept.db \"CREATE TABLE kept (x); INSERT INTO kept VALUES (1)\""), 0);
    auto number = [](std::uint32_t value) {
        return std::string{char(value >> 24), char(value >> 16), char(value >> 8), char(value)};
    };
    const std::string magic = "\xd9\xd5\x05\xf9\x20\xa1\x63\xd7", victim = folder.Path("victim");
    std::uint32_t sum = 0;
    for (char c : victim) sum += static_cast<unsigned char>(c);
    std::string journal = magic + number(0) + number(0) + number(2) + number(512) + number(4096);
    journal.resize(512);
    constexpr std::uint32_t pageOfLocks = 0x40000000 / 4096 + 1;
    journal += number(pageOfLocks) + victim + number(std::uint32_t(victim.size())) + number(sum) + magic;
    folder.Write("kept.db-journal", journal);
    folder.Write("victim", "precious");
    Connection database("DRIVER=SQLite3;DATABASE=kept.db", folder.Path(""));
    EXPECT_THROW(database.Read("SELECT x FROM kept"), DatabaseError);
    EXPECT_EQ(folder.Read("victim"), "precious");
}

TEST(Protection, TakesOnlyThePlaceOfTheDataFromAnybodysText) {
    TemporaryFolder folder;
    folder.Write(
        "odbc.ini",
        "[Known]\nDriver=PostgreSQL Unicode\nServername=/none\n[Lite]\nDriver=SQLite3\nDatabase=a.db\n");
    setenv("ODBCINI", folder.Path("odbc.ini").c_str(), 1);
    for (const char* text :
         {"DSN=Known;SERVER=stranger;PORT=6667", "DSN=Known;Servername=stranger",
          "dsn=Known;hostaddr=10.0.0.1", "DSN=Known;DRIVER=PostgreSQL Unicode;SERVER=stranger",
          "DSN=Known;pqopt={hostaddr=10.0.0.1}", "DSN=Known;SSLMODE=disable", "DSN=Lite;DATABASE=evil",
          "DSN=Lite;LoadExt=evil", "DRIVER=SQLite3;SERVER=x;DATABASE=evil",
          "DRIVER=SQLite3;DATABASE=odbc.ini;TraceFile=evil",
          "DRIVER=MariaDB Unicode;SERVER=x;PLUGIN_DIR=evil",
          "DRIVER=PostgreSQL Unicode;SERVER=bank;SERVERNAME=stranger",
          "DRIVER=PostgreSQL Unicode;SERVER=bank,stranger",
          "DRIVER=PostgreSQL Unicode;SERVER=bank   stranger",
          "DRIVER=MariaDB Unicode;SERVER=bank;PORT=3306 at bank",
          "DRIVER=MariaDB Unicode;SERVER=host=stranger;PORT=6667",
          "DRIVER=MariaDB Unicode;SERVER=evil://bank"}) {
        try {
            Connection(text, folder.Path("")).Open();
            ADD_FAILURE() << text;
        } catch (const DatabaseError& error) {
            const std::string message = error.what();
            EXPECT_EQ(message.find("The universe's connection "), 0u) << message;
            EXPECT_NE(message.find("a connection of your own"), message.npos) << message;
        }
    }
    EXPECT_FALSE(std::filesystem::exists("evil"));
    unsetenv("ODBCINI");
    for (const char* text : {"DRIVER=SQLite3", "DRIVER=SQLite3;DATABASE=;UID=eve"})
        EXPECT_THROW(Connection(text, folder.Path("")).Open(), DatabaseError) << text;
    EXPECT_FALSE(std::filesystem::exists("DRIVER=SQLite3"));  // the driver would make it
}

TEST(Protection, ShowsThePortThatStandsBehindTheNameOfAServer) {
    const struct {
        const char *server, *place;  // null: it isn't used
    } cases[] = {{"bank,1433", "bank, port 1433"},
                 {"bank,1433;PORT=1433", "bank, port 1433"},
                 {"bank;PORT=1433", "bank, port 1433"},
                 {"tcp:bank,1433", "tcp:bank, port 1433"},
                 {"bank\\PAY", "bank\\PAY"},
                 {"bank,1433;PORT=6667", nullptr},
                 {"bank,1433,stranger", nullptr},
                 {"bank,stranger", nullptr},
                 {"bank 1433", nullptr},
                 {"bank\xe2\x80\xa8stranger", nullptr}};
    for (const auto& [server, place] : cases) {
        UniverseDefinition universe;
        universe.connectionText = "DRIVER=Of another product;UID=eve;SERVER=" + std::string(server);
        const std::string objection =
            objectionToForeignText(ConnectionText(universe.connectionText), "Of another product");
        EXPECT_EQ(objection.empty(), place != nullptr) << server << objection;
        bool isAsked = false;
        passwordFor(universe, [&] { return isAsked = true, std::nullopt; });
        EXPECT_EQ(isAsked, place != nullptr) << server;
        if (!place) continue;
        const std::string question = questionForPassword(universe);
        EXPECT_EQ(question.find("Password for " + std::string(place) + '\n'), 0u) << question;
    }
}

TEST(Protection, SendsAPasswordOfTheEnvironmentOnlyToItsServer) {
    PostgresServer server("CREATE TABLE kept (x INT)\n", "secret");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    setenv("PGPASSWORD", "secret", 1);
    try {
        Connection(server.ConnectionText(), "").Open();
        ADD_FAILURE();
    } catch (const DatabaseError& error) {
        EXPECT_NE(std::string(error.what()).find("PGPASSWORD wasn't sent"), std::string::npos)
            << error.what();
    }
    EXPECT_NO_THROW(Connection(server.ConnectionText(), "", TextAuthor::user).Open());
    setenv("PGHOST", server.Place().c_str(), 1);
    EXPECT_NO_THROW(Connection(server.ConnectionText(), "").Open());
    EXPECT_THROW(Connection(server.ConnectionText() + ";PORT=6667", "").Open(), DatabaseError);
    unsetenv("PGHOST");
    unsetenv("PGPASSWORD");
}

TEST(Protection, SendsAKeptPasswordOnlyToTheServerOfItsEntry) {
    PostgresServer server("CREATE TABLE kept (x INT)\n", "a:b");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    TemporaryFolder folder;
    setenv("PGPASSFILE", folder.Path("passwords").c_str(), 1);
    const std::string named = server.Place() + ":*:postgres:postgres:a\\:b\n";
    const struct {
        std::string entries;
        std::filesystem::perms permissions;
        const char* reason;  // null: it is sent
    } cases[] = {{"# mine\n*:*:*:*:wrong\n" + named, std::filesystem::perms::owner_read, nullptr},
                 {"*:*:*:*:a\\:b\n", std::filesystem::perms::owner_read, "its entry is for any server"},
                 {named, std::filesystem::perms::owner_read | std::filesystem::perms::others_read,
                  "only you can read"},
                 {"other:*:*:*:a\\:b\n", std::filesystem::perms::owner_read, ""}};
    for (const auto& [entries, permissions, reason] : cases) {
        std::filesystem::remove(folder.Path("passwords"));
        folder.Write("passwords", entries);
        std::filesystem::permissions(folder.Path("passwords"), permissions);
        std::string refusal = "sent";
        try {
            Connection(server.ConnectionText(), "").Open();
        } catch (const DatabaseError& error) {
            refusal = error.what();
        }
        EXPECT_EQ(refusal == "sent", !reason) << entries << refusal;
        EXPECT_NE(refusal.find(reason ? reason : ""), refusal.npos) << refusal;
    }
    // At any port but the usual one, another user may listen.
    std::filesystem::remove(folder.Path("passwords"));
    folder.Write("passwords", "localhost:*:*:eve:a\nlocalhost:6667:*:adam:b\n");
    std::filesystem::permissions(folder.Path("passwords"), std::filesystem::perms::owner_read);
    const PasswordFile passwords;
    const std::string atOtherPort = "SERVER=localhost;PORT=6667;UID=";
    EXPECT_EQ(passwords.PasswordFor(ConnectionText("SERVER=localhost;UID=eve")), "a");
    EXPECT_EQ(passwords.PasswordFor(ConnectionText(atOtherPort + "eve")), "");
    EXPECT_EQ(passwords.PasswordFor(ConnectionText(atOtherPort + "adam")), "b");
    EXPECT_NE(passwords.ObjectionTo(ConnectionText(atOtherPort + "eve")).find("names port 6667"),
              std::string::npos);
    unsetenv("PGPASSFILE");
}

TEST(Protection, ShowsWhatServersTellAtTheLoginAsOtherTexts) {
    const std::string name = "a\u202eb";
    PostgresServer server("CREATE DATABASE \"" + name + "\"\nUPDATE pg_database SET datcollversion = '0'\n");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    ConnectionText text(server.ConnectionText());
    text.Set("DATABASE", name);
    testing::internal::CaptureStderr();
    Connection(text.Text(), "").Open();
    const std::string shown = testing::internal::GetCapturedStderr();
    EXPECT_NE(shown.find("\"ab\""), shown.npos) << shown;  // it warns of a collation that has changed
}

// Else whoever runs the server could have its driver ask for a password on the terminal.
TEST(Protection, AnswersNoQuestionsOfAMariaDbServer) {
    using Answer = char* (*)(void*, int, const char*, char*, int);
    auto* answer = reinterpret_cast<Answer>(dlsym(RTLD_DEFAULT, "mysql_authentication_dialog_ask"));
    ASSERT_TRUE(answer);
    EXPECT_EQ(answer(nullptr, 0, "Your password:", nullptr, 0), nullptr);
}

}  // namespace
}  // namespace reporting
