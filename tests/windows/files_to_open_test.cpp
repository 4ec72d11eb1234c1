/*
 * Checks that the file chooser finds a file by what is typed, with or without its extension. For
 * each pair a timer types a full path into the modal dialog and presses Return, and the list that
 * the call returns must hold the path of the expected file.
 */
#include "windows/files_to_open.h"

#include <QApplication>
#include <QTest>
#include <QTimer>
#include <QTreeView>

#include "temporary_folder.h"
#include "windows_tools/keys.h"
#include "windows_tools/window_test.h"

using FilesToOpenTest = WindowTest;

TEST_F(FilesToOpenTest, AreFoundByTheirNamesAlone) {
    const TemporaryFolder folder;
    folder.Write("orders.orx", "");
    folder.Write("plain", "");
    const auto path = [&](const char* name) { return QString::fromStdString(folder.Path(name)); };
    for (auto [typed, chosen] :
         {std::pair("orders", "orders.orx"), {"orders.orx", "orders.orx"}, {"plain", "plain"}}) {
        // Queued before the call, since chooseFilesToOpen blocks until the dialog closes.
        QTimer::singleShot(0, [&path, typed = typed] {
            auto* dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
            ASSERT_TRUE(dialog && waitForFocusIn(*dialog));
            typeText(path(typed));
            pressKeys("Return");
            // A dialog that refused the name would keep the call from returning.
            if (dialog->isVisible()) dialog->reject();
        });
        EXPECT_EQ(
            chooseFilesToOpen(QFileDialog::ExistingFile, nullptr, "Open", path(""), "Macros (*.orx)", "orx"),
            QStringList(path(chosen)));
    }
}
