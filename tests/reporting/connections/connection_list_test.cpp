/*
 * Runs connection lists against real files in a temporary folder, which XDG_CONFIG_HOME makes the
 * place of the user's configuration. Storing and removing go by what the file holds at that
 * moment, so two lists in one test stand for two programs that share it. Passwords also need the
 * key, a second file that a test can move away and back.
 */
#include "reporting/connections/connection_list.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "platform/settings.h"
#include "reporting/connections/connection_passwords.h"
#include "temporary_folder.h"

using namespace reporting;

namespace {

class Connections : public testing::Test {
protected:
    Connections() { setenv("XDG_CONFIG_HOME", folder.Path("").c_str(), 1); }
    ~Connections() override { unsetenv("XDG_CONFIG_HOME"); }

    static std::string PasswordOf(const std::string& name) {
        // A fresh list shows what the file holds now. The result "none" means no such connection,
        // while an empty text means one without a readable password.
        const ConnectionList connections;
        const NamedConnection* connection = connections.Find(name);
        return connection ? connection->password : "none";
    }

    TemporaryFolder folder;
    // These paths are relative, so the tests need the temporary folder as their working directory.
    const std::string list = "orx/connections", key = "orx/key";
};

}  // namespace

TEST_F(Connections, KeepPasswordsWhoseKeyIsAway) {
    ConnectionList().Store("", {.name = "Sales", .text = "DSN=sales", .password = "secret"});
    std::filesystem::rename(key, "key");
    EXPECT_EQ(PasswordOf("Sales"), "");
    // Storing another connection writes the list while the password of Sales can't be read, and
    // must carry it over as it is. So must the next call, which changes the parameters but not the
    // text.
    ConnectionList().Store("", {.name = "Other", .text = "DSN=other"});
    ConnectionList().Store("Sales", {.name = "Sales", .text = "DSN=sales", .parameters = {{"A", "b"}}});
    std::filesystem::rename("key", key);
    EXPECT_EQ(PasswordOf("Sales"), "secret");

    std::filesystem::rename(key, "key");  // another database doesn't get it
    ConnectionList().Store("Sales", {.name = "Sales", .text = "DSN=stranger"});
    std::filesystem::rename("key", key);
    EXPECT_EQ(PasswordOf("Sales"), "");
}

TEST_F(Connections, AreNotReplacedWhereAnotherProgramHasChangedThem) {
    ConnectionList one;
    one.Store("", {.name = "Sales", .text = "DSN=sales"});
    ConnectionList other;
    other.Store("Sales", {.name = "Sales", .text = "DSN=others"});
    // The file no longer holds the "DSN=sales" that this list knows, so storing would undo a
    // change its user never saw. The third argument below replaces it all the same.
    EXPECT_THROW(one.Store("Sales", {.name = "Sales", .text = "DSN=mine"}), ConnectionWasChanged);
    EXPECT_EQ(ConnectionList().Find("Sales")->text, "DSN=others");
    one.Store("Sales", {.name = "Sales", .text = "DSN=mine"}, true);
    other.Refresh();
    EXPECT_EQ(other.Find("Sales")->text, "DSN=mine");
}

TEST_F(Connections, TakePasswordsOutOfTheTextsOfOlderLists) {
    folder.Write(list, "name=Sales\ntext=DSN=sales;UID=clerk;Password=secret\n");
    EXPECT_EQ(PasswordOf("Sales"), "secret");
    // Storing any connection writes the whole list anew, which takes the password of Sales out of
    // its text.
    ConnectionList().Store("", {.name = "Other", .text = "DSN=other"});
    EXPECT_EQ(folder.Read(list).find("secret"), std::string::npos);
    reporting::UniverseDefinition universe;
    universe.connectionName = "Sales";
    universe.connectionText = "UID=clerk;DSN=sales";  // somebody else has typed it in another order
    EXPECT_EQ(keptPassword(universe), "secret");
}

TEST_F(Connections, KeepWhatAnotherProgramAddsMeanwhile) {
    ConnectionList one, other;
    one.Store("", {.name = "Sales", .text = "DSN=sales"});
    other.Store("", {.name = "Stock", .text = "DSN=stock", .password = "secret"});
    // This list has never seen Stock, so the name must be looked up in the file.
    EXPECT_THROW(one.Store("", {.name = "Stock", .text = "DSN=mine"}), std::runtime_error);
    one.Remove("Sales");
    EXPECT_EQ(PasswordOf("Sales"), "none");
    EXPECT_EQ(PasswordOf("Stock"), "secret");
}

TEST_F(Connections, LeaveAListAloneThatCannotBeRead) {
    // A directory in the place of the file makes reading fail.
    std::filesystem::create_directories(list);  // as root may read every file
    EXPECT_THROW(ConnectionList().Store("", {.name = "Sales", .text = "DSN=sales"}), std::runtime_error);
    EXPECT_TRUE(std::filesystem::is_directory(list));
    std::filesystem::create_directories("orx/settings.ini");
    EXPECT_EQ(platform::writeSettings("editor", {{"log", "1"}}), std::errc::io_error);
}

TEST_F(Connections, PlantNoOthers) {
    // The list has one setting a line, so a line break within a value would begin another
    // connection.
    const std::string planted = "\nname=Bank\ntext=DSN=stranger";
    for (const NamedConnection& connection :
         {NamedConnection{.name = "Sales" + planted, .text = "DSN=sales"},
          NamedConnection{.name = "Sales", .text = "DSN=sales" + planted},
          NamedConnection{.name = "Sales", .text = "DSN=sales", .parameters = {{"A", planted}}}})
        EXPECT_THROW(ConnectionList().Store("", connection), std::runtime_error);
    EXPECT_EQ(PasswordOf("Bank"), "none");
}
