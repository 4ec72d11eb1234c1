#include "platform/file_replacement.h"

#include <fcntl.h>
#include <linux/limits.h>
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
#include <random>
#include <set>
#include <utility>

#include "platform/file_lock.h"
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

// Creates a temporary file in the folder.
int createIn(const fs::path& folder, mode_t mode, std::string& path) {
    std::random_device random;
    int file = -1;
    do {
        path = folder / (".~" + std::to_string(random()));
        file = open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    } while (file < 0 && errno == EEXIST);
    return file;
}

constexpr const char* accessList = "system.posix_acl_access";

// Extended attributes that a new file takes over: the access control list, as setfacl makes it, and the tags,
// comments and stars that a user has given the old one.
bool isKept(std::string_view name) {
    return name == accessList || name.starts_with("user.xdg.") || name == "user.baloo.rating";
}

void copyAttributes(int newFile, const std::string& oldPath) {
    std::string names(XATTR_LIST_MAX, '\0'), value(XATTR_SIZE_MAX, '\0');
    const ssize_t length = listxattr(oldPath.c_str(), names.data(), names.size());
    names.resize(static_cast<std::size_t>(std::max<ssize_t>(length, 0)));
    for (const char* name = names.c_str(); *name; name += std::strlen(name) + 1) {
        if (!isKept(name)) continue;
        const ssize_t size = getxattr(oldPath.c_str(), name, value.data(), value.size());
        if (size >= 0) fsetxattr(newFile, name, value.data(), static_cast<std::size_t>(size), 0);
    }
}

// Gives a new file the owner, group, permissions and attributes of the old one. False: this user can't give
// it the owner or the group. Then its own group gets no rights.
bool takeRights(int newFile, const std::string& oldPath, const struct stat& old) {
    const bool isOwned = fchown(newFile, old.st_uid, old.st_gid) == 0;
    fremovexattr(newFile, accessList);  // which it may have from its folder
    if (isOwned) copyAttributes(newFile, oldPath);
    fchmod(newFile, old.st_mode & (isOwned ? 07777 : S_IRWXU | S_IRWXO));
    return isOwned;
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

    std::unique_lock beginning(unfinished.lock);
    constexpr mode_t ofOwner = S_IRUSR | S_IWUSR,
                     ofNewFiles = ofOwner | S_IRGRP | S_IWGRP | S_IROTH | S_IWOTH;
    const bool isPrivate = replacing == Replacing::forOwner,
               mayKeepFile = isFile && replacing == Replacing::usual;
    file = createIn(fs::path(target).parent_path(), isFile || isPrivate ? ofOwner : ofNewFiles, aside);
    const bool isFolderProtected = file < 0 && (errno == EACCES || errno == EROFS);
    if (isFolderProtected && mayKeepFile && (elsewhere = newPrivateFolder()))
        file = createIn(elsewhere->Path(), ofOwner, aside);
    if (file < 0) {
        failure = lastError();
        aside.clear();
        return;
    }
    unfinished.paths.insert(aside);
    beginning.unlock();
    if (!isFile || isPrivate) return;
    const bool isAlike = !elsewhere && takeRights(file, target, old) && old.st_nlink == 1;
    overwrites = mayKeepFile && !isAlike;
}

platform::FileReplacement::~FileReplacement() {
    if (aside.empty()) return;
    removeAside(aside);
    Forget();
}

void platform::FileReplacement::Forget() {
    close(std::exchange(file, -1));
    std::scoped_lock guard(unfinished.lock);
    unfinished.paths.erase(aside);
    aside.clear();
}

void platform::removeUnfinishedFiles() {
    unfinished.lock.lock();  // never unlocked
    for (const std::string& path : unfinished.paths) removeAside(path);
}

std::error_code platform::FileReplacement::Write(std::string_view contents) const {
    return aside.empty() ? failure : writeAll(file, contents);
}

std::error_code platform::FileReplacement::Commit(const std::function<void()>& lastCheck) {
    if (!failure) failure = flush(aside, O_RDONLY);
    if (!failure && lastCheck) lastCheck();
    if (std::error_code failed = CommitUnflushed()) return failed;
    // The file is replaced, even where its folder can't be flushed.
    flush(fs::path(target).parent_path().native(), O_RDONLY | O_DIRECTORY);
    return {};
}

std::error_code platform::FileReplacement::CommitUnflushed() {
    if (failure) return failure;
    if (overwrites) {
        const FileLock lock(target, FileLock::writing);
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
