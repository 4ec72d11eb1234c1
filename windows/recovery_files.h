#pragma once

#include <QLockFile>
#include <QString>
#include <memory>
#include <optional>
#include <vector>

class QWidget;

// A copy of what isn't saved yet, in the user's data folder. It is there at the next start when the program
// ended by force.
struct RecoveryFile {
    QString path;
    std::unique_ptr<QLockFile> lock;  // no other program offers it meanwhile; null: there was no room for it

    QString State() const;  // for the question whether to recover it
    void Remove() const;
};

// The folder of a program's copies, which only the user can enter. They end with this extension.
//
// What a user discards stays for a week all the same, as usual files in the folder "discarded" beside it.
class RecoveryFolder {
public:
    RecoveryFolder(QString programName, QString extension);

    RecoveryFile NewFile() const;                 // its contents are still to be written
    std::vector<RecoveryFile> LostFiles() const;  // of programs that run no longer

    // For a file that is still to be written, with what was discarded of another one.
    QString PlaceOfDiscarded(const QString& formerPath) const;
    QString FolderOfDiscarded() const;
    // Nothing: it isn't one of the discarded files. Saving it there would lose it within days.
    std::optional<QString> FormerPath(const QString& discarded) const;
    void RemoveOldDiscarded() const;

private:
    QString FileOfFormerPaths() const;

    QString program;
    QString ending;
};

enum class RecoveryAnswer { recover, discard, later };
RecoveryAnswer askToRecover(QWidget* parent, const QString& program, const QString& document,
                            const QString& state);
