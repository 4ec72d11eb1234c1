#pragma once

#include <QString>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <system_error>
#include <vector>

#include "windows/recovery_lock.h"

class QWidget;

// A copy of what isn't saved yet. It is there at the next start when the program ended by force.
struct RecoveryFile {
    QString path;
    std::unique_ptr<RecoveryLock>
        lock;  // no other program offers it meanwhile; null: there was no room for it

    QString State() const;  // for the question whether to recover it
    void Remove() const;
};

// The folder of a program's copies among the user's data, which only the user can enter. They end with this
// extension.
//
// What a user discards stays for a week all the same, as usual files in the folder "discarded" beside it.
// Both lie elsewhere while there is no room for them.
class RecoveryFolder {
public:
    RecoveryFolder(QString programName, QString extension);

    // Writes the copy anew by this function, which gets its path. The failure tells why the folder has no
    // room for it, and leaves the former copy.
    using WriteFile = std::function<std::error_code(const std::string& path)>;
    std::error_code Write(std::optional<RecoveryFile>& copy, const WriteFile& write) const;
    std::vector<RecoveryFile> LostFiles() const;  // of programs that run no longer
    QString Path() const;

    // For a file that is still to be written, with what was discarded of another one.
    QString PlaceOfDiscarded(const QString& formerPath) const;
    QString FolderOfDiscarded() const;  // to choose from, without empty ones
    // Nothing: it isn't one of the discarded files. Saving it there would lose it within days.
    std::optional<QString> FormerPath(const QString& discarded) const;
    void RemoveOldDiscarded() const;  // at each start

private:
    RecoveryFile NewFileIn(const QString& folder) const;
    std::error_code WriteIn(const QString& folder, std::optional<RecoveryFile>& copy,
                            const WriteFile& write) const;
    QString FileOfFormerPaths() const;

    QString program;
    QString ending;
};

enum class RecoveryAnswer { recover, discard, later };
RecoveryAnswer askToRecover(QWidget* parent, const QString& program, const QString& document,
                            const QString& state);
