#pragma once

#include <QString>
#include <functional>
#include <optional>

class QWidget;

// The file that a typed name stands for.
struct NameToSave {
    QString path = {};     // with its extension
    QString refusal = {};  // why it can't be written; empty: it can
};

using CompleteName = std::function<NameToSave(const QString& typed)>;

// Asks where to write a file, and whether to replace an existing one. A proposed name without a folder
// appears in the folder of the last file dialog. Nothing: cancelled.
std::optional<QString> chooseFileToSave(QWidget* parent, const QString& title, const QString& proposed,
                                        const QString& kinds, const CompleteName& complete);
