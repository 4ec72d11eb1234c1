/*
 * Checks how ConnectionText splits a connection string into attributes and puts it together again,
 * turns a relative database file into a full path, objects to strings that name unwelcome
 * libraries or files, and compares two strings for the database they lead to. The cases pass in
 * plain texts and compare what comes back, so they need no database.
 */
#include "reporting/databases/connection_text.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace reporting {
namespace {

const std::vector<std::string> drivers = {"SQLite3", "PostgreSQL Unicode"};

TEST(ConnectionText, ReadsAndWritesAttributes) {
    // Names lose their blanks and match in either case, and the first of two equal names wins, so
    // "other" is never seen. A value begins after the first "=", which leaves "a=b.db" whole.
    // Within braces a semicolon belongs to the value and "}}" is one brace; "alone" has no "=" and
    // is dropped.
    ConnectionText text(" driver = SQLite3 ; PWD={a;b}}c};;alone;DATABASE=a=b.db;DRIVER=other");
    EXPECT_EQ(text.Get("DRIVER"), "SQLite3");
    EXPECT_EQ(text.Get("pwd"), "a;b}c");
    EXPECT_EQ(text.Get("database"), "a=b.db");
    // An empty value removes the attribute. The new UID goes to the end, in braces because of its
    // semicolon, with its own brace doubled.
    text.Set("PWD", "");
    text.Set("UID", "x;}y");
    EXPECT_EQ(text.Text(), "driver=SQLite3;DATABASE=a=b.db;UID={x;}}y}");
    EXPECT_EQ(ConnectionText(text.Text()).Text(), text.Text());
}

TEST(ConnectionText, CompletesThePathOfAFileAndNothingElse) {
    struct Case {
        const char *text, *complete;
    };
    for (auto [text, complete] :
         {Case{"DRIVER=SQLite3;DATABASE=../shop.db", "DRIVER=SQLite3;DATABASE=/data/shop.db"},
          Case{"DRIVER=SQLite3;DATABASE=/x/shop.db", "DRIVER=SQLite3;DATABASE=/x/shop.db"},
          Case{"DRIVER=x;SERVER=here;DATABASE=shop", "DRIVER=x;SERVER=here;DATABASE=shop"},
          Case{"DSN=shop;DATABASE=shop", "DSN=shop;DATABASE=shop"}}) {
        ConnectionText connection(text);
        // From /data/universes, "../shop.db" leads to /data/shop.db.
        connection.CompletePath("/data/universes");
        EXPECT_EQ(connection.Text(), complete);
    }
    // Without a folder, the working directory takes its place.
    ConnectionText ofNewUniverse("DRIVER=SQLite3;DATABASE=shop.db");
    ofNewUniverse.CompletePath("");
    EXPECT_EQ(ofNewUniverse.DatabaseFile(), std::filesystem::current_path() / "shop.db");
}

TEST(ConnectionText, RefusesWhatCouldRunALibrary) {
    // A missing driver is refused too, as is an attribute hidden in the braces of another one's
    // value.
    for (const char* text :
         {"DRIVER=/home/eve/x.so;DATABASE=shop.db", "DRIVER=x.so;DATABASE=shop.db", "DATABASE=shop.db",
          "DRIVER=SQLite3;DATABASE=shop.db;LoadExt=/home/eve/x.so", "FILEDSN=evil;DRIVER=SQLite3", "DSN=../x",
          "DRIVER=SQLite3;UID={a;LoadExt=/x.so}", "DRIVER=SQLite3;DATABASE={a;b.db}"}) {
        EXPECT_NE(ConnectionText(text).Objection(drivers), "") << text;
    }
    // Driver names match the list in either case, and slashes are welcome in a server or a
    // password.
    for (const char* text : {"DRIVER=sqlite3;DATABASE=/data/shop.db",
                             "DRIVER={PostgreSQL Unicode};SERVER=/run/pg;PWD=a/b", "DSN=shop"}) {
        EXPECT_EQ(ConnectionText(text).Objection(drivers), "") << text;
    }
}

TEST(ConnectionText, KnowsADatabaseHoweverItIsReached) {
    const ConnectionText shop("DRIVER=PostgreSQL;SERVER=db1;DATABASE=shop;UID=ana");
    // HOST counts as SERVER, while order, user and timeout don't matter. A port that one side
    // alone names does.
    EXPECT_TRUE(shop.HasSameDatabaseAs(ConnectionText("DATABASE=shop;HOST=db1;DRIVER=PostgreSQL;TIMEOUT=5")));
    for (const char* other : {"DRIVER=PostgreSQL;SERVER=db2;DATABASE=shop", "DRIVER=PostgreSQL;SERVER=db1",
                              "DRIVER=PostgreSQL;SERVER=db1;DATABASE=shop;PORT=5433", "DSN=shop", ""})
        EXPECT_FALSE(shop.HasSameDatabaseAs(ConnectionText(other))) << other;
}

}  // namespace
}  // namespace reporting
