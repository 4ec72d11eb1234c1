/*
 * Checks that a key sent to the old window while a dialog is about to become active lands in the
 * dialog's field, and that the old window gets its keys again once the dialog is hidden.
 */
#include "windows/keys/keys_ahead.h"

#include <QDialog>
#include <QLineEdit>
#include <QTest>
#include <QWindow>

#include "windows_tools/window_test.h"

using KeysAheadTest = WindowTest;

TEST_F(KeysAheadTest, GoToTheDialogThatIsAboutToGetTheKeyboard) {
    QLineEdit text("kept");
    text.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&text));
    text.selectAll();
    QDialog dialog(&text);
    QLineEdit field(&dialog);
    showForKeys(dialog);
    QTest::keyClick(text.windowHandle(), 'a');
    EXPECT_EQ(text.text(), "kept");
    EXPECT_EQ(field.text(), "a");
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
    dialog.hide();
    // The text is still selected, so the letter replaces "kept".
    QTest::keyClick(text.windowHandle(), 'b');
    EXPECT_EQ(text.text(), "b");
}
