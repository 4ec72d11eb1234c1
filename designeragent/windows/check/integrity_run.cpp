/*
 * Runs an integrity check in a thread and reports on it from a timer in the thread that created
 * the run. Work() collects tasks and findings under a lock, and ReportProgress() copies them and
 * emits the signals. The final report needs no lock, because it is read after isOver is set, which
 * the thread does last.
 */
#include "designeragent/windows/check/integrity_run.h"

#include <QCoreApplication>
#include <algorithm>
#include <chrono>

using namespace std::chrono_literals;

IntegrityRun::IntegrityRun(const UniverseDocument& document, const CheckOptions& options)
    : connection(document.Connect()) {
    connect(&clock, &QTimer::timeout, this, &IntegrityRun::ReportProgress);
    clock.start(100ms);
    // The snapshot is taken here, before the thread starts, so later edits of the document don't
    // reach the check.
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

void IntegrityRun::Abandon(std::unique_ptr<IntegrityRun> run) {
    if (!run || run->IsOver()) return;
    // Cuts the receivers of the run but not its own timer, which still has to emit the finished()
    // that deletes it.
    run->disconnect();
    connect(run.get(), &IntegrityRun::finished, run.get(), &QObject::deleteLater);
    run->Stop();
    run->setParent(QCoreApplication::instance());  // which waits for it when the program ends
    (void)run.release();
}

// Adds the new findings of a report. Only its last group grows.
static void addFindings(std::vector<IntegrityResultItem>& groups,
                        const std::vector<IntegrityResultItem>& report) {
    for (std::size_t i = std::max<std::size_t>(groups.size(), 1) - 1; i < report.size(); i++) {
        if (i == groups.size()) groups.emplace_back();
        auto& known = groups[i].children;
        const auto& all = report[i].children;
        known.insert(known.end(), all.begin() + std::ptrdiff_t(known.size()), all.end());
        groups[i].text = report[i].text;
    }
}

void IntegrityRun::Work(const reporting::UniverseSnapshot& snapshot, const CheckOptions& options) {
    reporting::Universe copy;
    copy.Restore(snapshot);
    auto goesOn = [this](const std::string& next, const IntegrityReport& untilNow) {
        std::lock_guard guard(lock);
        task = next;
        addFindings(found.groups, untilNow.groups);
        // False asks the check to stop.
        return !isStopped;
    };
    report = checkIntegrity(copy, *connection, options, goesOn);
    connection->Close();
}

// Connection::Cancel() has no effect between two questions, so it is repeated until a stopped run has ended.
void IntegrityRun::ReportProgress() {
    // The last tick emits no findings, so receivers take the rest from Report().
    if (isOver) {
        clock.stop();
        Q_EMIT finished();
        return;
    }
    if (isStopped) connection->Cancel();
    IntegrityReport untilNow;
    std::string next;
    {
        // The signals are emitted after the lock is released, so slow receivers don't hold up the
        // check.
        std::lock_guard guard(lock);
        untilNow = found;
        next = task;
    }
    Q_EMIT foundMore(untilNow);
    Q_EMIT progressed(QString::fromStdString(next));
}
