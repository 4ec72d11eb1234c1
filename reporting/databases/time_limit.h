#pragma once

#include <condition_variable>
#include <functional>
#include <mutex>
#include <optional>
#include <thread>

namespace reporting {

// Cancels work that takes longer than its limit.
class TimeLimit {
public:
    TimeLimit(int seconds, std::function<void()> cancel);  // 0 seconds: no limit
    ~TimeLimit();

    bool IsOver();

private:
    void Watch(int seconds);

    std::function<void()> cancelWork;
    std::mutex lock;
    std::condition_variable changed;
    bool done = false;
    bool over = false;
    std::optional<std::thread> watcher;
};

}  // namespace reporting
