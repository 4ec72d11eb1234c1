#include "platform/file_replacement.h"

#include <fcntl.h>
#include <linux/limits.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/sendfile.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <mutex>
#include <optional>
#include <random>
#include <set>
#include <utility>

#include "platform/file_lock.h"
#include "platform/file_permissions.h"
#include "platform/files.h"

namespace fs = std::filesystem;

namespace platform {

// The temporary files of the process.
struct __attribute__((visibility("default"))) UnfinishedFiles {
    std::mutex lock;
    std::set<std::string> paths;
};

// Inline and visible: each library of the process has its own copy of this code, but they share this object.
__attribute__((visibility("default"))) inline UnfinishedFiles unfinished;

}  // namespace platform

namespace {

using platform::unfinished;

std::error_code lastError() {
    return {errno, std::generic_category()};
}

std::error_code flush(const std::string& path, int flags) {
    int file = open(path.c_str(), flags | O_CLOEXEC | O_NONBLOCK | O_NOFOLLOW);
    if (file < 0) return lastError();
    std::error_code failure;
    if (fsync(file) != 0) failure = lastError();
    if (close(file) != 0 && !failure) failure = lastError();
    return failure;
}

std::error_code writeAll(int file, std::string_view contents) {
    if (ftruncate(file, 0) != 0 || lseek(file, 0, SEEK_SET) != 0) return lastError();
    while (!contents.empty()) {
        ssize_t written = write(file, contents.data(), contents.size());
        if (written < 0 && errno != EINTR) return lastError();
        contents.remove_prefix(static_cast<std::size_t>(std::max<ssize_t>(written, 0)));
    }
    return {};
}

// Replaces the contents of a file by those of another one.
std::error_code copyInto(int file, int source) {
    constexpr std::size_t most = std::size_t{1} << 30;
    off_t end = 0;
    if (lseek(file, 0, SEEK_SET) != 0) return lastError();
    while (ssize_t count = sendfile(file, source, &end, most))
        if (count < 0 && errno != EINTR) return lastError();
    return ftruncate(file, end) == 0 && fsync(file) == 0 ? std::error_code() : lastError();
}

// A full disk leaves the file as it was.
std::error_code writeInPlace(const std::string& path, const std::string& written) {
    const int file = open(path.c_str(), O_RDWR | O_CLOEXEC | O_NONBLOCK | O_NOFOLLOW);
    if (file < 0) return lastError();
    const int next = open(written.c_str(), O_RDONLY | O_CLOEXEC),
              former = memfd_create("former contents", MFD_CLOEXEC);
    std::error_code failure = copyInto(former, file);
    if (!failure) {
        failure = copyInto(file, next);
        if (failure) copyInto(file, former);
    }
    for (int opened : {file, next, former}) close(opened);
    return failure;
}

// The name of a temporary file before its number. Long names are cut, as the number and the "-journal" of a
// database follow.
std::string asideStart(const std::string& target) {
    constexpr std::size_t longestName = 255, longestEnd = sizeof ".~4294967295-journal" - 1;
    const std::size_t nameStart = target.rfind('/') + 1;
    std::size_t end = std::min(target.size(), nameStart + longestName - longestEnd);
    while (end < target.size() && (target[end] & 0xc0) == 0x80) end--;  // within a character
    return target.substr(0, end) + ".~";
}

// Creates and locks a temporary file beside the target. When another program has locked it first, the next
// one can be opened by nobody else until it is locked. On file systems without locks it is never removed by
// others.
int createAside(const std::string& target, mode_t mode, std::string& aside) {
    const std::string start = asideStart(target);
    constexpr int mostAttempts = 100;  // others may remove each
    std::random_device random;
    std::optional<mode_t> usualMode;
    for (int attempt = 0; attempt < mostAttempts; attempt++) {
        aside = start + std::to_string(random());
        int file =
            open(aside.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, usualMode ? S_IRUSR | S_IWUSR : mode);
        if (file < 0 && errno == EEXIST) continue;
        if (file < 0) return file;
        struct stat made {};
        const bool isTaken = flock(file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK,
                   isKnown = fstat(file, &made) == 0;
        if (!isTaken && (!isKnown || made.st_nlink > 0)) {
            if (usualMode) fchmod(file, *usualMode);
            return file;
        }
        if (!usualMode) usualMode = made.st_mode & 07777;
        unlink(aside.c_str());  // another program took it for one that was left
        close(file);
    }
    errno = EBUSY;
    return -1;
}

// Extended attributes with the tags, comments and stars that a user has given a file.
bool isNote(std::string_view name) {
    return name.starts_with("user.xdg.") || name == "user.baloo.rating";
}

void takeNotes(int newFile, const std::string& oldPath) {
    std::string names(XATTR_LIST_MAX, '\0'), value(XATTR_SIZE_MAX, '\0');
    const ssize_t length = listxattr(oldPath.c_str(), names.data(), names.size());
    names.resize(static_cast<std::size_t>(std::max<ssize_t>(length, 0)));
    for (const char* name = names.c_str(); *name; name += std::strlen(name) + 1) {
        if (!isNote(name)) continue;
        const ssize_t size = getxattr(oldPath.c_str(), name, value.data(), value.size());
        if (size >= 0) fsetxattr(newFile, name, value.data(), static_cast<std::size_t>(size), 0);
    }
}

// Null: there is no room for it.
std::unique_ptr<platform::PrivateFolder> newPrivateFolder() try {
    return std::make_unique<platform::PrivateFolder>();
} catch (const std::system_error& error) {
    errno = error.code().value();
    return nullptr;
}

void removeAside(const std::string& aside) {
    unlink(aside.c_str());
    unlink((aside + "-journal").c_str());  // of a database
}

// Holds the lock while it removes the file, as a program that has just created it could take it in between.
void removeUnlessLocked(const std::string& aside) {
    int file = open(aside.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK | O_NOFOLLOW);
    if (file < 0) return;
    struct stat status {};
    const bool isFile = fstat(file, &status) == 0 && S_ISREG(status.st_mode);
    if (isFile && flock(file, LOCK_EX | LOCK_NB) == 0) removeAside(aside);
    close(file);
}

void removeAsideOf(const std::string& file) {
    const fs::path start = asideStart(platform::absolutePath(file));
    const std::string beginning = start.filename();
    std::error_code failure;
    for (fs::directory_iterator entry(start.parent_path(), failure), end; entry != end;
         entry.increment(failure)) {
        const std::string name = entry->path().filename();
        bool isAside = name.starts_with(beginning) && name.size() > beginning.size() &&
                       name.find_first_not_of("0123456789", beginning.size()) == name.npos;
        if (isAside) removeUnlessLocked(entry->path());
    }
}

}  // namespace

platform::FileReplacement::FileReplacement(const std::string& path, Replacing replacing)
    : target(replacing == Replacing::links ? path : platform::realPath(path)) {
    struct stat old {};
    const bool exists = lstat(target.c_str(), &old) == 0, isFile = exists && S_ISREG(old.st_mode);
    if (isFile && !mayReplaceFile(target)) failure = lastError();
    if (exists && !isFile && replacing != Replacing::links)  // a device, for instance
        failure =
            std::make_error_code(S_ISDIR(old.st_mode) ? std::errc::is_a_directory : std::errc::not_supported);
    if (failure) return;
    removeAsideOf(target);
    std::unique_lock beginning(unfinished.lock);
    constexpr mode_t ofOwner = S_IRUSR | S_IWUSR,
                     ofNewFiles = ofOwner | S_IRGRP | S_IWGRP | S_IROTH | S_IWOTH;
    const bool isPrivate = replacing == Replacing::forOwner;
    lock = createAside(target, isFile || isPrivate ? ofOwner : ofNewFiles, aside);
    const bool isFolderProtected = lock < 0 && (errno == EACCES || errno == EROFS);
    const bool keepsNames = replacing == Replacing::allNames;
    const bool mayKeepFile = isFile && (replacing == Replacing::usual || keepsNames);
    isForOldFile = mayKeepFile && (isFolderProtected || (keepsNames && old.st_nlink > 1));
    if (isFolderProtected && mayKeepFile && (elsewhere = newPrivateFolder()))
        lock = createAside(elsewhere->Path() + '/' + fs::path(target).filename().native(), ofOwner, aside);
    if (lock < 0) {
        failure = lastError();
        aside.clear();
        return;
    }
    unfinished.paths.insert(aside);
    beginning.unlock();
    if (!isFile || isPrivate || isForOldFile) return;
    takeNotes(lock, target);
    failure = takePermissions(lock, target, old);
}

platform::FileReplacement::~FileReplacement() {
    if (aside.empty()) return;
    unlink(aside.c_str());
    Forget();
}

void platform::FileReplacement::Forget() {
    close(std::exchange(lock, -1));
    std::scoped_lock guard(unfinished.lock);
    unfinished.paths.erase(aside);
    aside.clear();
}

void platform::removeLeftBehind(const std::string& path) {
    removeAsideOf(platform::realPath(path));
}

void platform::removeUnfinishedFiles() {
    unfinished.lock.lock();  // never unlocked
    for (const std::string& file : unfinished.paths) removeAside(file);
}

std::error_code platform::FileReplacement::Write(std::string_view contents) const {
    return aside.empty() ? failure : writeAll(lock, contents);
}

std::error_code platform::FileReplacement::Commit(const std::function<void()>& lastCheck) {
    if (!failure) failure = flush(aside, O_RDONLY);
    std::optional<FileLock> fileLock;
    if (!failure && (lastCheck || isForOldFile)) fileLock.emplace(target, FileLock::writing);
    if (!failure && lastCheck) lastCheck();
    if (std::error_code failed = CommitUnflushed()) return failed;
    // The file is replaced, even where its folder can't be flushed.
    flush(fs::path(target).parent_path().native(), O_RDONLY | O_DIRECTORY);
    return {};
}

std::error_code platform::FileReplacement::CommitUnflushed() {
    if (failure) return failure;
    if (isForOldFile) {
        std::scoped_lock wholeFile(unfinished.lock);  // removeUnfinishedFiles waits for the end
        failure = writeInPlace(target, aside);
        return failure;
    }
    if (rename(aside.c_str(), target.c_str()) != 0) return lastError();
    Forget();
    return {};
}

bool platform::mayReplaceFile(const std::string& path) {
    return access(path.c_str(), W_OK) == 0;
}

std::error_code platform::replaceFile(const std::string& path, std::string_view contents) {
    FileReplacement replacement(path);
    std::error_code failure = replacement.Write(contents);
    return failure ? failure : replacement.Commit();
}

std::string platform::whyNotSaved(const std::error_code& failure) {
    if (failure == std::errc::no_space_on_device || failure == std::errc::file_too_large)
        return "the disk is full. Make room or take another one";
    if (failure == std::errc::permission_denied || failure == std::errc::operation_not_permitted)
        return "its folder doesn't let you replace it. Save it in another one";
    // A FAT file system takes no name with ":" or "?".
    if (failure == std::errc::no_such_file_or_directory || failure == std::errc::not_a_directory ||
        failure == std::errc::invalid_argument)
        return "its folder is gone, or takes no file of this name. Choose another one";
    return failure.message();
}
