#pragma once

#include <QLockFile>
#include <QTimer>

// Held by the program that writes a recovery copy, as long as it runs. Other computers with the same home
// folder can't see whether it does: there the lock's file counts while its time is young.
class RecoveryLock {
public:
    explicit RecoveryLock(const QString& path);  // takes it, unless somebody else holds it

    bool IsHeld() const { return file.isLocked(); }
    QString FileName() const { return file.fileName(); }

private:
    QLockFile file;
    QTimer renewal;
};
