/*
 * Checks which connections of a universe may be opened without asking, and how a password given by
 * the user adds to them. A universe brings its own connection text, so isKnownServer compares this
 * with the user's stored connections and ODBC sources, and lets plain database files pass.
 * passwordFor asks through a callback, and its answer makes the server known to later calls.
 */
#include "reporting/connections/known_servers.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "postgres_server.h"
#include "reporting/connections/connection_list.h"
#include "reporting/connections/connection_passwords.h"
#include "temporary_folder.h"

namespace reporting {
namespace {

class KnownServers : public testing::Test {
protected:
    KnownServers() { setenv("XDG_CONFIG_HOME", folder.Path("config").c_str(), 1); }
    ~KnownServers() override { unsetenv("XDG_CONFIG_HOME"); }

    static UniverseDefinition UniverseWith(const std::string& connectionText) {
        UniverseDefinition universe;
        universe.connectionName = "Payroll";
        universe.connectionText = connectionText;
        return universe;
    }

    TemporaryFolder folder;
};

TEST_F(KnownServers, AreThoseOfTheUserAndDatabaseFiles) {
    folder.Write("odbc.ini", "[Known]\nDriver=PostgreSQL Unicode\nServername=/none\n");
    setenv("ODBCINI", folder.Path("odbc.ini").c_str(), 1);
    // This makes one server known, with exactly these settings.
    ConnectionList().Store("", {.name = "Pay", .text = "DRIVER=PostgreSQL Unicode;SERVER=bank;UID=ana"});
    // Neither the order of the settings nor the letter case of their names matters, and an empty
    // text leads nowhere.
    for (const char* text :
         {"DRIVER=SQLite3;DATABASE=shop.db", "DATABASE=/srv/shop.db;driver=SQLite3;Timeout=5", "DSN=Known",
          "UID=ana;SERVER=bank;DRIVER=PostgreSQL Unicode", ""})
        EXPECT_TRUE(isKnownServer(UniverseWith(text))) << text;
    // One setting more or another value makes a different connection: PORT=1 is refused although
    // driver, server and user are those of Pay. Even a database file or a known DSN passes only
    // without such additions.
    for (const char* text :
         {"DRIVER=PostgreSQL Unicode;SERVER=bank;UID=eve",
          "DRIVER=PostgreSQL Unicode;SERVER=bank;UID=ana;PORT=1",
          "DRIVER=PostgreSQL Unicode;SERVER=bank;UID=ana;pqopt={hostaddr=10.0.0.1}",
          "DRIVER=PostgreSQL Unicode;SERVER=bank;UID=ana;ConnSettings=drop+table+a",
          "DSN=Known;SERVER=stranger", "DSN=../evil", "FILEDSN=evil",
          "DRIVER=SQLite3;DATABASE=shop.db;LoadExt=evil.so", "DRIVER=SQLite3;DATABASE=shop.db;TraceFile=evil",
          "DRIVER=SQLite3;SERVER=x;DATABASE=shop.db", "DRIVER=MariaDB Unicode;SERVER=bank;PLUGIN_DIR=evil"})
        EXPECT_THROW(requireKnownServer(UniverseWith(text)), DatabaseError) << text;
    // The fixture resets only XDG_CONFIG_HOME, so later tests would still find this file.
    unsetenv("ODBCINI");
}

TEST_F(KnownServers, AreThoseForWhichTheUserGaveAPassword) {
    int questions = 0;
    // Each callback counts its calls in the shared number, which shows whether the user was asked
    // at all.
    auto answer = [&](std::optional<std::string> password) {
        return [&questions, password] { return ++questions, password; };
    };
    const UniverseDefinition universe = UniverseWith("DRIVER=MariaDB Unicode;SERVER=bank;UID=ana");
    const std::string question = questionForPassword(universe);
    // The text names no port, so the question shows the default of the driver.
    EXPECT_EQ(question.find("Password for bank, port 3306\nUser ana"), 0u) << question;
    EXPECT_EQ(passwordFor(universe, answer(std::nullopt)), std::nullopt);
    EXPECT_FALSE(isKnownServer(universe));
    EXPECT_EQ(passwordFor(universe, answer("secret")), "secret");
    EXPECT_TRUE(isKnownServer(universe));
    EXPECT_EQ(ConnectionList().Find("Payroll")->password, "") << "it is kept only when the user wants it";
    // The answer "secret" is remembered, so "other" is never asked for and the count stays at 2:
    // one refusal and one password.
    EXPECT_EQ(passwordFor(universe, answer("other")), "secret");
    EXPECT_EQ(questions, 2);

    // The question doesn't show what more it sets.
    const UniverseDefinition evil = UniverseWith(universe.connectionText + ";INITSTMT=drop table a");
    EXPECT_EQ(passwordFor(evil, answer("secret")), "");
    EXPECT_FALSE(isKnownServer(evil));
    EXPECT_EQ(questions, 2);
}

}  // namespace
}  // namespace reporting
