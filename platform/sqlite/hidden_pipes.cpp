/*
 * Replaces two system calls of SQLite's default VFS with versions that answer ENOENT for a named
 * pipe, so that looking for a file and opening it give the same result. The exchange happens once
 * in the process, at the first call.
 */
#include "platform/sqlite/hidden_pipes.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

static int statFile(const char* path, struct stat* status) {
    int result = stat(path, status);
    if (result != 0 || !S_ISFIFO(status->st_mode)) return result;
    errno = ENOENT;
    return -1;
}

// A file that another program has leased is waited for, as that gives it back soon.
static int openFile(const char* path, int flags, int mode) {
    struct stat status;
    // Without O_NONBLOCK, opening a pipe would wait here for its other end, before fstat can tell
    // what it is.
    int file = open(path, flags | O_NONBLOCK, mode);
    if (file < 0 && errno == EWOULDBLOCK && statFile(path, &status) == 0) return open(path, flags, mode);
    if (file < 0 || fstat(file, &status) != 0 || !S_ISFIFO(status.st_mode)) return file;
    close(file);
    errno = ENOENT;
    return -1;
}

void platform::hidePipesFromSqlite() {
    [[maybe_unused]] static const bool isDone = [] {
        sqlite3_vfs* files = sqlite3_vfs_find(nullptr);
        files->xSetSystemCall(files, "stat", reinterpret_cast<sqlite3_syscall_ptr>(&statFile));
        files->xSetSystemCall(files, "open", reinterpret_cast<sqlite3_syscall_ptr>(&openFile));
        return true;
    }();
}
