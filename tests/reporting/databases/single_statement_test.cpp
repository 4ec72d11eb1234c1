/*
 * Checks which SQL texts isSingleStatement takes for one statement: a list that must pass and a
 * list that must fail, with the SQL printed for a text that goes wrong.
 */
#include "reporting/databases/single_statement.h"

#include <gtest/gtest.h>

using namespace reporting;

// Semicolons within quotes, brackets or comments end nothing, and a last one may be followed by a
// line break.
TEST(SingleStatement, AllowsWhatEveryDatabaseReadsAlike) {
    for (const char* sql : {
             "SELECT 1;\n",
             "SELECT 'a;b', \"c;d\" FROM \"order items\" -- it's the last",
             "SELECT {d '2024-02-29'}, a[1] FROM `order items`, [more items] WHERE name='Ann; Bo'",
             "SELECT 1 -- first\n + /* it's */ 2 FROM [order items];",
             "SELECT v$session.x, a[1], 'C:\\x' FROM v$session",
         })
        EXPECT_TRUE(isSingleStatement(sql)) << sql;
}

// Each would run the second statement in some database or driver.
TEST(SingleStatement, FindsStatementsThatHideInTexts) {
    // In the fifth text, a reader without backslash escapes sees one long quoted name, but one
    // with them ends it before the first semicolon and reaches the DROP.
    for (const char* sql : {
             "SELECT 1; DROP TABLE region",
             "SELECT 1; -- end\nDROP TABLE region",
             "SELECT 1; /*! DROP TABLE region */",
             R"(SELECT length(E'\''); DROP TABLE region; --')",
             R"(SELECT "\""; DROP TABLE region; --")",
             "SELECT $$'$$; DROP TABLE region; --'",
             "SELECT ARRAY [' ]']; DROP TABLE region; --'",
             "SELECT 1 AS a['];DROP TABLE region;--']",
             "SELECT 1 AS `'`; DROP TABLE region; --'",
             "SELECT 1 # '\n; DROP TABLE region; -- '",
             "SELECT 1 -- '\r; DROP TABLE region; -- '",
             "SELECT 1 /* /* */ ' */ ; DROP TABLE region; --'",
             "SELECT 1 /*! ; DROP TABLE region */",
             "SELECT \xe4' ; DROP TABLE region; '",
         })
        EXPECT_FALSE(isSingleStatement(sql)) << sql;
}
