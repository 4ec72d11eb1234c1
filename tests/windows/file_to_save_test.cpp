#include "windows/file_to_save.h"

#include <QApplication>
#include <QTimer>

#include "temporary_folder.h"
#include "windows_tools/keys.h"
#include "windows_tools/window_test.h"

namespace {

class FileToSaveTest : public WindowTest {
protected:
    // Presses each in the window that is in front then.
    static void Press(const std::vector<const char*>& allKeys) {
        constexpr int pause = 500;  // milliseconds
        int time = 0;
        for (const char* keys : allKeys) QTimer::singleShot(time += pause, [keys] { pressKeys(keys); });
    }

    std::optional<QString> Choose(const QString& proposed) {
        return chooseFileToSave(nullptr, "Save", QString::fromStdString(folder.Path("")) + proposed,
                                "Macros (*.orx)", [](const QString& typed) -> NameToSave {
                                    if (typed.endsWith("wrong")) return {.refusal = "Another one"};
                                    return {typed.endsWith(".orx") ? typed : typed + ".orx"};
                                });
    }

    const TemporaryFolder folder;
};

TEST_F(FileToSaveTest, AsksAboutTheFileThatIsReplaced) {
    folder.Write("old.orx", "");
    Press({"Return"});
    EXPECT_EQ(Choose("new"), QString::fromStdString(folder.Path("new.orx")));
    Press({"Return", "Return", "Esc"});  // choose it, don't replace it, choose no other
    EXPECT_EQ(Choose("old"), std::nullopt);
    Press({"Return", "Alt+R"});
    EXPECT_EQ(Choose("old"), QString::fromStdString(folder.Path("old.orx")));
    Press({"Return", "Return", "Esc"});  // choose it, read why that can't be, choose no other
    EXPECT_EQ(Choose("wrong"), std::nullopt);
}

TEST_F(FileToSaveTest, ProposesNoFolderThatIsMissing) {
    Press({"Return"});
    EXPECT_EQ(Choose("Documents/of mine/new"), QString::fromStdString(folder.Path("new.orx")));
}

TEST_F(FileToSaveTest, LeavesWriteProtectedFilesAlone) {
    folder.Write("old.orx", "");
    std::filesystem::permissions(folder.Path("old.orx"), std::filesystem::perms::owner_read);
    Press({"Return", "Return", "Esc"});  // choose it, read why that can't be, choose no other
    EXPECT_EQ(Choose("old"), std::nullopt);
}

}  // namespace
