#pragma once

#include <atomic>
#include <cstdint>

// How often a running macro asks the host's statement callback. A thread counts its own copy of the countdown
// down at every statement, comes here when that falls below 0, and leaves the rest to the next one that runs.
class StatementCadence {
public:
    // 0: never, 1: every statement, -n: every n statements, n: every n milliseconds.
    void Set(int16_t count);
    int16_t Count() const { return count; }
    bool IsTimed() const { return count > 1; }
    bool CountsStatements() const { return count < 0 || count == 1; }

    // Starts the next countdown. True when the host is to be asked now.
    bool IsDue();
    void Asked();  // afterwards: the next time counts from here

    int32_t Countdown() const { return countdown.load(std::memory_order_relaxed); }
    void KeepCountdown(int32_t rest) { countdown.store(rest, std::memory_order_relaxed); }
    // As many statements as a built-in routine counts for, which may take long too.
    int32_t RoutineCost() const { return IsTimed() ? statementsBetweenLooks / 8 : 0; }

private:
    void StartCountdown();

    static constexpr int32_t never = 32767;
    // The clock costs more than a statement.
    static constexpr int32_t statementsBetweenLooks = 1000;

    std::atomic<int32_t> countdown = never;
    std::atomic<int16_t> count = 0;
    std::atomic<int64_t> deadline = 0;  // milliseconds of a clock that never goes back
};
