#pragma once

#include <QTimer>
#include <atomic>
#include <memory>
#include <mutex>
#include <thread>

#include "designeragent/check/integrity_check.h"
#include "designeragent/document/universe_document.h"

// A running integrity check, in a thread of its own and on a copy of the universe.
class IntegrityRun : public QObject {
    Q_OBJECT

public:
    IntegrityRun(const UniverseDocument& document, const CheckOptions& options);
    ~IntegrityRun() override;  // waits for the thread
    // Stops a run whose result isn't needed any more. It deletes itself at its end, so that nothing waits for
    // it.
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
    void ReportProgress();

    std::unique_ptr<reporting::Connection> connection;
    std::atomic<bool> isStopped = false, isOver = false;
    std::mutex lock;  // guards what the thread writes: task and found
    std::string task;
    IntegrityReport found;  // so far
    IntegrityReport report;

    QTimer clock;
    std::thread worker;
};
