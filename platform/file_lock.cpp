/*
 * Opens the file on a descriptor of its own and asks for the lock up to 100 times, 10 milliseconds
 * apart. The caller isn't told whether it was obtained.
 */
#include "platform/file_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <thread>

platform::FileLock::FileLock(const std::string& path, Work work)
    : file(open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK | O_NOFOLLOW)) {
    constexpr int attempts = 100;
    constexpr std::chrono::milliseconds pause{10};
    const int wanted = (work == reading ? LOCK_SH : LOCK_EX) | LOCK_NB;
    for (int i = 0; i < attempts && file >= 0 && flock(file, wanted) != 0; i++) {
        if (errno != EWOULDBLOCK && errno != EINTR) break;
        std::this_thread::sleep_for(pause);
    }
}

platform::FileLock::~FileLock() {
    // Closing the descriptor also gives up the lock.
    if (file >= 0) close(file);
}
