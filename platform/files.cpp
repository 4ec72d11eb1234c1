/*
 * Wraps the system's file calls: status queries, path resolution, reading whole files, renaming,
 * and transfers by descriptor. absolutePath is the base on which realPath, fileAddress and the
 * checks of parent folders build. A whole file is read through openFile, readFile and closeFile,
 * and reading and writing share one loop that hides short transfers. Nothing is kept between
 * calls, and a descriptor belongs to the caller until closeFile.
 */
#include "platform/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <utility>

namespace platform {

namespace {

constexpr mode_t ownerWrites = S_IWUSR;
constexpr mode_t everyoneReads = S_IRUSR | S_IRGRP | S_IROTH;
constexpr mode_t everyoneWrites = S_IWUSR | S_IWGRP | S_IWOTH;

int nativeAccess(FileAccess access) {
    if (access == FileAccess::readWrite) return O_RDWR;
    return access == FileAccess::read ? O_RDONLY : O_WRONLY;
}

// One call may transfer less than the file could.
template <typename Transfer, typename Byte>
std::int64_t transferAll(Transfer transfer, int file, Byte* bytes, std::size_t count) {
    std::size_t done = 0;
    while (done < count) {
        ssize_t moved = transfer(file, bytes + done, count - done);
        // A signal came before anything was moved, so the same part is tried again.
        if (moved < 0 && errno == EINTR) continue;
        if (moved < 0) return -1;
        // For a read this is the end of the file. Going on would loop for ever.
        if (moved == 0) break;
        done += static_cast<std::size_t>(moved);
    }
    return static_cast<std::int64_t>(done);
}

}  // namespace

std::optional<FileStatus> fileStatus(const std::string& path) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0) return {};
    return FileStatus{S_ISDIR(status.st_mode), !(status.st_mode & ownerWrites),
                      static_cast<std::uint64_t>(status.st_size), status.st_mtime};
}

bool isPipe(const std::string& path) {
    struct stat status;
    return stat(path.c_str(), &status) == 0 && S_ISFIFO(status.st_mode);
}

bool isLaidByStranger(const std::string& path) {
    struct stat folder, file, link;
    // A bare name such as "a.txt" has an empty parent until it is made absolute.
    const std::string parent = std::filesystem::path(absolutePath(path)).parent_path();
    if (stat(parent.c_str(), &folder) != 0 || !(folder.st_mode & S_IWOTH)) return false;
    auto isStranger = [](uid_t owner) { return owner != geteuid() && owner != 0; };
    // lstat looks at a link itself and stat at its target, and both owners count. What can't be
    // examined, such as the target of a dangling link, is taken for a stranger's.
    return lstat(path.c_str(), &link) != 0 || isStranger(link.st_uid) || stat(path.c_str(), &file) != 0 ||
           isStranger(file.st_uid);
}

std::vector<std::string> namesIn(const std::string& folder) {
    std::vector<std::string> names;
    // With an error code the iterator doesn't throw: a folder that can't be read gives an empty
    // list.
    std::error_code error;
    for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        names.push_back(entry->path().filename());
    }
    return names;
}

// The folder that ".." means: behind a symbolic link, that above its target. Empty: the target is missing.
static std::filesystem::path folderAbove(std::filesystem::path folder) {
    std::error_code error;
    // On failure canonical gives an empty path, whose parent is empty too. absolutePath takes that
    // as the sign to give up.
    if (std::filesystem::is_symlink(folder, error)) folder = std::filesystem::canonical(folder, error);
    return folder.parent_path();
}

std::string absolutePath(const std::string& path) {
    std::error_code error;
    const std::filesystem::path given = std::filesystem::absolute(path, error);
    if (error) return path;
    // Without ".." no link can change the meaning, so the text is tidied without asking the disk.
    if (path.find("..") == std::string::npos) return given.lexically_normal();
    std::filesystem::path absolute;
    // Where /a/link points to /x/y, "/a/link/../b" grows to /a/link, ".." turns that into /x, and
    // the result is /x/b. Tidying the text alone would give /a/b.
    for (const std::filesystem::path& part : given) {
        if (part != ".") absolute = part == ".." ? folderAbove(absolute) : absolute / part;
        if (absolute.empty()) return given;
    }
    return absolute;
}

std::string fileAddress(const std::string& path, const std::string& parameters) {
    std::string address = "file:";
    for (char c : absolutePath(path)) {
        // These characters would start an escape, the parameters or a fragment. With "mode=ro",
        // "/a#1" becomes "file:/a%231?mode=ro".
        switch (c) {
            case '%': address += "%25"; break;
            case '?': address += "%3f"; break;
            case '#': address += "%23"; break;
            default: address += c;
        }
    }
    return address + '?' + parameters;
}

std::string realPath(const std::string& path) {
    constexpr int mostLinks = 40;  // as many as the system follows
    const std::filesystem::path absolute = absolutePath(path);
    std::filesystem::path real = absolute;
    std::error_code error;
    for (int i = 0; i < mostLinks && !error; i++) {
        // This resolves only what exists, so a link to a missing file is still there at the end of
        // the path. read_symlink then follows it by one step, and the next round resolves the
        // target.
        real = std::filesystem::weakly_canonical(real, error);
        std::error_code isNoLink;  // to a file that isn't there yet
        const std::filesystem::path target = std::filesystem::read_symlink(real, isNoLink);
        if (!error && isNoLink) return real;
        // A relative target counts from the link's folder. An absolute one replaces the whole path
        // when joined.
        real = real.parent_path() / target;
    }
    // Reached after an error or too many links: the links then stay in the path.
    return absolute.lexically_normal();
}

std::optional<std::string> readWholeFile(const std::string& path) {
    int file = openFile(path, FileAccess::read);
    if (file < 0) return {};
    std::string content;
    std::int64_t count = 0;
    do {
        constexpr std::size_t block = 65536;
        std::size_t before = content.size();
        // The text grows by a block and is cut back to what arrived. A count of -1 must not become
        // a huge size there, hence the maximum with 0.
        content.resize(before + block);
        count = readFile(file, content.data() + before, block);
        content.resize(before + static_cast<std::size_t>(std::max<std::int64_t>(count, 0)));
    } while (count > 0 && content.size() <= largestWholeFile);
    closeFile(file);
    // Exactly largestWholeFile bytes are still accepted: the loop reads once more, gets 0 and
    // ends.
    return count < 0 || content.size() > largestWholeFile ? std::nullopt : std::optional(std::move(content));
}

std::optional<std::string> readFileIfAny(const std::string& path) {
    std::optional<std::string> content = readWholeFile(path);
    std::error_code error;
    // A status that can't be found out, as behind a folder without access, isn't not_found, so the
    // result stays nothing.
    bool isMissing = std::filesystem::status(path, error).type() == std::filesystem::file_type::not_found;
    return !content && isMissing ? std::string() : content;
}

std::errc renameFile(const std::string& from, const std::string& to) {
    constexpr int here = AT_FDCWD;
    // With RENAME_NOREPLACE the system itself refuses an existing name, leaving no gap between a
    // check and the renaming.
    if (renameat2(here, from.c_str(), here, to.c_str(), RENAME_NOREPLACE) == 0) return {};
    // Some file systems lack RENAME_NOREPLACE.
    if (errno == EINVAL && fileStatus(to)) return std::errc::file_exists;
    if (errno == EINVAL && rename(from.c_str(), to.c_str()) == 0) return {};
    auto error = static_cast<std::errc>(errno);
    if (error != std::errc::no_such_file_or_directory) return error;
    bool oldFolderExists = fileStatus(std::filesystem::path(absolutePath(from)).parent_path()).has_value();
    return fileStatus(from) || !oldFolderExists ? std::errc::not_a_directory : error;
}

bool isWritable(const std::string& path) {
    std::optional<FileStatus> status = fileStatus(path);
    // access alone would let root pass, so the owner's write bit is asked as well.
    return status && !status->isReadOnly && access(path.c_str(), W_OK) == 0;
}

// Checks the file by a descriptor that doesn't open it, as opening a FIFO blocks.
int openFile(const std::string& path, FileAccess access) {
    int place = open(path.c_str(), O_PATH | O_CLOEXEC), file = -1;
    struct stat status;
    if (place >= 0 && fstat(place, &status) == 0) {
        const bool isReadOnly = !(status.st_mode & ownerWrites), writes = access != FileAccess::read;
        // Opening by way of /proc/self/fd reaches the very file that was checked, even if the path
        // has come to mean another one since.
        if ((S_ISREG(status.st_mode) || (S_ISCHR(status.st_mode) && writes)) && !(isReadOnly && writes))
            file = open(("/proc/self/fd/" + std::to_string(place)).c_str(), nativeAccess(access) | O_CLOEXEC);
    }
    if (place >= 0) close(place);
    return file;
}

int createFile(const std::string& path, bool readOnly) {
    struct stat status;
    const bool exists = stat(path.c_str(), &status) == 0;
    const bool isFile = exists && (S_ISREG(status.st_mode) || S_ISCHR(status.st_mode));
    // A folder, a FIFO or a read-only file is turned down before O_TRUNC could empty anything.
    if (exists && !(isFile && status.st_mode & ownerWrites)) return -1;
    // The mode matters only for a new file, and the umask takes bits away: 0666 becomes 0644 with
    // 022. Even a new read-only file can be written through the descriptor returned here.
    mode_t mode = readOnly ? everyoneReads : everyoneReads | everyoneWrites;
    return open(path.c_str(), O_RDWR | O_CREAT | O_TRUNC | O_CLOEXEC, mode);
}

bool closeFile(int file) {
    return close(file) == 0;
}

std::int64_t seekFile(int file, std::int64_t offset, FileOrigin origin) {
    // Indexed by FileOrigin, so both must keep the same order.
    constexpr int nativeOrigins[] = {SEEK_SET, SEEK_CUR, SEEK_END};
    return lseek(file, offset, nativeOrigins[static_cast<int>(origin)]);
}

std::int64_t readFile(int file, void* buffer, std::size_t count) {
    return transferAll(read, file, static_cast<char*>(buffer), count);
}

std::int64_t writeFile(int file, const void* bytes, std::size_t count) {
    return transferAll(write, file, static_cast<const char*>(bytes), count);
}

}  // namespace platform
