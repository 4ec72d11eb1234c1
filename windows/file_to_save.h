#pragma once

#include <QString>
#include <functional>
#include <optional>

class QWidget;

// What becomes of a name that was typed for a file.
struct NameToSave {
    QString path = {};      // under which it is written, with its extension
    QString refusal = {};   // why it can't be; the user chooses again
    bool isOwn = false;     // the file that the text came from: no question whether to replace it
    QString replaced = {};  // the text that would be lost, to be shown
};

using CompleteName = std::function<NameToSave(const QString& typed)>;

// Asks where to write a file. A name that can't be written is proposed with a number. Whether another file
// may be replaced is asked about the name with its extension, which is that of the file that would be lost.
// Nothing: cancelled.
std::optional<QString> chooseFileToSave(QWidget* parent, const QString& title, const QString& proposed,
                                        const QString& kinds, const CompleteName& complete);

// Whether the user agrees to replace the file that stands there now: others may save it again while a
// question about it is open, and then it is asked again.
bool isAgreedAboutFile(const QString& path, const std::function<bool()>& ask);

// For questions: with the file that a link leads to, as that is what would be lost.
QString nameOfReplaced(const QString& path);
