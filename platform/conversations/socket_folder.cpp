/*
 * Finds or makes a folder closed to other users, and lists, names, connects to and listens at Unix
 * sockets in it. The file name of a socket begins with a start made from the application, followed
 * by the process number and a count, so a client can list candidates by that start alone. Two
 * checks keep other users out: owner and mode of the folder before it is used, and the user at the
 * far end after connecting.
 */
#include "platform/conversations/socket_folder.h"

#include <fcntl.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <system_error>

#include "platform/character_kinds.h"
#include "platform/files.h"
#include "platform/settings.h"

namespace platform {

namespace {

bool isOwnFolder(const std::string& path, mode_t forbidden) {
    // lstat() doesn't follow a symbolic link, so a link that somebody put under this name fails
    // S_ISDIR, wherever it leads.
    struct stat status;
    return lstat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == geteuid() &&
           (status.st_mode & forbidden) == 0;
}

// XDG_RUNTIME_DIR is used only if it belongs to this user, as `su` may keep that of another one. In the
// folder for temporary files, anybody can have taken the name, so there is a second choice.
std::vector<std::string> possibleFolders() {
    const char* runtime = std::getenv("XDG_RUNTIME_DIR");
    if (runtime && *runtime == '/' && isOwnFolder(runtime, 0)) return {std::string(runtime) + "/orx"};
    std::error_code none;
    return {std::filesystem::temp_directory_path(none) / ("orx-" + std::to_string(geteuid())),
            settingsFolder() + "/conversations"};
}

// The same for names that differ in letter case. Others may share it too, as the server compares the whole
// name.
std::string fileNameStart(const std::string& application) {
    // "My App" gives "my_app.". The point ends the start, so that "phone." doesn't match the
    // sockets of "phonebook.". The limit leaves room in the short path that a socket address can
    // hold.
    constexpr size_t longest = 40;
    std::string name = application.substr(0, longest);
    for (char& c : name) {
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c - 'A' + 'a');
        if (!isLetterOrDigit(c)) c = '_';
    }
    return name + '.';
}

bool fillAddress(sockaddr_un& address, const std::string& path) {
    address = {};
    address.sun_family = AF_UNIX;
    // The path must fit with its final zero: Linux has 108 bytes here, so 107 characters are the
    // most.
    if (path.size() >= sizeof address.sun_path) {
        errno = ENAMETOOLONG;
        return false;
    }
    std::memcpy(address.sun_path, path.c_str(), path.size() + 1);
    return true;
}

int newSocket() {
    // SOCK_SEQPACKET keeps the bounds of each message. As the socket doesn't block, connecting to
    // a server whose queue is full fails at once instead of waiting.
    return socket(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
}

int closedForError(int file) {
    // close() may change `errno`, which callers read for the first failure.
    int error = errno;
    close(file);
    errno = error;
    return -1;
}

}  // namespace

std::string socketFolder() {
    for (const std::string& folder : possibleFolders()) {
        // mkdir() makes only the last folder of a path, so the one around it has to exist first.
        if (folder.starts_with(settingsFolder())) createSettingsFolder();
        // The result isn't needed: the folder usually exists already, and the check that follows
        // decides in either case.
        mkdir(folder.c_str(), S_IRWXU);
        if (isOwnFolder(folder, S_IRWXG | S_IRWXO)) return folder;
    }
    return "";
}

std::string whyNoSocketFolder() {
    std::string names;
    for (const std::string& folder : possibleFolders()) names += (names.empty() ? "" : " and ") + folder;
    return names +
           " can't be made, or others may enter there. Remove what has this name, or name a folder of your "
           "own in XDG_RUNTIME_DIR";
}

std::vector<std::string> serverSockets(const std::string& application) {
    std::vector<std::string> paths;
    std::string folder = socketFolder();
    if (folder.empty()) return paths;
    std::string start = fileNameStart(application);
    for (const std::string& name : namesIn(folder))
        if (name.starts_with(start)) paths.push_back(folder + '/' + name);
    return paths;
}

std::string newServerSocket(const std::string& application) {
    static std::atomic<int> count = 0;
    return socketFolder() + '/' + fileNameStart(application) + std::to_string(getpid()) + '.' +
           std::to_string(++count);
}

int connectToSocket(const std::string& path) {
    sockaddr_un address;
    int file = fillAddress(address, path) ? newSocket() : -1;
    if (file < 0) return -1;
    if (connect(file, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0 && isPartnerSameUser(file))
        return file;
    if (errno == ECONNREFUSED) unlink(path.c_str());
    return closedForError(file);
}

// The socket is renamed once it listens, as clients remove those at which nobody does.
int listenAtSocket(const std::string& path) {
    std::string hidden = path;
    // "/f/app.7.1" is bound as "/f/.app.7.1", which a search for "app." passes over until the
    // rename.
    hidden.insert(hidden.rfind('/') + 1, ".");
    // bind() fails if the name exists, as it may when an ended process had the same number.
    unlink(hidden.c_str());
    sockaddr_un address;
    int file = fillAddress(address, hidden) ? newSocket() : -1;
    if (file < 0) return -1;
    if (bind(file, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0 &&
        listen(file, SOMAXCONN) == 0 && rename(hidden.c_str(), path.c_str()) == 0)
        return file;
    return closedForError(file);
}

bool isPartnerSameUser(int socket) {
    ucred partner{};
    socklen_t size = sizeof partner;
    return getsockopt(socket, SOL_SOCKET, SO_PEERCRED, &partner, &size) == 0 && partner.uid == geteuid();
}

}  // namespace platform
