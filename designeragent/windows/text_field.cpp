/*
 * Sizes a text field by lines of its font, and replaces the text of fields through their editing
 * functions, which keep the undo history.
 */
#include "designeragent/windows/text_field.h"

#include <QLineEdit>

TextField::TextField(QWidget* parent) : QPlainTextEdit(parent) {
    setTabChangesFocus(true);
}

QSize TextField::sizeHint() const {
    return {QPlainTextEdit::sizeHint().width(), HeightOf(5)};
}

QSize TextField::minimumSizeHint() const {
    return {QPlainTextEdit::minimumSizeHint().width(), HeightOf(2)};
}

int TextField::HeightOf(int lines) const {
    const int edge = frameWidth() + int(document()->documentMargin());
    // With a line spacing of 16, a frame of 1 and a margin of 4, two lines take 2 * 16 + 2 * 5 =
    // 42.
    return lines * fontMetrics().lineSpacing() + 2 * edge;
}

void replaceText(QPlainTextEdit& field, const QString& text) {
    field.selectAll();
    field.insertPlainText(text);
}

void replaceText(QLineEdit& field, const QString& text) {
    field.selectAll();
    field.insert(text);
}
