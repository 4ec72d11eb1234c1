/*
 * Selects the whole text and inserts over it, as setText and setPlainText would clear the undo
 * history.
 */
#include "designeragent/windows/replaced_text.h"

#include <QLineEdit>
#include <QPlainTextEdit>

void replaceText(QPlainTextEdit& field, const QString& text) {
    field.selectAll();
    field.insertPlainText(text);
}

void replaceText(QLineEdit& field, const QString& text) {
    field.selectAll();
    field.insert(text);
}
