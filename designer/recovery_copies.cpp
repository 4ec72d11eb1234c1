#include "designer/recovery_copies.h"

#include <QDir>
#include <QFileInfo>
#include <QLocale>
#include <QStandardPaths>
#include <QUuid>
#include <filesystem>

#include "platform/file_replacement.h"
#include "reporting/files/file_error.h"

// Beside the views that windows keep: the file that the copy belongs to, its name, and how often it was
// saved.
constexpr int copiedPathView = 1001;
constexpr int copiedNameView = 1002;
constexpr int copiedRevisionView = 1003;

static QDir recoveryFolder() {
    return QDir(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/plinth/recovery");
}

static std::string revisionOf(const UniverseDocument& document) {
    return std::to_string(document.Universe().revision.number);
}

RecoveryCopy::RecoveryCopy(UniverseDocument& copiedDocument, std::function<void()> onFirstChange)
    : document(copiedDocument),
      subscription(document.Listen([this, onFirstChange = std::move(onFirstChange)](DocumentChange change) {
          // A copy that is older than the file would take back what was saved.
          if (change == DocumentChange::file) Remove();
          if (change == DocumentChange::contents && !copied && document.IsModified()) onFirstChange();
      })) {
    path = recoveryFolder().filePath(QUuid::createUuid().toString(QUuid::WithoutBraces) + ".universe");
}

void RecoveryCopy::Remove() {
    if (copied) QFile::remove(path);
    copied.reset();
}

void RecoveryCopy::Update() {
    if (!document.IsModified()) return Remove();
    reporting::UniverseSnapshot present = document.Universe().TakeSnapshot();
    if (copied && present.HasSameContent(*copied)) return;
    if (!lock) {
        recoveryFolder().mkpath(".");
        // Others may not read the copy of a universe that they may not read.
        QFile::setPermissions(recoveryFolder().path(),
                              QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        lock = std::make_unique<QLockFile>(path + ".lock");
        lock->setStaleLockTime(0);
        (void)lock->tryLock(0);
    }
    reporting::UniverseFile file;
    file.Universe().Restore(present);
    file.Universe().view = document.Universe().view;
    file.Universe().view[copiedPathView] = document.Path();
    file.Universe().view[copiedNameView] = document.Name();
    file.Universe().view[copiedRevisionView] = revisionOf(document);
    file.Save(path.toStdString());
    QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner);
    copied = std::move(present);
}

static std::unique_ptr<UniverseDocument> documentAt(const std::string& path) {
    try {
        if (std::filesystem::exists(path)) return std::make_unique<UniverseDocument>(path);
    } catch (const reporting::FileError&) {
        // The changes are worth the more without their file.
    }
    return std::make_unique<UniverseDocument>();
}

static LostChanges changesIn(const QString& copy) {
    reporting::UniverseFile file(copy.toStdString());
    auto& kept = file.Universe().view;
    LostChanges changes{.lock = {},
                        .copy = copy,
                        .name = QString::fromStdString(kept[copiedNameView]),
                        .state = "as they were on " +
                                 QLocale().toString(QFileInfo(copy).lastModified(), QLocale::ShortFormat),
                        .document = documentAt(kept[copiedPathView])};
    if (!changes.document->Path().empty() && revisionOf(*changes.document) != kept[copiedRevisionView])
        changes.state += ", in place of what its file was given since";
    changes.document->Run("Recover", [&](reporting::Universe& universe) {
        universe.Restore(file.Universe().TakeSnapshot());
        return true;
    });
    return changes;
}

std::vector<LostChanges> findLostChanges() {
    std::vector<LostChanges> lost;
    QDir folder = recoveryFolder();
    for (const QString& entry : folder.entryList({"*.universe"}, QDir::Files, QDir::Time)) {
        QString copy = folder.filePath(entry);
        auto lock = std::make_unique<QLockFile>(copy + ".lock");
        lock->setStaleLockTime(0);
        if (!lock->tryLock(0)) continue;  // its program still runs
        try {
            lost.push_back(changesIn(copy));
            lost.back().lock = std::move(lock);
        } catch (const reporting::FileError&) {
            // It stays, for a later version that can read it.
        }
    }
    return lost;
}

void forgetLostChanges(const QString& copy) {
    QFile::remove(copy);
    platform::removeLeftBehind(copy.toStdString());
}
