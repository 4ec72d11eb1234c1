#pragma once

#include <QDropEvent>
#include <QFileDialog>

// The folder itself, or its nearest parent that exists. QFileDialog takes a missing folder for a file name.
QString existingFolder(QString path);

// Asks for existing files. A typed name gets the extension, such as "orx", if no file has the name itself.
// Empty: cancelled.
QStringList chooseFilesToOpen(QFileDialog::FileMode mode, QWidget* parent, const QString& title,
                              const QString& folder, const QString& kinds, const QString& extension);

// Accepts dragged and dropped files as copies: after a move, the file manager would delete them.
void acceptFiles(QDropEvent& event);
