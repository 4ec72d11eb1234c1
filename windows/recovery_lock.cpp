/*
 * Takes a lock file without waiting and renews its time every 20 seconds while it is held.
 */
#include "windows/recovery_lock.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <QSysInfo>
#include <chrono>

using namespace std::chrono_literals;

static bool isOfOtherComputer(const QLockFile& file) {
    qint64 process = 0;
    QString computer, program;
    return file.getLockInfo(&process, &computer, &program) && computer != QSysInfo::machineHostName();
}

RecoveryLock::RecoveryLock(const QString& path) : file(path) {
    constexpr std::chrono::milliseconds betweenRenewals = 20s, longestSilence = 2min;
    // With 0, age doesn't matter, and QLockFile checks whether the process still runs. Another
    // computer's lock lapses after the time of six renewals.
    file.setStaleLockTime(isOfOtherComputer(file) ? int(longestSilence.count()) : 0);
    if (!file.tryLock(0)) return;
    renewal.callOnTimeout([name = path.toStdString()] { utimensat(AT_FDCWD, name.c_str(), nullptr, 0); });
    renewal.start(betweenRenewals);
}
