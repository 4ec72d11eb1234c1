#include "designeragent/windows/replaced_text.h"

#include <QLineEdit>
#include <QPlainTextEdit>
#include <QShortcut>

// Sheets, whose changes are commands once they are applied, know the key already.
template <class Field>
static void undoFromWholeDialog(Field& field) {
    static const QString name = "undo of replaced text";
    QWidget* dialog = field.window();
    auto* undo = dialog->findChild<QShortcut*>(name, Qt::FindDirectChildrenOnly);
    if (!undo) {
        for (const QShortcut* known : dialog->findChildren<QShortcut*>())
            if (known->key() == QKeySequence(QKeySequence::Undo)) return;
        undo = new QShortcut(QKeySequence::Undo, dialog);
        undo->setObjectName(name);
    }
    undo->disconnect();
    QObject::connect(undo, &QShortcut::activated, &field, &Field::undo);
}

// The text counts as typed only when the former one does.
void replaceText(QPlainTextEdit& field, const QString& text) {
    const bool isTyped = field.document()->isModified();
    QTextCursor all(field.document());
    all.select(QTextCursor::Document);
    all.insertText(text);
    field.document()->setModified(isTyped);
    undoFromWholeDialog(field);
}

void replaceText(QLineEdit& field, const QString& text) {
    const bool isTyped = field.isModified();
    field.selectAll();
    field.insert(text);
    field.setModified(isTyped);
    undoFromWholeDialog(field);
}
