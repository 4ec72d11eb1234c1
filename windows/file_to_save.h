#pragma once

#include <QString>
#include <functional>
#include <optional>

class QWidget;

// What becomes of a name that was typed for a file.
struct NameToSave {
    QString path = {};     // under which it is written, with its extension
    QString refusal = {};  // why it can't be; the user chooses again
};

using CompleteName = std::function<NameToSave(const QString& typed)>;

// Asks where to write a file, and whether it may replace the one that is there. A name without a folder is
// proposed where the last file dialog was. Nothing: cancelled.
std::optional<QString> chooseFileToSave(QWidget* parent, const QString& title, const QString& proposed,
                                        const QString& kinds, const CompleteName& complete);
