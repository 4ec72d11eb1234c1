#include "platform/clock.h"

#include <cerrno>
#include <ctime>

namespace platform {

namespace {

Clock systemClock;
Clock* clockInUse = &systemClock;

}  // namespace

LocalTime localTime(std::time_t time) {
    tm local;
    localtime_r(&time, &local);
    return {
        local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec, 0};
}

std::int64_t currentTick() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC_COARSE, &now);
    return now.tv_sec * 1'000'000'000 + now.tv_nsec;
}

LocalTime Clock::Now() const {
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    LocalTime time = localTime(now.tv_sec);
    time.millisecond = static_cast<int>(now.tv_nsec / 1000000);
    return time;
}

ClockAnswer Clock::Set(const LocalTime& time) {
    tm local{};
    local.tm_year = time.year - 1900;
    local.tm_mon = time.month - 1;
    local.tm_mday = time.day;
    local.tm_hour = time.hour;
    local.tm_min = time.minute;
    local.tm_sec = time.second;
    local.tm_isdst = -1;
    timespec wanted{mktime(&local), time.millisecond * 1000000L};
    // A time that doesn't exist comes back as another one.
    if (local.tm_mon != time.month - 1 || local.tm_mday != time.day || local.tm_hour != time.hour ||
        local.tm_min != time.minute || local.tm_sec != time.second) {
        return ClockAnswer::noSuchTime;
    }
    if (clock_settime(CLOCK_REALTIME, &wanted) == 0) return ClockAnswer::done;
    return errno == EPERM ? ClockAnswer::notPermitted : ClockAnswer::noSuchTime;
}

Clock& clock() {
    return *clockInUse;
}

void replaceClock(Clock* replacement) {
    clockInUse = replacement ? replacement : &systemClock;
}

}  // namespace platform
