/*
 * Keeps a document's recovery copy in a folder of the user's data, with a lock file beside it. The
 * lock tells copies in use from those left behind: LeftBehind returns the ones whose lock it could
 * take, and they keep it.
 */
#include "windows/recovery_copy.h"

#include <QDir>
#include <QFile>
#include <QStandardPaths>
#include <QUuid>

static const QString ending = ".copy";

RecoveryCopy::RecoveryCopy(const QString& program)
    : path(Folder(program) + '/' + QUuid::createUuid().toString(QUuid::WithoutBraces) + ending) {}

QString RecoveryCopy::Folder(const QString& program) {
    return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + '/' + program +
           "/recovery";
}

bool RecoveryCopy::Lock() {
    auto taken = std::make_unique<QLockFile>(path + ".lock");
    taken->setStaleLockTime(0);  // never stale while its program runs
    if (taken->tryLock(0)) lock = std::move(taken);
    return lock != nullptr;
}

std::vector<RecoveryCopy> RecoveryCopy::LeftBehind(const QString& program) {
    std::vector<RecoveryCopy> copies;
    const QDir folder(Folder(program));
    // Sorting by time puts the newest first, so reversed means oldest first. The pattern passes
    // over lock files, whose names end in ".copy.lock".
    for (const QString& name : folder.entryList({'*' + ending}, QDir::Files, QDir::Time | QDir::Reversed)) {
        RecoveryCopy copy(program);
        copy.path = folder.filePath(name);
        if (copy.Lock()) copies.push_back(std::move(copy));
    }
    return copies;
}

// Only the user can read the copies, as the documents may be private.
static bool makePrivateFolderOf(const QString& path) {
    const QString folder = QFileInfo(path).path();
    return QDir().mkpath(folder) &&
           QFile::setPermissions(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}

std::string RecoveryCopy::Write(const WriteFile& write) {
    // The lock is taken before writing, or another program could take the new copy for one left
    // behind.
    if (!makePrivateFolderOf(path) || (!lock && !Lock()))
        return QFileInfo(path).path().toStdString() + " can't be written.";
    return write(path.toStdString());
}

void RecoveryCopy::Remove() {
    if (!lock) return;
    // The copy goes while the lock is still held, so that nobody else can pick it up in between.
    QFile::remove(path);
    lock.reset();
}
