#pragma once

#include <QMessageBox>

// The usual questions. The action is what a button says, such as "Delete".

// Return chooses the action: the user has just asked for it, and can undo it.
bool confirm(QWidget* parent, const QString& title, const QString& question, const QString& action);
// For what can't be undone: Return cancels.
bool confirmLoss(QWidget* parent, const QString& title, const QString& question, const QString& action);

// What to do with changes that are about to be left: Save or Apply them, Discard or Cancel.
QMessageBox::StandardButton askAboutChanges(QWidget* parent, const QString& title, const QString& question,
                                            QMessageBox::StandardButton action);
