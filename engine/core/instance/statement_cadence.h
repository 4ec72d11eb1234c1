#pragma once

#include <cstdint>

// How often a running macro asks the host's statement callback. A thread counts down its own copy of
// `countdown` at every statement and comes here when that reaches 0.
class orxStatementCadence {
public:
    // 0: never, 1: every statement, -n: every n statements, n: every n milliseconds.
    void Set(int16_t count);
    int16_t Count() const { return count; }
    bool IsTimed() const { return count > 1; }
    bool CountsStatements() const { return count < 0 || count == 1; }

    // Starts the next countdown. True when the host is to be asked now.
    bool IsDue();
    void Asked();  // afterwards: the next time counts from here

    int32_t countdown = never;

private:
    static constexpr int32_t never = 32767;

    int16_t count = 0;
    int64_t deadline = 0;  // milliseconds of a clock that never goes back
};
