#pragma once

#include <QMessageBox>

// The usual questions. `action` is the text of the button, such as "Delete".

// For what can be undone: Return chooses the action.
bool confirm(QWidget* parent, const QString& title, const QString& question, const QString& action);
// For what can't be undone: Return cancels.
bool confirmLoss(QWidget* parent, const QString& title, const QString& question, const QString& action);

// Asks what to do with changes before they are left: Save or Apply, Discard or Cancel.
QMessageBox::StandardButton askAboutChanges(QWidget* parent, const QString& title, const QString& question,
                                            QMessageBox::StandardButton action);
