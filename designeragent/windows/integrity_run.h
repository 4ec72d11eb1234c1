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

    void Stop() { isStopped = true; }
    bool IsOver() const { return isOver; }

Q_SIGNALS:
    void progressed(const QString& task);
    void groupAdded(const IntegrityResultItem& group);
    void finished(const IntegrityReport& report);

private:
    void Work(const mavik::UniverseSnapshot& snapshot, const CheckOptions& options);
    void Tell();

    std::unique_ptr<mavik::Connection> connection;
    std::atomic<bool> isStopped = false, isOver = false;
    std::mutex lock;  // of what the thread leaves here to be told
    std::string task;
    std::vector<IntegrityResultItem> groups;
    IntegrityReport report;

    QTimer clock;
    std::thread worker;
};
