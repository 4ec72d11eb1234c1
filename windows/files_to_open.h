#pragma once

#include <QDropEvent>
#include <QFileDialog>

// The folder itself, or the next one above it that is there: file dialogs take a missing one for the name of
// a file.
QString existingFolder(QString path);

// Asks for files that exist. A name is enough, as for saving: it gets the extension, such as "orx", when no
// file has the name itself. Empty: nothing was chosen.
QStringList chooseFilesToOpen(QFileDialog::FileMode mode, QWidget* parent, const QString& title,
                              const QString& folder, const QString& kinds, const QString& extension);

// Takes dropped files to be opened, for both the drag and the drop. A file manager that offers to move them
// would delete them otherwise.
void acceptFiles(QDropEvent& event);
