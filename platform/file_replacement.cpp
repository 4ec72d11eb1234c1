#include "platform/file_replacement.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <mutex>
#include <random>
#include <set>
#include <utility>

#include "platform/files.h"

namespace fs = std::filesystem;

namespace platform {

// Files aside, for removeUnfinishedFiles.
struct __attribute__((visibility("default"))) UnfinishedFiles {
    std::mutex lock;
    std::set<std::string> paths;
};

// Inline and visible: the libraries of a process have this code each for itself, but share what it knows.
__attribute__((visibility("default"))) inline UnfinishedFiles unfinished;

}  // namespace platform

namespace {

using platform::unfinished;

std::error_code lastError() {
    return {errno, std::generic_category()};
}

// Links are kept: what they lead to is replaced.
std::string fileBehindLinks(const std::string& path) {
    std::error_code failure;
    fs::path file = fs::weakly_canonical(path, failure);
    return failure ? path : file.native();
}

std::error_code flush(const std::string& path, int flags) {
    int file = open(path.c_str(), flags | O_CLOEXEC);
    if (file < 0) return lastError();
    std::error_code failure;
    if (fsync(file) != 0) failure = lastError();
    if (close(file) != 0 && !failure) failure = lastError();
    return failure;
}

std::error_code writeAll(const std::string& path, std::string_view contents) {
    int file = open(path.c_str(), O_WRONLY | O_TRUNC | O_CLOEXEC);
    if (file < 0) return lastError();
    std::error_code failure;
    while (!contents.empty() && !failure) {
        ssize_t written = write(file, contents.data(), contents.size());
        if (written >= 0) {
            contents.remove_prefix(static_cast<std::size_t>(written));
        } else if (errno != EINTR) {
            failure = lastError();
        }
    }
    if (close(file) != 0 && !failure) failure = lastError();
    return failure;
}

constexpr const char* asideMark = ".~";  // between a file's name and a number

// Creates a file beside the target, with the permissions that new files get. Its lock tells that somebody is
// still writing it.
int createAside(const std::string& target, std::string& aside) {
    std::random_device random;
    for (;;) {
        aside = target + asideMark + std::to_string(random());
        int file = open(aside.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
        if (file < 0 && errno == EEXIST) continue;
        if (file < 0) return file;
        flock(file, LOCK_EX);
        struct stat made {};
        if (fstat(file, &made) != 0 || made.st_nlink > 0) return file;
        close(file);  // another program took it for left behind, just before the lock
    }
}

// Holds its lock until it is gone, as whoever has just created it could take the lock in between.
void removeUnlessLocked(const std::string& aside) {
    int file = open(aside.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return;
    if (flock(file, LOCK_EX | LOCK_NB) == 0) {
        unlink(aside.c_str());
        unlink((aside + "-journal").c_str());  // of a database
    }
    close(file);
}

}  // namespace

platform::FileReplacement::FileReplacement(const std::string& path) : target(fileBehindLinks(path)) {
    struct stat old {};
    bool replaces = stat(target.c_str(), &old) == 0;
    if (replaces && access(target.c_str(), W_OK) != 0) {
        failure = lastError();
        return;
    }
    removeLeftBehind(target);
    std::unique_lock beginning(unfinished.lock);
    lock = createAside(target, aside);
    if (lock < 0) {
        failure = lastError();
        aside.clear();
        return;
    }
    unfinished.paths.insert(aside);
    beginning.unlock();
    if (replaces && fchmod(lock, old.st_mode & 07777) != 0) failure = lastError();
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
    const fs::path target = absolutePath(fileBehindLinks(path));
    const std::string beginning = target.filename().native() + asideMark;
    std::error_code failure;
    for (fs::directory_iterator file(target.parent_path(), failure), end; file != end;
         file.increment(failure)) {
        const std::string name = file->path().filename();
        bool isAside = name.starts_with(beginning) && name.size() > beginning.size() &&
                       name.find_first_not_of("0123456789", beginning.size()) == name.npos;
        if (isAside) removeUnlessLocked(file->path());
    }
}

void platform::removeUnfinishedFiles() {
    unfinished.lock.lock();  // for ever
    for (const std::string& file : unfinished.paths) unlink(file.c_str());
}

std::error_code platform::FileReplacement::Write(std::string_view contents) const {
    return aside.empty() ? failure : writeAll(aside, contents);
}

std::error_code platform::FileReplacement::Commit() {
    if (!failure) failure = flush(aside, O_RDONLY);
    if (std::error_code failed = CommitUnflushed()) return failed;
    // The new file stands; a folder that can't be flushed only delays its name on the disk.
    flush(fs::path(target).parent_path().native(), O_RDONLY | O_DIRECTORY);
    return {};
}

std::error_code platform::FileReplacement::CommitUnflushed() {
    if (failure) return failure;
    if (rename(aside.c_str(), target.c_str()) != 0) return lastError();
    Forget();
    return {};
}

std::error_code platform::replaceFile(const std::string& path, std::string_view contents) {
    FileReplacement replacement(path);
    std::error_code failure = replacement.Write(contents);
    return failure ? failure : replacement.Commit();
}
