#pragma once

#include <cstdint>
#include <ctime>

namespace platform {

struct LocalTime {
    int year = 0;
    int month = 0;  // from 1
    int day = 0;
    int hour = 0;
    int minute = 0;
    int second = 0;
    int millisecond = 0;
};

LocalTime localTime(std::time_t time);

// A number that grows every few milliseconds. Asking for it costs next to nothing.
std::int64_t currentTick();

enum class ClockAnswer { done, noSuchTime, notPermitted };

// The clock of the system, in local time.
class Clock {
public:
    virtual ~Clock() = default;
    virtual LocalTime Now() const;
    virtual ClockAnswer Set(const LocalTime& time);
};

// The clock from which all code takes the time that it shows or stores: the system's, or the replacement that
// a test has set.
Clock& clock();
void replaceClock(Clock* replacement);  // null: the system's again

}  // namespace platform
