/*
 * Tests how connections are stored, edited in dialogs, tried out and carried over into universes.
 * Most tests fill in a dialog by the names of its controls, accept it, and then look into the
 * manager's list or into a new ConnectionList, which shows what was really saved. Modal windows
 * are answered by timers that are started before the click or accept that opens them, because that
 * call returns only when the window is closed. Questions for passwords are answered from a
 * prepared list instead.
 */
#include <gtest/gtest.h>

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMessageBox>
#include <QPushButton>
#include <QTimer>

#include "designer/changed_connections.h"
#include "designeragent/windows/connections/connection_dialog.h"
#include "designeragent/windows/connections/connection_manager_dialog.h"
#include "platform/settings.h"
#include "platform/user.h"
#include "reporting/connections/connection_passwords.h"
#include "reporting/databases/connection_text.h"
#include "reporting/databases/installed_drivers.h"
#include "tests/designer/plinth_test.h"
#include "tests/file_contents.h"
#include "tests/postgres_server.h"
#include "tests/windows_tools/find_control.h"
#include "tests/windows_tools/keys.h"
#include "tests/windows_tools/window_check.h"

using namespace reporting;

namespace {

class ConnectionsTest : public PlinthTest {
protected:
    // Each test has its own copy of the example database in the current folder, reachable as
    // "shop.db" or by the full path.
    ConnectionsTest() { std::filesystem::copy(root / "examples/shop/shop.db", "shop.db"); }

    std::string Shop() const { return "DRIVER=SQLite3;DATABASE=" + folder.Path("shop.db"); }
    // Gives the message with which the edit is refused, or an empty text if it is taken.
    static std::string RefusalOf(const ConnectionEdit& edit) {
        try {
            edit.Result(reporting::installedDrivers());
            return "";
        } catch (const std::runtime_error& refusal) {
            return refusal.what();
        }
    }
};

}  // namespace

TEST_F(ConnectionsTest, AreKeptWithTheirPasswordsEncrypted) {
    ConnectionList connections;
    // The first argument is the former name of the connection and is empty for a new one.
    connections.Store(
        "", {.name = "Shop", .text = Shop(), .password = "a;b c", .parameters = {{"NO_DISTINCT", "Yes"}}});
    connections.Store("", {.name = "Other", .text = Shop()});
    // Renaming onto a name that is taken must fail, or the other connection would be lost.
    EXPECT_THROW(connections.Store("Other", {.name = "Shop"}), std::runtime_error);
    connections.Remove("Other");

    // Reads the saved list anew, independently of the object that wrote it.
    const ConnectionList again;
    EXPECT_FALSE(again.Find("Other"));
    ASSERT_TRUE(again.Find("Shop"));
    EXPECT_EQ(*again.Find("Shop"), *connections.Find("Shop"));
    std::filesystem::path file = platform::settingsFolder() + "/connections";
    EXPECT_EQ(contentsOf(file).find("a;b c"), std::string::npos);
    // Only the owner may read or write the file.
    EXPECT_EQ(std::filesystem::status(file).permissions(), std::filesystem::perms(0600));
}

TEST_F(ConnectionsTest, AreMadeOfFieldsThatDriversCanRead) {
    ConnectionEdit edit;
    // Blanks around the name, and in the parameters around the equals sign, are dropped; empty
    // lines are skipped.
    edit.name = " Shop ";
    edit.driver = "SQLite3";
    edit.file = "/data/shop.db";
    edit.attributes = "Timeout=5";
    edit.parameters = "NO_DISTINCT = Yes\n\n";
    NamedConnection made = edit.Result(reporting::installedDrivers());
    EXPECT_EQ(made.name, "Shop");
    // The typed attributes come first, then the driver and the file from their own fields.
    EXPECT_EQ(made.text, "Timeout=5;DRIVER=SQLite3;DATABASE=/data/shop.db");
    EXPECT_EQ(made.parameters.at("NO_DISTINCT"), "Yes");
    // An edit made from the connection must separate the fields again, or reopening the dialog
    // would change them.
    ConnectionEdit shown(made);
    EXPECT_EQ(shown.file, edit.file);
    EXPECT_EQ(shown.attributes, edit.attributes);

    edit.file = "~/shop.db";
    // The home folder is written out, since a driver wouldn't understand the "~".
    EXPECT_EQ(ConnectionEdit(edit.Result(reporting::installedDrivers())).file,
              platform::homeFolder() + "/shop.db");
    // A semicolon separates attributes in the connection text and would cut the path in two.
    edit.file = "/data/Office; 2026/shop.db";
    EXPECT_NE(RefusalOf(edit).find("semicolon"), std::string::npos);
    edit.file = "/data/shop.db";

    edit.attributes = "LoadExt=/home/eve/x.so";
    EXPECT_NE(RefusalOf(edit), "");
    edit.attributes = "Password=secret;Timeout=5";  // which anybody could read in the text
    made = edit.Result(reporting::installedDrivers());
    EXPECT_EQ(made.text, "Timeout=5;DRIVER=SQLite3;DATABASE=/data/shop.db");
    EXPECT_EQ(made.password, "secret");
    // Now the attributes and the password field name different passwords, and neither may be
    // dropped silently.
    edit.password = "other";
    EXPECT_NE(RefusalOf(edit), "");
    edit = ConnectionEdit(made);
    // A driver has to be one of the installed ones; a path to a library is refused.
    edit.driver = "/home/eve/x.so";
    EXPECT_NE(RefusalOf(edit), "");
}

TEST_F(ConnectionsTest, NothingThatWasTypedIsLeftOut) {
    // The refusal must quote the offending piece, so that the user can find it among the others.
    struct Case {
        const char *attributes, *refused;  // nothing: it is taken
        const char* parameters = "";
    };
    // Attribute names are compared without regard to case. Repeating one with the same value is
    // harmless, with another value it is refused: "Timeout=5;timeout=5" passes,
    // "Timeout=5;TIMEOUT=6" doesn't. The same goes for a DATABASE attribute against the file
    // field, and for parameters. Empty pieces between semicolons are skipped.
    for (const auto& [attributes, refused, parameters] :
         {Case{"TIMEOUT", "\"TIMEOUT\""}, Case{"Timeout=5; read only ;Encoding=UTF8", "\"read only\""},
          Case{"=5", "\"=5\""}, Case{"Timeout=5;TIMEOUT=6", "\"TIMEOUT=6\""},
          Case{"DATABASE=/data/other.db", "\"/data/other.db\""}, Case{"Timeout=5;;Encoding={UTF8};", nullptr},
          Case{" ; ", nullptr}, Case{"Timeout=5;timeout=5;Database=/data/shop.db", nullptr},
          Case{"", "\"just a note\"", "just a note"}, Case{"", "\"a\" and as \"b\"", "END_SQL=a\nEND_SQL=b"},
          Case{"", nullptr, "END_SQL=a\nEND_SQL = a"}}) {
        SCOPED_TRACE(std::string(attributes) + parameters);
        ConnectionEdit edit;
        edit.name = "Shop";
        edit.driver = "SQLite3";
        edit.file = "/data/shop.db";
        edit.attributes = attributes;
        edit.parameters = parameters;
        const std::string refusal = RefusalOf(edit);
        EXPECT_EQ(refusal.empty(), !refused) << refusal;
        // Where no refusal is expected, the search for an empty text succeeds, and the line above
        // does the checking.
        EXPECT_NE(refusal.find(refused ? refused : ""), refusal.npos) << refusal;
    }
}

TEST_F(ConnectionsTest, AreTestedWhereTheyAreEdited) {
    ConnectionManager manager;
    ConnectionDialog dialog(nullptr, manager.connections);
    findControl<QLineEdit>(dialog, "name").setText("Shop");
    findControl<QComboBox>(dialog, "driver").setCurrentText("SQLite3");
    // Enters a file, presses the test button and returns the text that the dialog shows.
    auto test = [&](const std::string& file) {
        findControl<QLineEdit>(dialog, "file").setText(QString::fromStdString(folder.Path(file)));
        findControl<QPushButton>(dialog, "test").click();
        return findControl<QLabel>(dialog, "problem").text().toStdString();
    };
    EXPECT_TRUE(test("missing.db").starts_with("There is no database file"));
    // SQLite creates a missing file when it opens one, so the dialog has to look before it
    // connects.
    EXPECT_FALSE(std::filesystem::exists("missing.db"));
    folder.Write("text.db", std::string(2000, 'x'));
    EXPECT_TRUE(test("text.db").starts_with("This is no SQLite database"));
    // To SQLite an empty file is a valid database without tables, so this gets a question and not
    // an error.
    folder.Write("empty.db");
    EXPECT_TRUE(test("empty.db").ends_with("Is this the right database?"));
    EXPECT_NE(test("shop.db").find("8 tables"), std::string::npos);
    dialog.accept();
    EXPECT_TRUE(ConnectionList().Find("Shop"));
    // Takes a function that makes the dialog, as the layout is checked in a new one.
    EXPECT_EQ(faultsAtAllFontSizes(
                  [&] { return std::make_unique<ConnectionDialog>(nullptr, manager.connections); }),
              "");
}

TEST_F(ConnectionsTest, KeepTheirDatabaseWhereverAProgramStarts) {
    ConnectionManager manager;
    ConnectionDialog dialog(nullptr, manager.connections);
    findControl<QLineEdit>(dialog, "name").setText("Shop");
    findControl<QComboBox>(dialog, "driver").setCurrentText("SQLite3");
    // A relative path would depend on the folder in which a program is started, so accepting
    // writes it out in full.
    findControl<QLineEdit>(dialog, "file").setText("shop.db");
    dialog.accept();
    ASSERT_TRUE(manager.connections.Find("Shop"));
    EXPECT_EQ(manager.connections.Find("Shop")->text, Shop());
}

TEST_F(ConnectionsTest, AskOnlyForWhatTheirDriverUses) {
    ConnectionManager manager;
    ConnectionDialog dialog(nullptr, manager.connections);
    auto& driver = findControl<QComboBox>(dialog, "driver");
    driver.setCurrentText("PostgreSQL Unicode");
    // The box keeps its former choice if the driver isn't in its list, which shows that it isn't
    // installed.
    if (driver.currentText() != "PostgreSQL Unicode") GTEST_SKIP() << "its driver isn't installed";
    findControl<QLineEdit>(dialog, "name").setText("Shop");
    findControl<QLineEdit>(dialog, "server").setText("127.0.0.1");
    // A label counts as visible only while its window is shown.
    dialog.show();
    findControl<QPushButton>(dialog, "test").click();
    EXPECT_TRUE(findControl<QLabel>(dialog, "problem").isVisible());
    EXPECT_FALSE(findControl<QLineEdit>(dialog, "file").isEnabled());

    // The file decides the driver, which also clears the old message and disables the server
    // field.
    dialog.TakeFile(QString::fromStdString(folder.Path("shop.db")));
    EXPECT_EQ(driver.currentText(), "SQLite3");
    EXPECT_FALSE(findControl<QLabel>(dialog, "problem").isVisible());
    EXPECT_FALSE(findControl<QLineEdit>(dialog, "server").isEnabled());
    dialog.accept();  // the server is left out
    ASSERT_TRUE(manager.connections.Find("Shop"));
    EXPECT_EQ(manager.connections.Find("Shop")->text, Shop());
}

// Many data sources leave the login to their user.
TEST_F(ConnectionsTest, AddALoginToADataSourceOfTheMachine) {
    folder.Write("odbc.ini", "[ShopSource]\nDriver=SQLite3\nDatabase=" + folder.Path("shop.db") + '\n');
    // Names the file with the data sources and has to be set before the manager below lists them.
    setenv("ODBCINI", folder.Path("odbc.ini").c_str(), 1);
    ConnectionManager manager;
    EXPECT_TRUE(manager.connections.Find("ShopSource"));
    ConnectionDialog dialog(nullptr, manager.connections);
    findControl<QLineEdit>(dialog, "name").setText("Sales");
    findControl<QLineEdit>(dialog, "user").setText("clerk");
    findControl<QComboBox>(dialog, "driver").setCurrentText("ShopSource (data source)");
    findControl<QPushButton>(dialog, "test").click();
    EXPECT_TRUE(findControl<QLabel>(dialog, "problem").text().endsWith("8 tables"));
    dialog.accept();
    // Just the source and the user are stored; driver and file remain in the definition of the
    // data source.
    EXPECT_EQ(manager.connections.Find("Sales")->text, "DSN=ShopSource;UID=clerk");
    // Reopened, the dialog must recognize the source by the DSN in the text.
    ConnectionDialog again(nullptr, manager.connections, *manager.connections.Find("Sales"));
    EXPECT_EQ(findControl<QComboBox>(again, "driver").currentText(), "ShopSource (data source)");
    unsetenv("ODBCINI");
}

TEST_F(ConnectionsTest, OfAColleaguesUniverseBecomeTheUsersOwnByEdit) {
    folder.Write("odbc.ini", "[ShopSource]\nDriver=SQLite3\nDatabase=" + folder.Path("shop.db") + '\n');
    setenv("ODBCINI", folder.Path("odbc.ini").c_str(), 1);
    reporting::UniverseDefinition universe;
    universe.connectionName = "Theirs";
    universe.connectionText = "DSN=ShopSource;UID=clerk";
    ConnectionManager manager;
    // The universe's connection is added to the list for this session, and the dialog starts with
    // it selected.
    ConnectionManagerDialog dialog(nullptr, manager,
                                   manager.connections.AddOfUniverse(connectionOf(universe), ""));
    auto& list = findControl<QListWidget>(dialog, "connections");
    EXPECT_EQ(list.currentItem()->text(), "Theirs (of the universe)");
    EXPECT_EQ(faultsOf(dialog), "");
    // Fires inside the event loop of the modal dialog that the click on "edit" opens; set up after
    // the click, it would come too late.
    QTimer::singleShot(0, &dialog, [] {  // all but the password came along
        auto* window = qobject_cast<ConnectionDialog*>(QApplication::activeModalWidget());
        findControl<QLineEdit>(*window, "name").setText("Theirs\u00a0");  // as web pages have blanks
        findControl<QLineEdit>(*window, "password").setText("secret");
        findControl<QCheckBox>(*window, "keepsPassword").setChecked(true);
        window->accept();
    });
    findControl<QPushButton>(dialog, "edit").click();
    EXPECT_EQ(list.currentItem()->text(), "Theirs");
    // The user's own connection replaces that of the universe and isn't listed beside it.
    EXPECT_EQ(list.findItems("Theirs", Qt::MatchStartsWith).size(), 1);
    EXPECT_EQ(keptPassword(universe), "secret");

    NamedConnection renamed = *manager.connections.Find("Theirs");
    renamed.name = "Mine";
    manager.connections.Store("Theirs", renamed);
    // The universe still says "Theirs", so the password has to be found although the connection is
    // now called "Mine".
    EXPECT_EQ(keptPassword(universe), "secret") << "the universe is closed, and has the former name";
    unsetenv("ODBCINI");
}

TEST_F(ConnectionsTest, OfStrangersAreTrustedAfterAQuestion) {
    ConnectionManager manager;
    ConnectionDialog dialog(
        nullptr, manager.connections,
        {.kind = ConnectionKind::universe, .name = "Theirs", .text = Shop() + ";LOADEXT=evil"});
    QString shown;
    // Waits for the question that accepting will raise, notes its text and declines.
    QTimer::singleShot(0, &dialog, [&] {
        auto* question = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
        shown = question->text();
        question->reject();
    });
    dialog.accept();
    EXPECT_TRUE(shown.contains("LOADEXT=evil")) << shown.toStdString();
    // Declining stores nothing.
    EXPECT_FALSE(manager.connections.Find("Theirs"));
}

TEST_F(ConnectionsTest, AreFollowedByOpenUniverses) {
    const std::string relative = "DRIVER=SQLite3;DATABASE=shop.db";  // beside the universe
    const NamedConnection mine{.name = "Mine", .text = Shop()}, other{.name = "Mine", .text = "DSN=other"},
        renamed{.name = "Shop", .text = Shop()},
        limited{.name = "Mine", .text = Shop(), .parameters = {{"NO_DISTINCT", "Yes"}}},
        older{.name = "Mine", .text = relative}, locked{.name = "Mine", .text = Shop(), .password = "secret"};
    // The changes are applied in order, and the universe starts each case as "Mine" with the
    // relative path.
    struct Case {
        std::vector<ChangedConnection> changes;
        std::string name, text;
        bool isChanged = true, isLimited = false;
    };
    // A change applies when the former connection leads to the same place as the universe: Shop()
    // and the relative path are equal here, "DSN=other" isn't. The relative text stays as long as
    // the place does. Mine to Shop to "DSN=other" ends at the last one, while Mine to Shop and
    // back changes nothing, nor does a new password, which isn't part of a universe.
    for (const Case& one : std::initializer_list<Case>{
             {{{mine, other}}, "Mine", "DSN=other"},
             {{{mine, renamed}}, "Shop", relative},
             {{{mine, renamed}, {renamed, other}}, "Mine", "DSN=other"},
             {{{mine, limited}}, "Mine", relative, true, true},
             {{{older, limited}}, "Mine", relative, true, true},
             {{{mine, renamed}, {renamed, mine}}, "Mine", relative, false},
             {{{mine, locked}}, "Mine", relative, false},
             {{{other, renamed}}, "Mine", relative, false}}) {  // that of another universe has the same name
        SCOPED_TRACE(one.changes.front().former.text + " to " + one.name + ' ' + one.text);
        // Restores the starting state and leaves "Connect" as the last step to undo.
        Document().Run("Connect", [&](reporting::Universe& universe) {
            universe.ModifyDefinition([&](reporting::UniverseDefinition& definition) {
                definition.connectionName = "Mine";
                definition.connectionText = relative;
                definition.connectionParameters.clear();
            });
        });
        applyConnectionChanges(Document(), one.changes);
        const reporting::UniverseDefinition& definition = Document().Universe().Definition();
        // Without a real change no step may be added, so "Connect" must still be the one to undo.
        EXPECT_EQ(Document().UndoName(), one.isChanged ? "Change Connection" : "Connect");
        EXPECT_EQ(definition.connectionName, one.name);
        EXPECT_EQ(definition.connectionText, one.text);
        EXPECT_EQ(definition.connectionParameters.size(), one.isLimited ? 1u : 0u);
    }
}

TEST_F(ConnectionsTest, LeadToServersWithAPassword) {
    // The password contains a semicolon and a blank, which would break a connection text that
    // didn't quote it.
    PostgresServer server("CREATE TABLE region (region_id INT PRIMARY KEY)\n", "a;b c");
    if (!server.IsRunning()) GTEST_SKIP() << "PostgreSQL isn't installed";
    ConnectionManager manager;
    ConnectionDialog dialog(nullptr, manager.connections);
    auto type = [&](const char* field, const std::string& text) {
        findControl<QLineEdit>(dialog, field).setText(QString::fromStdString(text));
    };
    findControl<QComboBox>(dialog, "driver").setCurrentText("PostgreSQL Unicode");
    type("name", "Regions");
    type("server", server.Place());
    type("database", "postgres");
    type("user", "postgres");
    auto test = [&](const char* password) {
        type("password", password);
        findControl<QPushButton>(dialog, "test").click();
        return findControl<QLabel>(dialog, "problem").text().toStdString();
    };
    EXPECT_NE(test("wrong").find("password"), std::string::npos);
    std::string answer = test("a;b c");
    EXPECT_TRUE(answer.starts_with("PostgreSQL") && answer.ends_with(" 1 table")) << answer;
    dialog.accept();  // without keeping the password

    NamedConnection regions = *ConnectionList().Find("Regions");
    // Keeping the password is a choice of the user, and it wasn't made here.
    EXPECT_EQ(regions.password, "");
    Document().Run("Connect", [&](reporting::Universe& universe) {
        universe.ModifyDefinition([&](reporting::UniverseDefinition& definition) {
            definition.connectionName = regions.name;
            definition.connectionText = regions.text;
        });
    });
    Document().Connect()->Open();  // the password was given just now
    // Forgets the passwords of this session, so that the next connection has to ask.
    givenPasswords().clear();      // as at the next start
    ConnectionManagerDialog list(nullptr, manager);
    // The first click uses up the wrong password, the second the right one.
    answers->passwords = {"wrong", "a;b c"};
    findControl<QPushButton>(list, "test").click();
    findControl<QPushButton>(list, "test").click();
    EXPECT_TRUE(findControl<QLabel>(list, "outcome").text().endsWith(" 1 table"));
    Document().Connect()->Open();
    Document().Connect()->Open();  // it is asked for once
    QString question = "Password for " + QString::fromStdString(server.Place()) +
                       ", port 5432\nUser postgres, connection Regions";
    // Both questions belong to the two clicks; opening the document's connection twice afterwards
    // added none.
    EXPECT_EQ(answers->questions.count(question), 2);
    ASSERT_TRUE(shop->Save());
    // The saved universe must not contain the password that was used to open it.
    EXPECT_EQ(contentsOf(shopPath).find("a;b c"), std::string::npos);

    regions.password = "a;b c";
    ConnectionList().Store("Regions", regions);
    reporting::UniverseDefinition universe = Document().Universe().Definition();
    EXPECT_EQ(keptPassword(universe), "a;b c");
    ConnectionText theirs(universe.connectionText);  // somebody else's universe, which wants to know it
    theirs.Set("SERVER", "example.org");
    universe.connectionText = theirs.Text();
    // The name still fits but the server is another one, so the password isn't handed out.
    EXPECT_EQ(keptPassword(universe), "");
}

TEST_F(ConnectionsTest, AFileBesideItsUniverseKeepsItsPassword) {
    const NamedConnection kept{.name = "Locked", .text = Shop() + ";UID=clerk", .password = "secret"};
    ConnectionList().Store("", kept);
    Document().Run("Connect", [&](reporting::Universe& universe) {
        universe.ModifyDefinition([&](reporting::UniverseDefinition& definition) {
            definition.connectionName = kept.name;
            definition.connectionText = kept.text;
        });
    });
    // Saved beside the database, the universe names the file relatively, and its text no longer
    // equals that of the stored connection.
    Document().Save(folder.Path("Moved.universe"));
    EXPECT_NE(Document().Universe().Definition().connectionText, kept.text) << "it is named relatively";
    Document().Connect();
    // The password has to be found by the place that both texts mean; a plain comparison of them
    // would lead to a question.
    EXPECT_EQ(answers->questions.filter("Password"), QStringList());
}

TEST_F(ConnectionsTest, ReturnEditsTheOneThatIsChosenAndNothingElse) {
    ConnectionManager manager;
    manager.connections.Store("", {.name = "Shop", .text = Shop()});
    ConnectionManagerDialog dialog(nullptr, manager);
    dialog.show();
    // Keys go to the active window, so without this the test would prove nothing.
    ASSERT_TRUE(IsActive(&dialog));
    findControl<QWidget>(dialog, "connections").setFocus();
    QStringList opened;
    QTimer user;
    // Runs again and again, so that a second dialog, opened by mistake, would be closed and
    // recorded too.
    QObject::connect(&user, &QTimer::timeout, [&] {
        if (auto* window = qobject_cast<ConnectionDialog*>(QApplication::activeModalWidget())) {
            opened << window->windowTitle();
            window->reject();
        }
    });
    user.start(1);
    pressKeys("Return");
    // Gives a further window the chance to open before the list is compared.
    QCoreApplication::processEvents();
    EXPECT_EQ(opened, QStringList("Connection Shop"));
}
