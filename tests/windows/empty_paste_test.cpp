/*
 * Pastes into a text box with Ctrl+V, first from a clipboard without any content, which must
 * change nothing, then with text, to show that pasting still works.
 */
#include <QApplication>
#include <QClipboard>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QTest>

#include "windows_tools/window_test.h"

using EmptyPasteTest = WindowTest;

TEST_F(EmptyPasteTest, LeavesTheProgramAlive) {
    QPlainTextEdit box("text");
    box.show();
    // The data offers no format at all, unlike an empty text.
    QApplication::clipboard()->setMimeData(new QMimeData);
    QTest::keyClick(&box, Qt::Key_V, Qt::ControlModifier);
    EXPECT_EQ(box.toPlainText(), "text");
    QApplication::clipboard()->setText("more ");
    QTest::keyClick(&box, Qt::Key_V, Qt::ControlModifier);
    // The cursor is still at the start, so the pasted text comes first.
    EXPECT_EQ(box.toPlainText(), "more text");
}
