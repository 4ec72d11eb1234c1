/*
 * Keeps copies of unsaved work, finds those whose program is gone, and holds discarded ones for
 * some days. Each copy has a random name and a lock file beside it, and whoever holds the lock
 * owns the copy. Write and LostFiles go through the same list of folders, the usual one first.
 * Discarded files have folders of their own and an ini file that maps their names to their former
 * paths: PlaceOfDiscarded enters them, FormerPath looks them up, and RemoveOldDiscarded drops the
 * entries of files that are gone.
 */
#include "windows/recovery_files.h"

#include <fcntl.h>

#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QLocale>
#include <QPushButton>
#include <QSettings>
#include <QStandardPaths>
#include <QTemporaryFile>
#include <QUuid>
#include <algorithm>
#include <filesystem>
#include <system_error>
#include <utility>

#include "platform/file_replacement.h"
#include "platform/files.h"
#include "windows/question_box.h"

QString RecoveryFile::State() const {
    return "as they were on " + QLocale().toString(QFileInfo(path).lastModified(), QLocale::ShortFormat);
}

void RecoveryFile::Remove() const {
    QFile::remove(path);
    platform::removeLeftBehind(path.toStdString());
}

// ---- The folder

RecoveryFolder::RecoveryFolder(QString programName, QString extension)
    : program(std::move(programName)), ending('.' + std::move(extension)) {}

static QDir folderOf(const QString& program, const char* name) {
    return QDir(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + '/' + program + '/' +
                name);
}

// The usual one, and others for a disk that is full. Their names tell for which folder of which user they
// stand. The first of them outlives a restart of the machine, the last one is in its memory.
static QStringList foldersOf(const QString& program, const char* kind) {
    QStringList folders{folderOf(program, kind).path()};
    // Makes one name of the whole path: "/home/u/.local/share/p/recovery" becomes
    // "home-u-.local-share-p-recovery".
    const QString name = folders.front().mid(1).replace('/', '-');
    for (const QString& place : {QString("/var/tmp"), qEnvironmentVariable("XDG_RUNTIME_DIR")})
        if (!place.isEmpty()) folders << place + '/' + name;
    return folders;
}

static QStringList recoveryFoldersOf(const QString& program) {
    return foldersOf(program, "recovery");
}

static QStringList discardedFoldersOf(const QString& program) {
    return foldersOf(program, "discarded");
}

// Others may not read the copy of a file that they may not read. False: the folder is somebody else's.
static bool makePrivate(const QDir& folder) {
    // Made first, so that the check sees what really lies there. In /var/tmp another user may
    // already have a folder of this name, and its permissions aren't this program's to set.
    folder.mkpath(".");
    if (platform::isLaidByStranger(folder.path().toStdString())) return false;
    QFile::setPermissions(folder.path(), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    return true;
}

// Whoever writes it anew leaves it to this user alone. False: it is there already, or can't be made.
static bool makePrivateFile(const QString& path) {
    // NewOnly fails where a file exists, so an existing one isn't emptied. The new one is closed
    // at once and stays, empty.
    return QFile(path).open(QFile::NewOnly, QFile::ReadOwner | QFile::WriteOwner);
}

// Null: its program still runs.
static std::unique_ptr<RecoveryLock> lockOf(const QString& path) {
    // Doesn't wait. The result is also null when the lock's file can't be made, as on a full disk.
    auto lock = std::make_unique<RecoveryLock>(path + ".lock");
    if (!lock->IsHeld()) lock.reset();
    return lock;
}

RecoveryFile RecoveryFolder::NewFileIn(const QString& folder) const {
    const QString path = folder + '/' + QUuid::createUuid().toString(QUuid::WithoutBraces) + ending;
    RecoveryFile file{path, lockOf(path)};
    // Only after its lock: LostFiles of another program deletes an empty copy that it can lock.
    if (file.lock) makePrivateFile(path);
    return file;
}

std::error_code RecoveryFolder::WriteIn(const QString& folder, std::optional<RecoveryFile>& copy,
                                        const WriteFile& write) const {
    // When the lock's file has vanished, other programs could take the copy for a lost one, so it
    // is written anew under a new name.
    const bool isLocked = copy && copy->lock && QFileInfo::exists(copy->lock->FileName());
    if (isLocked && copy->path.startsWith(folder + '/')) return write(copy->path.toStdString());
    RecoveryFile next = NewFileIn(folder);
    // Runs even without a lock, so that its own failure, such as a full disk, is reported rather
    // than the missing lock.
    std::error_code failure = write(next.path.toStdString());
    if (!failure && !next.lock) failure = std::make_error_code(std::errc::no_lock_available);
    if (failure) {
        next.Remove();
        return failure;
    }
    // Only now that the new one is complete. The assignment then releases the former lock.
    if (copy) copy->Remove();
    copy = std::move(next);
    return {};
}

std::error_code RecoveryFolder::Write(std::optional<RecoveryFile>& copy, const WriteFile& write) const {
    const QStringList folders = recoveryFoldersOf(program);
    std::error_code failure;
    // The usual folder comes first at every write, so a copy in a spare one moves back as soon as
    // there is room.
    for (const QString& folder : folders) {
        const std::error_code problem = makePrivate(folder)
                                            ? WriteIn(folder, copy, write)
                                            : std::make_error_code(std::errc::permission_denied);
        // The first failure stays unless a later folder succeeds. No space, then no permission:
        // the caller gets no space. No space, then success: the caller gets none.
        if (!failure || !problem) failure = problem;
        if (!problem) break;
    }
    for (const QString& other : folders.mid(1)) QDir().rmdir(other);  // unless it has a copy
    return failure;
}

std::vector<RecoveryFile> RecoveryFolder::LostFiles() const {
    std::vector<RecoveryFile> lost;
    for (const QString& place : recoveryFoldersOf(program)) {
        const QDir folder(place);
        if (platform::isLaidByStranger(place.toStdString())) continue;
        for (const QString& name : folder.entryList({'*' + ending}, QDir::Files, QDir::Time)) {
            const QString path = folder.filePath(name);
            auto lock = lockOf(path);
            if (!lock) continue;
            if (QFileInfo(path).size() > 0)
                lost.push_back({path, std::move(lock)});
            else
                QFile::remove(path);  // its program ended before it wrote anything
        }
    }
    return lost;
}

QString RecoveryFolder::Path() const {
    return recoveryFoldersOf(program).front();
}

// With its folder, as "fees (north).inc", since files of several ones may have the same name. The end of long
// names tells more, and file systems take 255 bytes.
static QString listedName(const QFileInfo& former) {
    // Counted in encoded bytes. With 200 for the name, 19 for the time and two spaces, 34 of the
    // 255 are left for a number.
    constexpr int longestName = 200, charactersKept = 50;
    const auto fits = [](const QString& name) { return QFile::encodeName(name).size() <= longestName; };
    const QString name = former.fileName(), folder = former.isAbsolute() ? former.dir().dirName() : "";
    const QString both = QString(name).insert(former.completeBaseName().size(), " (" + folder + ')');
    if (!folder.isEmpty() && fits(both)) return both;
    // 50 QChars take at most 150 bytes in UTF-8, so the cut name fits too.
    return fits(name) ? name : name.right(charactersKept);
}

QString RecoveryFolder::FileOfFormerPaths() const {
    // Beside the folder, not in it, so that it isn't listed or aged as a discarded file.
    return discardedFoldersOf(program).front() + ".ini";
}

static bool hasRoom(const QString& folder, qint64 size) {
    if (!makePrivate(folder)) return false;
    {
        // Reserves the bytes for real, in a file that deletes itself at the end of the block. It
        // has to be gone before rmdir, which takes only empty folders. On Linux a size of 0 fails
        // too.
        QTemporaryFile file(folder + "/room");
        if (file.open() && posix_fallocate(file.handle(), 0, size) == 0) return true;
    }
    QDir().rmdir(folder);  // unless something lies there
    return false;
}

QString RecoveryFolder::PlaceOfDiscarded(const QString& formerPath) const {
    constexpr qint64 roomForChanges = 1 << 18;
    const qint64 size = QFileInfo(formerPath).size() + roomForChanges;
    const QString name = listedName(QFileInfo(formerPath));
    const QStringList folders = discardedFoldersOf(program);
    const auto roomy =
        std::ranges::find_if(folders, [&](const QString& place) { return hasRoom(place, size); });
    const QDir folder(roomy == folders.end() ? folders.front() : *roomy);
    // When no folder has room, hasRoom has removed the usual one if it was empty, so it is made
    // again here.
    makePrivate(folder);
    const QString now = QDateTime::currentDateTime().toString("yyyy-MM-dd hh.mm.ss");
    QString place = folder.filePath(now + ' ' + name);
    // While the name is taken, the next number is tried, from 2 on. The loop also ends when the
    // file can't be made for another reason, and the place is returned all the same. The name goes
    // in last, so that a "%1" in it stays.
    for (int number = 2; !makePrivateFile(place) && QFileInfo::exists(place); number++)
        place = folder.filePath(QString("%1 %2 %3").arg(now).arg(number).arg(name));
    QSettings(FileOfFormerPaths(), QSettings::IniFormat).setValue(QFileInfo(place).fileName(), formerPath);
    return place;
}

static void removeFiles(const QDir& folder, const std::function<bool(const QFileInfo&)>& isNeedless) {
    for (const QFileInfo& file : folder.entryInfoList(QDir::Files))
        if (isNeedless(file)) QFile::remove(file.filePath());
}

QString RecoveryFolder::FolderOfDiscarded() const {
    const QStringList folders = discardedFoldersOf(program);
    for (const QDir folder : folders) {
        // This also makes spare folders that aren't there. Otherwise rmdir below would fail for
        // them, and a missing folder would be returned.
        if (!makePrivate(folder)) continue;
        removeFiles(folder, [](const QFileInfo& file) { return file.size() == 0; });
        if (folder == folders.front()) continue;
        // There may be room again where they belong. Without it, a rename to another disk loses the file.
        for (const QFileInfo& file : folder.entryInfoList(QDir::Files))
            if (hasRoom(folders.front(), file.size()))
                QFile::rename(file.filePath(), folders.front() + '/' + file.fileName());
        if (!QDir().rmdir(folder.path())) return folder.path();
    }
    return folders.front();
}

std::optional<QString> RecoveryFolder::FormerPath(const QString& discarded) const {
    const QFileInfo file(discarded);
    const bool isDiscarded = std::ranges::any_of(discardedFoldersOf(program), [&](const QString& folder) {
        // QFileInfo compares the places that paths lead to, also through links, but its result is
        // undefined for files that don't exist.
        return QFileInfo::exists(folder) && QFileInfo(file.absolutePath()) == QFileInfo(folder);
    });
    if (!isDiscarded) return {};
    const QSettings formerPaths(FileOfFormerPaths(), QSettings::IniFormat);
    // A discarded file without an entry gives its own name, so that an empty optional still means
    // that it isn't one of them.
    return formerPaths.value(file.fileName(), file.fileName()).toString();
}

static void giveTimeOfNow(const QFileInfo& file) {
    std::error_code ignored;  // it is older then, and goes sooner
    std::filesystem::last_write_time(file.filePath().toStdString(),
                                     std::filesystem::file_time_type::clock::now(), ignored);
}

// The days count from the first start that finds a file: the clock may have been years behind as it was
// written, as on machines that learn the time from the network.
void RecoveryFolder::RemoveOldDiscarded() const {
    constexpr int daysKept = 7;
    const QDateTime now = QDateTime::currentDateTime(), oldest = now.addDays(-daysKept);
    if (QFileInfo(FileOfFormerPaths()).lastModified() > now) return;  // it is behind now
    const QStringList folders = discardedFoldersOf(program);
    QSettings known(FileOfFormerPaths(), QSettings::IniFormat);
    // The first time, the file gets the time of now and a key. From then on its time tells: found
    // on day 0, it stays on day 6 and goes on day 8.
    auto isOld = [&](const QFileInfo& file) {
        const QString found = "found/" + file.fileName();
        if (known.contains(found)) return file.lastModified() < oldest;
        giveTimeOfNow(file);
        known.setValue(found, true);
        return false;
    };
    for (const QString& folder : folders)
        if (!platform::isLaidByStranger(folder.toStdString())) removeFiles(folder, isOld);
    // Both "name" and "found/name" end in the file's name, so both go once no folder has the file.
    for (const QString& key : known.allKeys()) {
        const QString name = QFileInfo(key).fileName();
        if (std::ranges::none_of(folders, [&](const QDir& folder) { return folder.exists(name); }))
            known.remove(key);
    }
}

// ---- The question

RecoveryAnswer askToRecover(QWidget* parent, const QString& program, const QString& document,
                            const QString& state) {
    const QString question = QString("%1 ended before changes of %2 were saved. Recover them %3?");
    // One call with all three, so that a "%1" in the name of a document isn't replaced.
    QuestionBox box(parent, program, question.arg(program, document, state), QMessageBox::NoButton);
    QPushButton* recover = box.addButton("&Recover", QMessageBox::AcceptRole);
    QPushButton* discard = box.AddLosing("&Discard");
    box.addButton("Ask &Later", QMessageBox::RejectRole);
    box.setDefaultButton(recover);
    box.exec();
    return box.clickedButton() == recover   ? RecoveryAnswer::recover
           : box.clickedButton() == discard ? RecoveryAnswer::discard
                                            : RecoveryAnswer::later;
}
