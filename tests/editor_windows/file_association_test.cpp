/*
 * Registers the macro files twice and checks that the second time leaves a desktop entry alone
 * that was edited in between.
 */
#include "editor/windows/file_association.h"

#include "editor_windows/editor_fixture.h"

TEST_F(EditorTest, LeavesADesktopEntryAsItsUserHasChangedIt) {
    // The fixture points XDG_DATA_HOME at the data folder, so the real entries of the user aren't
    // touched.
    const std::string entry = "data/applications/quillon.desktop";
    const QByteArray dataFolders = qgetenv("XDG_DATA_DIRS"), programs = qgetenv("PATH");
    // It isn't installed, and no lists are made of the files.
    for (const char* name : {"XDG_DATA_DIRS", "PATH"})
        qputenv(name, QByteArray::fromStdString(folder.Path("none")));
    associateMacroFiles();
    const std::string written = folder.Read(entry);
    EXPECT_NE(written.find("Exec=\""), std::string::npos);
    const std::string changed = written + "Keywords=macro\n";
    folder.Write(entry, changed);
    associateMacroFiles();
    EXPECT_EQ(folder.Read(entry), changed);
    // The environment is shared by the whole process and would stay changed for later tests.
    qputenv("XDG_DATA_DIRS", dataFolders);
    qputenv("PATH", programs);
}
