/*
 * Runs an integrity check in a worker thread and tells the GUI thread about it by polling. The
 * worker restores a copy of the universe from a snapshot and leaves its present task and new
 * groups under `lock`; every 100 ms a timer has Tell take them and emit them as signals. The
 * report needs no lock, since it is read only after `isOver` is set.
 */
#include "designeragent/windows/integrity_run.h"

#include <chrono>
#include <utility>

using namespace std::chrono_literals;

IntegrityRun::IntegrityRun(const UniverseDocument& document, const CheckOptions& options)
    : connection(document.Connect()) {
    connect(&clock, &QTimer::timeout, this, &IntegrityRun::Tell);
    clock.start(100ms);
    worker = std::thread([this, snapshot = document.Universe().TakeSnapshot(), options] {
        Work(snapshot, options);
        isOver = true;
    });
}

IntegrityRun::~IntegrityRun() {
    isStopped = true;
    while (!isOver) {
        connection->Cancel();
        std::this_thread::sleep_for(20ms);
    }
    worker.join();
}

void IntegrityRun::Work(const mavik::UniverseSnapshot& snapshot, const CheckOptions& options) {
    mavik::Universe copy;
    copy.Restore(snapshot);
    auto goesOn = [this](const std::string& next) {
        std::lock_guard guard(lock);
        task = next;
        return !isStopped;
    };
    auto keep = [this](const IntegrityResultItem& group) {
        std::lock_guard guard(lock);
        groups.push_back(group);
    };
    report = checkIntegrity(copy, *connection, options, goesOn, keep);
    connection->Close();
}

// A question may begin just after it was cancelled, so a run that is stopped is cancelled until it has ended.
void IntegrityRun::Tell() {
    // Read before the groups are taken: if it is true, the worker has left its last group, so none
    // is missed before `finished` is emitted.
    bool hasEnded = isOver;
    if (isStopped && !hasEnded) connection->Cancel();
    std::vector<IntegrityResultItem> added;
    std::string next;
    {
        std::lock_guard guard(lock);
        added = std::exchange(groups, {});
        next = task;
    }
    for (const IntegrityResultItem& group : added) Q_EMIT groupAdded(group);
    if (!hasEnded) {
        Q_EMIT progressed(QString::fromStdString(next));
        return;
    }
    clock.stop();
    Q_EMIT finished(report);
}
