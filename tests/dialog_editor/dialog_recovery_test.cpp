/*
 * Follows the copy of an unsent dialog on disk: each Keep replaces it, an empty text removes it,
 * and it counts as lost only when its owner is gone. The data folder is redirected first, so no
 * real copies are touched.
 */
#include "editor/dialog_editor/dialog_recovery.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "temporary_folder.h"

TEST(DialogRecovery, IsThereUntilTheMacroHasTheDialog) {
    const TemporaryFolder folder;
    qputenv("XDG_DATA_HOME", QByteArray::fromStdString(folder.Path("")));
    const RecoveryFolder copies("quillon", "dialog");
    auto copy = [&] {
        for (const auto& file : std::filesystem::directory_iterator(folder.Path("quillon/recovery")))
            if (file.path().extension() == ".dialog") return folder.Read(file.path().native());
        return std::string("none");
    };
    {
        // The inner scope ends the recovery while a copy is still kept.
        DialogRecovery recovery;
        for (const char* text : {"Begin Dialog A 9, 9\r\nEnd Dialog\r\n", "Begin Dialog\r\nEnd Dialog\r\n"}) {
            recovery.Keep(text);
            EXPECT_EQ(copy(), text);
        }
        EXPECT_TRUE(copies.LostFiles().empty()) << "its program still runs";
        recovery.Keep("");
        EXPECT_EQ(copy(), "none");
        recovery.Keep("left for the macro editor");
    }
    EXPECT_EQ(copies.LostFiles().size(), 1u);
    qunsetenv("XDG_DATA_HOME");
}
