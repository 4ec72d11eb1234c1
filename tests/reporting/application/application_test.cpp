/*
 * Checks what an Application offers to its parts: modules that answer messages, directories that
 * turn names into paths, and settings kept in a file. Modules are prepared when a message first
 * needs them. Directories and settings are tested without an Application, on files in a temporary
 * folder.
 */
#include "reporting/application/application.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "reporting/application/settings.h"
#include "temporary_folder.h"

using namespace reporting;

TEST(Modules, AnswerOnceTheyAreReady) {
    Application application("test");
    EXPECT_EQ(Application::Current(), &application);
    int preparations = 0;
    bool isWilling = false;
    // The first function answers messages, the second prepares the module. Send calls the second
    // until it returns true, and not again after that.
    application.modules.Add(
        "UNIVERS",
        [](AgentMessage& message) {
            message.result = message.sender;
            return message.kind == MessageKind::create;
        },
        [&](const ComponentContext& context) {
            preparations++;
            return isWilling && &context.application == &application;
        });
    AgentMessage message{.module = "UNIVERS", .kind = MessageKind::create, .sender = &application};
    EXPECT_FALSE(application.modules.Send(message));
    isWilling = true;
    EXPECT_TRUE(application.modules.Send(message));
    EXPECT_EQ(message.result, &application);
    message.kind = MessageKind::start;
    // This refusal comes from the answering function, which accepts create alone. The module is
    // ready by now, so the count stays at 2: one failed preparation and one that worked.
    EXPECT_FALSE(application.modules.Send(message));
    EXPECT_EQ(preparations, 2);
    message.module = "DX";
    EXPECT_FALSE(application.modules.Send(message));
}

TEST(Directories, LeadToFilesByNameAndKind) {
    TemporaryFolder folder;
    Directories directories;
    directories.Set(Directory::documents, "data");
    // Each of these means the current directory, which is the temporary folder. The result has no
    // slash at its end, so one is added for the comparison.
    for (const char* current : {"", ".", "./"}) {
        directories.Set(Directory::templates, current);
        EXPECT_EQ(directories.Path(Directory::templates) + '/', folder.Path("")) << current;
    }
    directories.Set(Directory::scripts, folder.Path("scripts/"));
    EXPECT_EQ(directories.Path(Directory::scripts), folder.Path("scripts"));
    // The ending is added unless the name has it in some letter case; ".v2" is no ending of a
    // universe and stays. The directory for universes isn't set, so that of the documents stands
    // in. Folders in a name go below the directory, while an absolute path ignores it.
    struct {
        const char* name;
        FileKind kind;
        Directory directory;
        const char* path;
    } cases[] = {{"sales", FileKind::document, Directory::documents, "data/sales.document"},
                 {"Sales.DOCUMENT", FileKind::document, Directory::documents, "data/Sales.DOCUMENT"},
                 {"Sales.v2", FileKind::universe, Directory::universes, "data/Sales.v2.universe"},
                 {"total", FileKind::script, Directory::scripts, "scripts/total.spt"},
                 {"old/total", FileKind::script, Directory::scripts, "scripts/old/total.spt"},
                 {"/total", FileKind::script, Directory::scripts, "/total.spt"}};
    for (const auto& one : cases)
        EXPECT_EQ(directories.PathOf(one.name, one.kind, one.directory), folder.Path(one.path)) << one.name;

    for (const char* file : {"data/b.document", "data/A.Document", "data/c.txt", "data/.document"})
        folder.Write(file);
    // Find looks from the current directory first, with the ending of the kind or with the name as
    // it is, which finds c.txt. If nothing exists, it returns the path in the given directory,
    // where there needn't be a file.
    EXPECT_EQ(directories.Find("data/b", FileKind::document, Directory::scripts),
              folder.Path("data/b.document"));
    EXPECT_EQ(directories.Find("data/c.txt", FileKind::document, Directory::scripts),
              folder.Path("data/c.txt"));
    EXPECT_EQ(directories.Find("data/none", FileKind::document, Directory::scripts),
              folder.Path("scripts/data/none.document"));
    // The list is sorted, leaves out the endings, and skips ".document", which has no name before
    // its ending.
    EXPECT_EQ(namesOfKind(directories.Path(Directory::documents), FileKind::document),
              (std::vector<std::string>{"A", "b"}));
}

TEST(Settings, KeepWhatOtherProgramsWrite) {
    TemporaryFolder folder;
    setenv("XDG_CONFIG_HOME", folder.Path("config").c_str(), 1);
    // Both exist before either saves, so neither knows the other's key. Save must write just its
    // own changes, or the second would remove Graphics again.
    Settings first("designer"), second("designer");
    first.Set("Graphics", 145231896);
    second.Set("Find Str0", "EMP");
    EXPECT_FALSE(first.Save());
    EXPECT_FALSE(second.Save());
    Settings read("designer");
    EXPECT_EQ(read.Number("graphics"), 145231896);
    EXPECT_EQ(read.Text("find str0"), "EMP");
    // A text that isn't a number gives no number, just as a missing key gives no text.
    EXPECT_EQ(read.Number("find str0"), std::nullopt);
    EXPECT_EQ(read.Text("4.1"), std::nullopt);
    unsetenv("XDG_CONFIG_HOME");
}
