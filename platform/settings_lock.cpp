/*
 * Waits in the constructor for an exclusive flock on the settings folder's lock file, which the
 * destructor gives up by closing it.
 */
#include "platform/settings_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

#include "platform/settings.h"

platform::SettingsLock::SettingsLock()
    : lock(open((settingsFolder() + "/lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NONBLOCK,
                S_IRUSR | S_IWUSR)) {
    while (flock(lock, LOCK_EX) != 0 && errno == EINTR) continue;
}

platform::SettingsLock::~SettingsLock() {
    if (lock >= 0) close(lock);
}
