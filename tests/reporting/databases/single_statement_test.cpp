#include "reporting/databases/single_statement.h"

#include <gtest/gtest.h>

using namespace reporting;

TEST(SingleStatement, AllowsWhatEveryDatabaseReadsAlike) {
    for (const char* sql : {
             "SELECT 1;\n",
             "SELECT 1; -- the; end",
             "SELECT 1; /* the\nend */",
             "SELECT 'a;b', \"c;d\" FROM [order items]",
             "SELECT 'C:\\x; it''s #5 $ [a]' -- the last",
             "SELECT 1 -- first; it's the\n + /* last; */ 2",
             "SELECT v$session.x, a[1] FROM v$session WHERE x='; '",
         })
        EXPECT_TRUE(isSingleStatement(sql)) << sql;
}

// Each would run the second statement in some database.
TEST(SingleStatement, FindsStatementsThatHideInTexts) {
    for (const char* sql : {
             "SELECT 1; DROP TABLE region",
             "SELECT 1; -- end\nDROP TABLE region",
             "SELECT 1; /*! DROP TABLE region */",
             "SELECT 1; --1\n",
             R"(SELECT length(E'\''); DROP TABLE region; --')",
             R"(SELECT "\""; DROP TABLE region; --")",
             "SELECT $$'$$; DROP TABLE region; --'",
             "SELECT ARRAY [' ]']; DROP TABLE region; --'",
             "SELECT 1 AS a['];DROP TABLE region;--']",
             "SELECT @abs(length(')')); DROP TABLE region; --'",
             "SELECT 1 # '\n; DROP TABLE region; -- '",
             "SELECT 1 /* /* */ ' */ ; DROP TABLE region; --'",
             "SELECT 1 /*! ; DROP TABLE region */",
             "SELECT 1 --1; DROP TABLE region",
         })
        EXPECT_FALSE(isSingleStatement(sql)) << sql;
}
