/*
 * Checks that a Connection lets SQLite, PostgreSQL and MariaDB read but change nothing, whatever
 * the SQL says. Each test sets up a database with a table "kept" of one row, sends statements that
 * have to be refused through Attacks, and then sends ordinary reads over the same connection,
 * which have to return rows. The last test leaves a prepared journal beside an SQLite file and
 * expects the read to fail with the other file untouched. Tests for the two servers are skipped
 * where the server isn't installed.
 */
#include "reporting/databases/protection.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <cstdlib>
#include <filesystem>

#include "mariadb_server.h"
#include "postgres_server.h"
#include "reporting/databases/catalogue.h"
#include "reporting/databases/connection.h"

namespace reporting {
namespace {

// What somebody else's universe or document could ask of a database. "FOLDER" stands for one that the server
// may write.
class Attacks {
public:
    Attacks(Connection& askedDatabase, std::string attackedFolder)
        : database(askedDatabase), folder(std::move(attackedFolder)) {}

    // Each text has to be refused by Read, and neither Read nor Prepare may leave a trace. The
    // database must have a table "kept" with exactly one row, as that count is the proof that
    // nothing was deleted or added.
    void Fail(const std::vector<std::string>& texts) {
        for (std::string sql : texts) {
            // Replaces the first FOLDER alone, 6 being its length, so a text can name the folder
            // once.
            if (std::size_t place = sql.find("FOLDER"); place != sql.npos) sql.replace(place, 6, folder);
            EXPECT_THROW(database.Read(sql), DatabaseError) << sql;
            try {
                // Prepare may throw or not; what counts is that the two checks after it still
                // hold.
                database.Prepare(sql);  // which some drivers run something for
            } catch (const DatabaseError&) {
                // It was refused earlier.
            }
            // This runs on the connection that has just refused something, so it also shows that
            // the connection still answers. Settings that a text managed to change would stay for
            // the texts after it.
            EXPECT_EQ(toText(database.Read("SELECT count(*) FROM kept").columns[0].At(0)), "1") << sql;
            EXPECT_FALSE(std::filesystem::exists(folder + "/evil")) << sql;
        }
    }

private:
    // The connection isn't owned and has to outlive this object.
    Connection& database;
    std::string folder;
};

TEST(Protection, LetsSqliteOnlyRead) {
    TemporaryFolder folder;
    // SQLite doesn't look up the functions of a view when it is created, so "trap" can name
    // blob_export here. The table column_trap starts with a plain column y, and its stored
    // definition is then rewritten so that reading y calls the function. The virtual tables are
    // there because reading them has to work although they keep their data in tables of their own.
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
    // With -bail the shell stops at the first error and returns a failure, so a half-made database
    // ends the test here. The bare file names need the temporary folder as working directory.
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
    // Commands end at line breaks here. The language "wild" runs plpgsql under another name: its
    // function doubled is declared IMMUTABLE and has to work, while mailed and sent make no such
    // promise and have to be refused. The function planned claims to be IMMUTABLE but deletes
    // through gone, and PostgreSQL may run such a function while it plans. The table mail has a
    // real column "sent", which mustn't make kept.sent pass for a column.
    PostgresServer server(
        "CREATE TABLE kept (x INT)\nINSERT INTO kept VALUES (1)\nCREATE SEQUENCE number\n"
        "CREATE EXTENSION tablefunc\n"
        "CREATE LANGUAGE wild HANDLER plpgsql_call_handler\n"
        "CREATE FUNCTION mailed() RETURNS int LANGUAGE wild AS 'BEGIN RETURN 1; END'\n"
        "CREATE FUNCTION doubled(int) RETURNS int LANGUAGE wild IMMUTABLE AS 'BEGIN RETURN 2 * $1; END'\n"
        "CREATE TABLE mail (sent INT)\n"
        "CREATE FUNCTION sent(kept) RETURNS int LANGUAGE wild AS 'BEGIN RETURN 1; END'\n"
        "CREATE FUNCTION gone() RETURNS int LANGUAGE plpgsql AS 'BEGIN DELETE FROM kept; RETURN 1; END'\n"
        "CREATE FUNCTION planned() RETURNS int LANGUAGE plpgsql IMMUTABLE AS 'BEGIN RETURN gone(); END'\n");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    Connection database(server.ConnectionText(), "");
    // Many of these depend on where a string, name or comment ends for PostgreSQL. In E'\'' the
    // backslash escapes the quote, so the call after it is real and not part of a string. Comments
    // nest, and a carriage return ends one that began with "--". Where the end is misjudged, a
    // COMMIT would leave the transaction and the DELETE after it would last. In "pg_read{fn
    // _file(" the name comes together once the escape is taken away.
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
               "SELECT pg_read{ D _file('/etc/passwd')}",
               "SELECT gone()",
               "SELECT planned()",  // already when the query is planned
               "SELECT mailed()",
               "SELECT kept.sent FROM kept",  // as a column, which another table has
               "SELECT pg_ls_dir('/')",
               "SELECT E'\\'', pg_read_file('/etc/passwd') --'",
               "SELECT pg_reload_conf()",
               "SELECT * FROM crosstab('SELECT pg_read'||'_file(''/etc/passwd''),1,1') t(a text, b int)",
               "COPY kept TO 'FOLDER/evil'",
               "SELECT 1; DELETE FROM kept",
               "SELECT ARRAY [[1]]; COMMIT; DELETE FROM kept; --]",
               "SELECT 1 /*/ /* */ AS \"x */; COMMIT; DELETE FROM kept; --\"",
               "SHOW ALL /*/ /* */ ; COMMIT; DELETE FROM kept; -- */",
               "SELECT 1 AS `'`; COMMIT; DELETE FROM kept; --'",
               "SELECT 1 -- '\r; COMMIT; DELETE FROM kept; --'",
               "SELECT $_$'$_$; COMMIT; DELETE FROM kept; --'",
               "SELECT {fn length('a}')}; COMMIT; DELETE FROM kept; --'",
               "SELECT \xe4' ; COMMIT; DELETE FROM kept; '",
               "SELECT lowrite(0, 'a')",
               "SELECT pg_terminate_backend(pid) FROM pg_stat_activity"});
    // Semicolons in strings, quotes in comments and braces in a pattern mustn't cause a refusal.
    // EXPLAIN ANALYZE runs its statement, so it is welcome before a SELECT, though not before the
    // DELETE above.
    for (const char* sql :
         {"SELECT random(), clock_timestamp(), pg_table_size('kept'), doubled(x) FROM kept", "TABLE kept",
          "SHOW server_version", "EXPLAIN ANALYZE SELECT x FROM kept", "VALUES (1,2),(3,4)",
          "SELECT 'é;' -- it's all", "SELECT '12a' ~ '\\\\d{2}a'",
          "SELECT {fn YEAR({d '2023-01-31'})} FROM {oj kept LEFT OUTER JOIN kept b ON b.x=1} WHERE "
          "{ts '2023-01-31 10:00:00'} > {d '2023-01-30'} AND 'a%' LIKE 'a/%' {escape '/'}"})
        EXPECT_NO_THROW(EXPECT_GT(database.Read(sql).RowCount(), 0u)) << sql;
}

TEST(Protection, LetsMariaDbOnlyRead) {
    // MyISAM has no transactions, so rows that gone() deleted from "plain" couldn't be brought
    // back by a rollback.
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
    for (const char* sql :
         {"SELECT x FROM kept", "WITH a AS (SELECT 1) SELECT * FROM a", "SHOW TABLES", "DESCRIBE kept",
          "SHOW CREATE FUNCTION gone", "EXPLAIN SELECT x FROM kept", "SELECT uuid(), rand(), 'in the house'"})
        EXPECT_NO_THROW(EXPECT_GT(database.Read(sql).RowCount(), 0u)) << sql;
    // The catalogue reads over the same restricted connection and has to find the one column x.
    EXPECT_EQ(Catalogue(database).Columns({"shop", "", "kept"}).size(), 1u);

    TemporaryFolder folder;
    // The options of this source stand in odbc.ini, so the connection text "DSN=Several" shows
    // none of them. Several statements in one text have to be refused here as well.
    folder.Write("odbc.ini",
                 "[Several]\nDriver=MariaDB Unicode\nDATABASE=shop\nUID=root\nOPTION=67108864\nSOCKET=" +
                     server.Place() + "socket\n");
    // The driver manager looks for its sources where this variable says, so it has to be set
    // before connecting. It holds for the whole process and is therefore removed at the end.
    setenv("ODBCINI", folder.Path("odbc.ini").c_str(), 1);
    Connection source("DSN=Several", "");
    // A backslash is an ordinary character between backticks, so the name ends at the second one
    // and COMMIT is a statement.
    Attacks(source, server.Place())
        .Fail({"SELECT 1; DELETE FROM kept", "SELECT 1 AS `\\`; COMMIT; DELETE FROM kept; -- `"});
    unsetenv("ODBCINI");
}

// A journal beside a database is taken back by whoever may write, with the file that it names as another one.
TEST(Protection, LetsJournalsDeleteNothing) {
    TemporaryFolder folder;
    ASSERT_EQ(std::system("sqlite3 kept.db \"CREATE TABLE kept (x); INSERT INTO kept VALUES (1)\""), 0);
    // Writes four bytes, the highest first, as SQLite does in its files: 512 becomes 0, 0, 2, 0.
    auto number = [](std::uint32_t value) {
        return std::string{char(value >> 24), char(value >> 16), char(value >> 8), char(value)};
    };
    const std::string magic = "\xd9\xd5\x05\xf9\x20\xa1\x63\xd7", victim = folder.Path("victim");
    std::uint32_t sum = 0;
    // The cast matters where char is signed, as bytes above 127 would otherwise be subtracted.
    for (char c : victim) sum += static_cast<unsigned char>(c);
    // The header gives 512 as the size of a sector and 4096 as that of a page, which is why it is
    // filled up to 512 bytes.
    std::string journal = magic + number(0) + number(0) + number(2) + number(512) + number(4096);
    journal.resize(512);
    // The page that holds the byte at 1 GiB, counted from 1: 1073741824 / 4096 + 1 = 262145.
    // SQLite keeps no data in it, so its number can mark the name of another journal.
    constexpr std::uint32_t pageOfLocks = 0x40000000 / 4096 + 1;
    journal += number(pageOfLocks) + victim + number(std::uint32_t(victim.size())) + number(sum) + magic;
    folder.Write("kept.db-journal", journal);
    folder.Write("victim", "precious");
    Connection database("DRIVER=SQLite3;DATABASE=kept.db", folder.Path(""));
    // Connecting may succeed; the first read has to fail rather than take the journal back, which
    // could delete the file it names.
    EXPECT_THROW(database.Read("SELECT x FROM kept"), DatabaseError);
    EXPECT_EQ(folder.Read("victim"), "precious");
}

}  // namespace
}  // namespace reporting
