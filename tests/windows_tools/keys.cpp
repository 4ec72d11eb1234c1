/*
 * Sends keys to whatever has the focus, as if typed. Before each key it waits until some window or
 * popup can take it, because the key before may have closed or opened one.
 */
#include "windows_tools/keys.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QKeySequence>
#include <QTest>
#include <QWidget>

// Without a widget, QTest looks for the receiver itself, so there has to be one by then.
static QWidget* const whateverHasTheFocus = nullptr;

// Busy machines are late with it.
static bool waitForAnyFocus() {
    return QTest::qWaitFor([] { return QApplication::focusWindow() || QApplication::activePopupWidget(); });
}

void pressKeys(const QString& keys) {
    for (const QString& name : keys.split(' ', Qt::SkipEmptyParts)) {
        const QKeySequence sequence = QKeySequence::fromString(name, QKeySequence::PortableText);
        // A name with a comma, such as "Ctrl+K,Ctrl+C", gives a sequence of two and is turned
        // down.
        ASSERT_EQ(sequence.count(), 1) << name.toStdString() << " is no key";
        const QKeyCombination key = sequence[0];
        ASSERT_NE(key.key(), Qt::Key_unknown) << name.toStdString() << " is no key";
        ASSERT_TRUE(waitForAnyFocus());
        QTest::keyClick(whateverHasTheFocus, key.key(), key.keyboardModifiers());
    }
}

void typeText(const QString& text) {
    for (const QChar character : text) {
        ASSERT_TRUE(waitForAnyFocus());
        QTest::keyClicks(whateverHasTheFocus, character);
    }
}

bool waitForFocusIn(const QWidget& window) {
    return QTest::qWaitFor([&] {
        const QWidget* focused = QApplication::focusWidget();
        return focused && focused->window() == &window;
    });
}
