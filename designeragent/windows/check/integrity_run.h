#pragma once

#include <QTimer>
#include <atomic>
#include <memory>
#include <mutex>
#include <thread>

#include "designeragent/check/integrity_check.h"
#include "designeragent/document/universe_document.h"

// An integrity check on its way, in a thread of its own and on a copy of the universe.
class IntegrityRun : public QObject {
    Q_OBJECT

public:
    IntegrityRun(const UniverseDocument& document, const CheckOptions& options);
    ~IntegrityRun() override;  // waits until the database lets go
    // Nobody wants it any more. It ends by itself, and nobody has to wait.
    static void Abandon(std::unique_ptr<IntegrityRun> run);

    void Stop() { isStopped = true; }
    bool IsOver() const { return isOver; }
    const IntegrityReport& Report() const { return report; }  // once it is over

Q_SIGNALS:
    void progressed(const QString& task);
    void foundMore(const IntegrityReport& untilNow);
    void finished();

private:
    void Work(const reporting::UniverseSnapshot& snapshot, const CheckOptions& options);
    void Tell();

    std::unique_ptr<reporting::Connection> connection;
    std::atomic<bool> isStopped = false, isOver = false;
    std::mutex lock;  // of what the thread leaves here to be told
    std::string task;
    IntegrityReport found;  // until now
    IntegrityReport report;

    QTimer clock;
    std::thread worker;
};
