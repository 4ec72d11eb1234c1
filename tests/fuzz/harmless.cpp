// Macros made at random may name any file and program, and set the clock. These functions stand before those
// of the C library in the whole process: what would change something outside it is refused.

#include <dlfcn.h>
#include <fcntl.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/time.h>
#include <unistd.h>

#include <cerrno>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>

static int refuse() {
    errno = EPERM;
    return -1;
}

// The C++ library calls them too, and finds only what the program shows.
#pragma GCC visibility push(default)
extern "C" {

int open(const char* path, int flags, ...) {
    if (flags & (O_WRONLY | O_RDWR | O_CREAT | O_TRUNC)) return refuse();
    return openat(AT_FDCWD, path, flags);
}
int remove(const char*) noexcept {
    return refuse();
}
int rename(const char*, const char*) noexcept {
    return refuse();
}
int renameat2(int, const char*, int, const char*, unsigned) noexcept {
    return refuse();
}
int mkdir(const char*, mode_t) noexcept {
    return refuse();
}
int chmod(const char*, mode_t) noexcept {
    return refuse();
}
int fchmodat(int, const char*, mode_t, int) noexcept {
    return refuse();
}
int chdir(const char*) noexcept {
    return refuse();
}
int clock_settime(clockid_t, const timespec*) noexcept {
    return refuse();
}
int settimeofday(const timeval*, const struct timezone*) noexcept {
    return refuse();
}
int socket(int, int, int) noexcept {
    return refuse();
}
void* dlopen(const char*, int) noexcept {  // databases and automation servers
    return nullptr;
}
int posix_spawnp(pid_t*, const char*, const posix_spawn_file_actions_t*, const posix_spawnattr_t*,
                 char* const*, char* const*) {
    return EPERM;
}
}
#pragma GCC visibility pop

// Nothing runs where that fails: the user's own files are at stake.
static const bool refuses = [] {
    setenv("XDG_CONFIG_HOME", "/no such folder", 1);  // the user's settings name libraries to load
    std::error_code error;
    std::filesystem::current_path("/no such folder", error);
    if (error.value() == EPERM) return true;
    std::fputs("Macros made at random could change files here\n", stderr);
    std::abort();
}();
