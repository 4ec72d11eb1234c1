/*
 * Connects a one-line field with the FormulaText of the current item, which holds the text and
 * says whether it can be edited or is refused. What the user types goes to FormulaText at once,
 * and changes made elsewhere return through onChange to ShowText. Return and Escape trigger the
 * same actions as the bar's buttons.
 */
#include "designer/formula_bar.h"

#include <QKeyEvent>
#include <QStyle>
#include <limits>

FormulaEdit::FormulaEdit() {
    // The default limit of QLineEdit, 32767 characters, would cut off longer SQL.
    setMaxLength(std::numeric_limits<int>::max());
    setPlaceholderText("SQL of the current object or condition");
    setAccessibleName("Formula");
}

// Undo and Redo belong to the universe until something is typed here.
bool FormulaEdit::event(QEvent* event) {
    if (event->type() == QEvent::ShortcutOverride) {
        // QLineEdit would accept this event and so keep the key from the window's shortcuts.
        // Returning false without it leaves the key to them.
        auto* pressed = static_cast<QKeyEvent*>(event);
        if ((pressed->matches(QKeySequence::Undo) && !isUndoAvailable()) ||
            (pressed->matches(QKeySequence::Redo) && !isRedoAvailable()))
            return false;
    }
    return QLineEdit::event(event);
}

void FormulaEdit::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter: Q_EMIT accepted(); break;
        case Qt::Key_Escape: Q_EMIT cancelled(); break;
        default: QLineEdit::keyPressEvent(event);
    }
}

FormulaBar::FormulaBar(QAction* cancel, QAction* accept, QAction* openItem)
    : QToolBar("Formula Bar"),
      edit(new FormulaEdit),
      refusal(
          edit->addAction(style()->standardIcon(QStyle::SP_MessageBoxWarning), QLineEdit::TrailingPosition)) {
    setObjectName("FormulaBar");
    setAllowedAreas(Qt::TopToolBarArea | Qt::BottomToolBarArea);
    addAction(cancel);
    addAction(accept);
    addAction(openItem);
    addWidget(edit);
    connect(edit, &FormulaEdit::accepted, accept, &QAction::trigger);
    connect(edit, &FormulaEdit::cancelled, cancel, &QAction::trigger);
    // textEdited comes only from the user's changes, so setText in ShowText doesn't send the text
    // back to the formula.
    connect(edit, &QLineEdit::textEdited, this, [this](const QString& text) {
        if (formula) formula->Type(text.toStdString());
        ShowRefusal();
    });

    using enum DesignerCommand;
    auto hasSelection = [this] { return edit->hasSelectedText(); };
    auto isEditable = [this] { return !edit->isReadOnly(); };
    commands.AddWhen(copy, hasSelection, [this] { edit->copy(); });
    commands.AddWhen(cut, hasSelection, [this] { edit->cut(); });
    commands.AddWhen(clear, hasSelection, [this] { edit->del(); });
    commands.AddWhen(paste, isEditable, [this] { edit->paste(); });
    commands.Add(selectAll, [this] { edit->selectAll(); });
    Show(nullptr);
}

// Tab returns to the active pane. Qt would choose the first window.
bool FormulaBar::focusNextPrevChild(bool) {
    Q_EMIT left();
    // True only if a receiver of left has taken the focus away from the field.
    return !edit->hasFocus();
}

void FormulaBar::Show(FormulaText* text) {
    // The former text must not call this bar any longer.
    if (formula) formula->onChange = {};
    formula = text;
    if (formula) formula->onChange = [this] { ShowText(); };
    ShowText();
}

void FormulaBar::ShowText() {
    QString text = formula ? QString::fromStdString(formula->Text()) : QString();
    bool isOther = text != edit->text(), isTyped = formula && formula->IsTyped();
    // A stored text is undone in the universe, so the field's own history is cleared.
    if (isOther || (!isTyped && (edit->isUndoAvailable() || edit->isRedoAvailable()))) {
        // After a formula is stored, the text is often the same and only the history goes, so the
        // cursor stays. Another text starts at its beginning.
        int place = isOther ? 0 : edit->cursorPosition();
        edit->setText(text);
        edit->setCursorPosition(place);
    }
    edit->setReadOnly(!formula || !formula->IsEditable());
    edit->setEnabled(formula && formula->HasSubject());
    ShowRefusal();
}

void FormulaBar::ShowRefusal() {
    QString reason = formula ? QString::fromStdString(formula->Refusal()) : QString();
    refusal->setVisible(!reason.isEmpty());
    refusal->setToolTip(reason);
    edit->setAccessibleDescription(reason);
}
