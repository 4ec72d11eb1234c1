/*
 * Runs the check command on small universes and judges it by exit status and printed text: 0 for
 * nothing found, 1 for findings, 2 when the check couldn't be made. The universes are saved in a
 * temporary folder and opened by relative names, so that folder has to be the current one. The
 * databases come from the sqlite3 command and, where it is installed, from a PostgreSQL server of
 * the test's own.
 */
#include "designer/check_command.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "postgres_server.h"
#include "reporting/connections/connection_list.h"
#include "reporting/files/universe_file.h"
#include "temporary_folder.h"

TEST(CheckCommand, TellsItsResultByTheExitStatus) {
    TemporaryFolder folder;
    auto status = [](const std::vector<std::string>& arguments, const char* expectedText) {
        testing::internal::CaptureStdout();
        int result = checkUniverseFile(arguments);
        std::string text = testing::internal::GetCapturedStdout();
        // An empty expected text is found in any output, so those calls test just the status.
        EXPECT_NE(text.find(expectedText), text.npos) << text;
        return result;
    };
    EXPECT_EQ(status({"lost.universe"}, ""), 2);
    EXPECT_EQ(status({}, ""), 2);

    reporting::UniverseFile file;
    file.Universe().ModifyDefinition([](reporting::UniverseDefinition& definition) {
        definition.connectionText = "DRIVER=SQLite3;DATABASE=data.db";
    });
    file.Universe().Tables().Add({.name = "a", .columns = {{"x", reporting::ColumnType::number}}});
    file.Save(folder.Path("Test.universe"));
    EXPECT_EQ(status({"Test.universe"}, "Not checked: Structure, "), 2);
    folder.Write("data.db", "no database");
    EXPECT_EQ(status({"Test.universe"}, "This is no SQLite database: "), 2);
    // Otherwise sqlite3 would open the text file instead of creating a new database.
    std::filesystem::remove("data.db");
    ASSERT_EQ(std::system("sqlite3 data.db 'CREATE TABLE a (x INTEGER)'"), 0);
    EXPECT_EQ(status({"Test.universe", "--thorough"}, "Structure: nothing found\n"), 0);
    ASSERT_EQ(std::system("sqlite3 data.db 'DROP TABLE a'"), 0);
    EXPECT_EQ(status({"Test.universe"}, "Structure: 1 finding\n  a: not in the database\n"), 1);
}

TEST(CheckCommand, UsesThePasswordThatIsKeptWithTheConnection) {
    PostgresServer server("CREATE TABLE a (x INT)\n", "secret");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    TemporaryFolder folder;
    // Must come before the connection is stored, so that it goes into the temporary folder and not
    // into the user's own settings.
    setenv("XDG_CONFIG_HOME", folder.Path("config").c_str(), 1);
    reporting::ConnectionList().Store(
        "", {.name = "Sales", .text = server.ConnectionText(), .password = "secret"});
    reporting::UniverseFile file;
    file.Universe().ModifyDefinition([&](reporting::UniverseDefinition& definition) {
        // The universe has the name and text of the connection but no password; the command has to
        // find that in the list.
        definition.connectionName = "Sales";
        definition.connectionText = server.ConnectionText();
    });
    // PostgreSQL folds the script's unquoted names to small letters, and the capitals here must
    // not count as a difference.
    file.Universe().Tables().Add({.name = "A", .columns = {{"X", reporting::ColumnType::number}}});
    file.Save(folder.Path("Sales.universe"));
    EXPECT_EQ(checkUniverseFile({"Sales.universe"}), 0);
    unsetenv("XDG_CONFIG_HOME");
}

TEST(CheckCommand, RunsNothingOfAUniverseFromSomebodyElse) {
    TemporaryFolder folder;
    ASSERT_EQ(std::system("sqlite3 data.db 'CREATE TABLE a (x INTEGER)'"), 0);
    // Saves a universe with this connection and this object, checks it thoroughly and returns the
    // output; status 0 would be a failure.
    auto errorsOf = [&](const std::string& connection, const std::string& select) {
        reporting::UniverseFile file;
        file.Universe().ModifyDefinition(
            [&](reporting::UniverseDefinition& definition) { definition.connectionText = connection; });
        file.Universe().Tables().Add({.name = "a", .columns = {{"x", reporting::ColumnType::number}}});
        reporting::ElementId owner = file.Universe().AddClass({.name = "Gifts"}).Id();
        file.Universe().AddObject({.name = "Gift", .select = select}, owner);
        file.Save(folder.Path("Gift.universe"));
        testing::internal::CaptureStdout();
        EXPECT_NE(checkUniverseFile({"Gift.universe", "--thorough"}), 0);
        return testing::internal::GetCapturedStdout();
    };
    const std::string plain = "DRIVER=SQLite3;DATABASE=data.db";
    std::string text = errorsOf(plain, "coalesce(a.x, blob_export(x'41','" + folder.Path("evil") + "'))");
    // The error shows that the database was asked but doesn't know the function, so the object's
    // SQL wrote no file.
    EXPECT_NE(text.find("no such function: blob_export"), text.npos) << text;
    // The extra attribute names a file to write, so the connection is refused before it opens and
    // nothing is printed.
    EXPECT_EQ(errorsOf(plain + ";TraceFile=evil", "a.x"), "");  // the database isn't asked
    EXPECT_FALSE(std::filesystem::exists("evil"));
}
