/*
 * Opens files and applies sharing modes and region locks among the open files of this process.
 * Open has Share enter the file in a common list, where device and inode number tell which entries
 * are the same file. Reads and writes at a position look there for locks of the others, then
 * repeat the system call until all is moved or nothing more comes. Streams get a single call and
 * no lock check. Close takes the file and its locks off the list.
 */
#include "platform/shared_file.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <poll.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <sys/uio.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <csignal>
#include <filesystem>
#include <mutex>
#include <utility>

namespace platform {

namespace {

// Guards the list and also the locks of each file in it, which other threads walk through.
std::mutex openFilesMutex;
std::vector<SharedFile*> openFiles;
// The regions locked in all open files together. While it is 0, reading and writing needn't take
// the mutex.
std::atomic<int> lockCount{0};

// With O_NONBLOCK, as opening a FIFO blocks until its other end is open. Only a file that another program has
// leased (F_SETLEASE) is waited for.
int openWithoutWaiting(const std::string& path, FileAccess access, FileCreation creation) {
    constexpr mode_t everyone = S_IRUSR | S_IWUSR | S_IRGRP | S_IWGRP | S_IROTH | S_IWOTH;
    int flags = O_CLOEXEC | O_NOCTTY | (creation == FileCreation::never ? 0 : O_CREAT);
    switch (access) {
        case FileAccess::read: flags |= O_RDONLY; break;
        case FileAccess::write: flags |= O_WRONLY; break;
        case FileAccess::readWrite: flags |= O_RDWR; break;
    }
    int file = open(path.c_str(), flags | O_NONBLOCK, everyone);
    return file < 0 && errno == EWOULDBLOCK ? open(path.c_str(), flags, everyone) : file;
}

std::errc openError(const std::string& path) {
    // Read first, as the calls below may change errno.
    auto error = static_cast<std::errc>(errno);
    if (error != std::errc::no_such_file_or_directory) return error;
    std::filesystem::path folder = std::filesystem::path(path).parent_path();
    std::error_code ignored;
    // A bare file name has an empty parent, the current folder, which isn't looked up.
    bool hasFolder = folder.empty() || std::filesystem::is_directory(folder, ignored);
    return hasFolder ? error : std::errc::not_a_directory;
}

}  // namespace

std::errc SharedFile::Open(const std::string& path, FileAccess wanted, Sharing allowed,
                           FileCreation creation) {
    Close();
    std::error_code ignored;
    // The descriptor may then read as well, but Share still gets the access that was asked for, so
    // the sharing rules see a writer only. If reading isn't permitted, the file is opened again
    // below as wanted.
    const bool goesOn = wanted == FileAccess::write && creation == FileCreation::whenMissing;
    // A FIFO would get this process as its reader.
    if (goesOn && std::filesystem::is_regular_file(path, ignored))
        file = openWithoutWaiting(path, FileAccess::readWrite, creation);
    if (file < 0) file = openWithoutWaiting(path, wanted, creation);
    if (file < 0) return openError(path);
    std::errc error = Share(wanted, allowed);
    // An empty file isn't truncated, as some file systems (ext4) write truncated ones to the disk at once.
    bool isToEmpty = error == std::errc{} && creation == FileCreation::alwaysEmpty && sizeWhenOpened != 0;
    // Emptied only after Share has agreed. O_TRUNC would empty a file that another open one
    // protects. EINVAL comes from what has no length to cut, and is no failure.
    bool failed = isToEmpty && ftruncate(file, 0) != 0;
    if (failed && errno != EINVAL) error = static_cast<std::errc>(errno);
    if (error != std::errc{}) Close();
    return error;
}

// Joins the open files unless one of them or the file itself forbids it.
std::errc SharedFile::Share(FileAccess wanted, Sharing allowed) {
    struct stat status;
    if (fstat(file, &status) != 0) return static_cast<std::errc>(errno);
    bool reads = wanted != FileAccess::write;
    bool writes = wanted != FileAccess::read;
    // A folder can be opened for reading, so it is refused here. The owner's write bit is checked
    // because root can open a file for writing without it.
    if (S_ISDIR(status.st_mode) || (writes && !(status.st_mode & S_IWUSR)))
        return std::errc::permission_denied;
    stream = S_ISFIFO(status.st_mode) || S_ISCHR(status.st_mode) || S_ISSOCK(status.st_mode);
    device = status.st_dev;
    number = status.st_ino;
    sizeWhenOpened = status.st_size;
    access = wanted;
    sharing = allowed;
    std::lock_guard guard(openFilesMutex);
    wasOpenedTwice = false;
    for (SharedFile* other : openFiles) {
        if (other->device != device || other->number != number) continue;
        // Both are marked, even if the new one is refused below.
        wasOpenedTwice = other->wasOpenedTwice = true;
        bool otherReads = other->access != FileAccess::write;
        bool otherWrites = other->access != FileAccess::read;
        // Both sides have to agree. If the other one reads and doesn't share writing, a writer is
        // refused, and so is a newcomer that doesn't share reading.
        bool forbidden = (reads && !other->sharing.read) || (writes && !other->sharing.write) ||
                         (otherReads && !sharing.read) || (otherWrites && !sharing.write);
        if (forbidden) return std::errc::permission_denied;
    }
    // Reached only without a conflict, so a refused file never gets into the list.
    openFiles.push_back(this);
    return {};
}

bool SharedFile::Close() {
    if (file < 0) return true;
    {
        std::lock_guard guard(openFilesMutex);
        std::erase(openFiles, this);
        // The count has to fall with the locks, or IsLockedByOthers would go on taking the mutex
        // for nothing.
        lockCount -= static_cast<int>(locks.size());
        locks.clear();
    }
    // The handle is reset before the result is known, so a second Close does nothing. Linux frees
    // the descriptor even when close fails, and trying again could close another file.
    return ::close(std::exchange(file, -1)) == 0;
}

bool SharedFile::IsSameAs(const std::string& path) const {
    struct stat status;
    // stat follows symbolic links, so links to the file match as well.
    return stat(path.c_str(), &status) == 0 && status.st_dev == device && status.st_ino == number;
}

std::int64_t SharedFile::Size() const {
    struct stat status;
    return fstat(file, &status) == 0 ? status.st_size : -1;
}

bool SharedFile::HasRoomUntil(std::int64_t end) const {
    constexpr std::uint64_t ample = 64 * 1024 * 1024;
    rlimit greatest;
    struct statvfs disk;
    // The 64 MiB have to be free whatever the end is: with blocks of 4096 bytes, that takes 16384
    // of them.
    return getrlimit(RLIMIT_FSIZE, &greatest) == 0 && greatest.rlim_cur >= static_cast<rlim_t>(end) &&
           fstatvfs(file, &disk) == 0 && std::uint64_t{disk.f_bavail} * disk.f_frsize >= ample;
}

// ---- Reading and writing

// One call may transfer less than the file could.
template <typename Move, typename Byte>
static SharedFile::Transfer transferAll(Move move, int file, Byte* bytes, std::size_t count,
                                        std::int64_t position) {
    SharedFile::Transfer transfer;
    while (transfer.count < count) {
        // If 4 of 10 bytes are moved, the next call asks for 6 at position + 4.
        auto offset = static_cast<off_t>(position + static_cast<std::int64_t>(transfer.count));
        ssize_t moved = move(file, bytes + transfer.count, count - transfer.count, offset);
        if (moved < 0 && errno == EINTR) continue;
        if (moved < 0) transfer.error = static_cast<std::errc>(errno);
        // 0 is the end of the file and leaves a short count without an error. After a failure, the
        // count still tells what was moved before it.
        if (moved <= 0) break;
        transfer.count += static_cast<std::size_t>(moved);
    }
    return transfer;
}

SharedFile::Transfer SharedFile::Read(std::int64_t position, void* buffer, std::size_t count) const {
    if (IsLockedByOthers({position, static_cast<std::int64_t>(count)}))
        return {0, std::errc::permission_denied};
    return transferAll(pread, file, static_cast<char*>(buffer), count, position);
}

SharedFile::Transfer SharedFile::Write(std::int64_t position, const void* bytes, std::size_t count) const {
    if (IsLockedByOthers({position, static_cast<std::int64_t>(count)}))
        return {0, std::errc::permission_denied};
    return transferAll(pwrite, file, static_cast<const char*>(bytes), count, position);
}

SharedFile::Transfer SharedFile::Append(const void* bytes, std::size_t count) const {
    // The count is checked first to spare the call for the size, which serves only to place the
    // region.
    if (lockCount != 0 && IsLockedByOthers({Size(), static_cast<std::int64_t>(count)}))
        return {0, std::errc::permission_denied};
    auto append = [](int target, const char* from, std::size_t size, off_t) {
        const iovec part{const_cast<char*>(from), size};
        // RWF_APPEND has the kernel find the end as it writes, so the offset has no effect and
        // another program's growth isn't overwritten.
        return pwritev2(target, &part, 1, 0, RWF_APPEND);
    };
    Transfer done = transferAll(append, file, static_cast<const char*>(bytes), count, 0);
    const bool canAppend = done.error != std::errc::operation_not_supported;  // by the file system
    return canAppend ? done : Write(Size(), bytes, count);
}

// ---- Streams

// Whether a FIFO has no input since its first writer hasn't come yet.
static bool awaitsWriter(int file) {
    struct statfs system;
    // An unnamed pipe had its writer from the beginning, so 0 bytes are its end. For a FIFO, poll
    // reports a hang-up once a writer has come and gone, and nothing before the first one.
    if (fstatfs(file, &system) != 0 || system.f_type == PIPEFS_MAGIC) return false;
    struct stat status;
    pollfd state{file, POLLIN, 0};
    return fstat(file, &status) == 0 && S_ISFIFO(status.st_mode) && poll(&state, 1, 0) == 0;
}

SharedFile::Transfer SharedFile::ReadNext(void* buffer, std::size_t count) const {
    ssize_t got = ::read(file, buffer, count);
    if (got > 0) return {static_cast<std::size_t>(got), {}};
    if (got == 0 && !awaitsWriter(file)) return {};
    // After 0 bytes errno is left from some earlier call, so it mustn't decide here.
    bool isAgain = got == 0 || errno == EINTR || errno == EAGAIN;
    return {0, isAgain ? std::errc::operation_would_block : static_cast<std::errc>(errno)};
}

namespace {

// Blocks SIGPIPE, which would end the process when nobody reads a pipe.
class NoPipeSignal {
public:
    NoPipeSignal() {
        sigemptyset(&signals);
        sigaddset(&signals, SIGPIPE);
        pthread_sigmask(SIG_BLOCK, &signals, &before);
    }
    ~NoPipeSignal() {
        constexpr timespec now{};
        // Takes away the signal that the write may have raised, before unblocking would deliver
        // it. If the caller had blocked it already, it stays pending for the caller.
        if (!sigismember(&before, SIGPIPE)) sigtimedwait(&signals, nullptr, &now);
        pthread_sigmask(SIG_SETMASK, &before, nullptr);
    }
    NoPipeSignal(const NoPipeSignal&) = delete;
    NoPipeSignal& operator=(const NoPipeSignal&) = delete;

private:
    sigset_t signals, before;
};

}  // namespace

SharedFile::Transfer SharedFile::WriteNext(const void* bytes, std::size_t count) const {
    // Its destructor runs after the result is made, so it can't disturb the errno read below.
    NoPipeSignal guard;
    ssize_t done = ::write(file, bytes, count);
    if (done >= 0) return {static_cast<std::size_t>(done), {}};
    bool isAgain = errno == EINTR || errno == EAGAIN;
    return {0, isAgain ? std::errc::operation_would_block : static_cast<std::errc>(errno)};
}

void waitForStream(int handle, FileAccess access, int milliseconds) {
    pollfd state{handle, static_cast<short>(access == FileAccess::read ? POLLIN : POLLOUT), 0};
    // Also returns early on a signal or a hang-up, so the caller has to try the transfer to learn
    // more. A negative time waits without limit.
    poll(&state, 1, milliseconds);
}

// ---- Locks

bool SharedFile::LocksRegion(const Region& region) const {
    // The caller has to hold openFilesMutex. Regions that only touch, such as 0 to 10 and 10 to
    // 20, don't overlap.
    return std::any_of(locks.begin(), locks.end(), [&](const Region& lock) { return lock.Overlaps(region); });
}

bool SharedFile::IsLockedByOthers(const Region& region) const {
    if (lockCount == 0) return false;
    std::lock_guard guard(openFilesMutex);
    return std::any_of(openFiles.begin(), openFiles.end(), [&](const SharedFile* other) {
        return other != this && other->device == device && other->number == number &&
               other->LocksRegion(region);
    });
}

std::errc SharedFile::Lock(std::int64_t start, std::int64_t length) {
    std::lock_guard guard(openFilesMutex);
    Region region{start, length};
    for (const SharedFile* other : openFiles) {
        bool isSame = other->device == device && other->number == number;
        // Unlike for reading and writing, this file's own locks count too: it can't lock an
        // overlapping region twice.
        if (isSame && other->LocksRegion(region)) return std::errc::permission_denied;
    }
    locks.push_back(region);
    lockCount++;
    return {};
}

std::errc SharedFile::Unlock(std::int64_t start, std::int64_t length) {
    std::lock_guard guard(openFilesMutex);
    // Start and length both have to match: after Lock(0, 10), Unlock(0, 5) is refused and the lock
    // stays.
    auto lock = std::find(locks.begin(), locks.end(), Region{start, length});
    if (lock == locks.end()) return std::errc::permission_denied;
    locks.erase(lock);
    lockCount--;
    return {};
}

}  // namespace platform
