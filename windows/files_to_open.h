#pragma once

#include <QFileDialog>

// Asks for files that exist. A name is enough, as for saving: it gets the extension, such as "orx", when no
// file has the name itself. Empty: nothing was chosen.
QStringList chooseFilesToOpen(QFileDialog::FileMode mode, QWidget* parent, const QString& title,
                              const QString& folder, const QString& kinds, const QString& extension);
