/*
 * Checks the table of commands and executeCommand, which runs a command by its id on the active
 * document. The second test is one long session, where each step builds on the state that the
 * steps before it left.
 */
#include "reporting/application/commands.h"

#include <gtest/gtest.h>

#include <set>
#include <string>

#include "reporting/shop.h"

namespace reporting {
namespace {

// Returns 0 for a constant that isn't in the table.
int idOf(const std::string& constant) {
    for (const CommandEntry& command : allCommands()) {
        if (command.constant == constant) return command.id;
    }
    return 0;
}

TEST(Commands, AreAllThere) {
    std::set<int> ids;
    for (const CommandEntry& command : allCommands()) ids.insert(command.id);
    // The set drops duplicates, so two commands with the same id would lower this count.
    EXPECT_EQ(ids.size(), 117u);
    EXPECT_EQ(allCommands().front().id, 45145);
    EXPECT_EQ(findCommand(1), nullptr);
}

TEST(Commands, WorkOnTheActiveDocument) {
    Shop shop;
    Application application("test");
    application.directories.Set(Directory::documents, shop.folder.Path(""));
    // No document is open yet, so there is nothing to save.
    EXPECT_FALSE(executeCommand(application, idOf("FILESAVE")));
    std::shared_ptr<Document> document = application.documents.Open("sales.document");
    EXPECT_TRUE(executeCommand(application, idOf("DATAREFRESH")));
    EXPECT_EQ(document->DataProviders().at(0)->Rows().RowCount(), 17u);

    EXPECT_TRUE(executeCommand(application, idOf("FILESAVE")));
    EXPECT_FALSE(document->IsModified());
    EXPECT_TRUE(executeCommand(application, idOf("FILEPRINT")));
    EXPECT_NE(shop.folder.Read("printed/sales.htm").find("Casa Verde"), std::string::npos);
    // Printing notes its time in the document, but that doesn't count as a change to save.
    EXPECT_TRUE(document->About().lastPrinted);
    EXPECT_FALSE(document->IsModified());

    std::string lastInLog;
    application.log.onLine = [&](const LogLine& line) { lastInLog = line.text; };
    // Greying this one right is enough to refuse FILESAVE, although it worked above. Closing still
    // works below.
    application.rights.Set(6, RightLevel::greyed);
    EXPECT_FALSE(executeCommand(application, idOf("FILESAVE")));
    EXPECT_EQ(lastInLog, "The command FILESAVE isn't allowed.");
    // A command that exists but can't run here fails as well; the log tells the reasons apart.
    EXPECT_FALSE(executeCommand(application, idOf("WINCASCADE")));
    EXPECT_EQ(lastInLog, "The command WINCASCADE needs a program with windows.");
    EXPECT_TRUE(executeCommand(application, idOf("FILECLOSE")));
    // The test still holds the document, but closing ends its place as the active one.
    EXPECT_EQ(application.documents.Active(), nullptr);
}

}  // namespace
}  // namespace reporting
