/*
 * A watcher thread calls `cancelWork` once the limit has passed, and repeats it until the
 * destructor sets `done`. `lock` guards `done` and `over`, which both threads use.
 */
#include "reporting/databases/time_limit.h"

#include <chrono>

namespace reporting {

TimeLimit::TimeLimit(int seconds, std::function<void()> cancel) : cancelWork(std::move(cancel)) {
    if (seconds > 0) watcher.emplace([this, seconds] { Watch(seconds); });
}

TimeLimit::~TimeLimit() {
    if (!watcher) return;
    {
        std::lock_guard guard(lock);
        done = true;
    }
    changed.notify_one();
    // The thread uses the members, so it must end before they are destroyed.
    watcher->join();
}

bool TimeLimit::IsOver() {
    std::lock_guard guard(lock);
    return over;
}

void TimeLimit::Watch(int seconds) {
    std::unique_lock guard(lock);
    if (changed.wait_for(guard, std::chrono::seconds(seconds), [this] { return done; })) return;
    over = true;
    // Cancelling has no effect until the database has started the work, so it is repeated.
    do {
        // Unlocked meanwhile, so that IsOver needn't wait for a slow cancellation.
        guard.unlock();
        cancelWork();
        guard.lock();
    } while (!changed.wait_for(guard, std::chrono::milliseconds(50), [this] { return done; }));
}

}  // namespace reporting
