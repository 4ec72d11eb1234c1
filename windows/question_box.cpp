/*
 * Builds message boxes for confirmations and for unsaved changes. The two forms of confirmation
 * share one function and differ in the button that Return presses. Every box is run through `ask`,
 * which first restores a minimized parent window.
 */
#include "windows/question_box.h"

#include <QPushButton>

#include "windows/screen_room.h"

static int ask(QMessageBox& box) {
    if (box.parentWidget()) restoreMinimized(*box.parentWidget()->window());  // the program may be minimized
    return box.exec();
}

static bool confirms(QWidget* parent, const QString& title, const QString& question, const QString& action,
                     bool isProposed) {
    QMessageBox box(QMessageBox::Question, title, question, QMessageBox::Cancel, parent);
    QPushButton* confirmed = box.addButton(action, QMessageBox::AcceptRole);
    box.setDefaultButton(isProposed ? confirmed
                                    : qobject_cast<QPushButton*>(box.button(QMessageBox::Cancel)));
    ask(box);
    // The action is a button of its own without a standard value, so the clicked button is
    // compared instead of the result of exec. Escape counts as Cancel and gives false.
    return box.clickedButton() == confirmed;
}

bool confirm(QWidget* parent, const QString& title, const QString& question, const QString& action) {
    return confirms(parent, title, question, action, true);
}

bool confirmLoss(QWidget* parent, const QString& title, const QString& question, const QString& action) {
    return confirms(parent, title, question, action, false);
}

QMessageBox::StandardButton askAboutChanges(QWidget* parent, const QString& title, const QString& question,
                                            QMessageBox::StandardButton action) {
    QMessageBox box(QMessageBox::Question, title, question,
                    action | QMessageBox::Discard | QMessageBox::Cancel, parent);
    box.setDefaultButton(action);
    // Some desktops have no mnemonics on these buttons.
    box.button(QMessageBox::Discard)->setText("&Discard");
    // Any action but Save is labelled Apply, so callers should pass one of these two.
    box.button(action)->setText(action == QMessageBox::Save ? "&Save" : "&Apply");
    // All buttons are standard ones here, so exec returns the value of the one chosen.
    return QMessageBox::StandardButton(ask(box));
}
