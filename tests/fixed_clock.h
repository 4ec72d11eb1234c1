#pragma once

#include "platform/clock.h"

// A clock that stands still, in place of the system's. It is 22 December 2026, 9:05:07.250.
class FixedClock : public platform::Clock {
public:
    FixedClock() { platform::replaceClock(this); }
    ~FixedClock() override { platform::replaceClock(nullptr); }

    platform::LocalTime Now() const override { return time; }
    platform::ClockAnswer Set(const platform::LocalTime& newTime) override {
        if (answer == platform::ClockAnswer::done) time = newTime;
        return answer;
    }

    platform::LocalTime time{2026, 12, 22, 9, 5, 7, 250};
    platform::ClockAnswer answer = platform::ClockAnswer::done;
};
