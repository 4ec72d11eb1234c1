#pragma once

#include <chrono>
#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace reporting {

// A date with a time of day, or a time alone, whose date is 30 December 1899 as in macros.
struct DateTime {
    std::int16_t year = 0;
    std::uint8_t month = 0;  // from 1
    std::uint8_t day = 0;
    std::uint8_t hour = 0;
    std::uint8_t minute = 0;
    std::uint8_t second = 0;
    bool isMidnightAlone = false;  // the time 00:00 alone, not the day 30 December 1899
    std::uint32_t microsecond = 0;

    auto operator<=>(const DateTime&) const = default;
    bool HasTime() const { return hour || minute || second || microsecond; }
    bool IsTimeAlone() const {
        return isMidnightAlone || (year == 1899 && month == 12 && day == 30 && HasTime());
    }
    bool IsDay() const { return !HasTime() && !IsTimeAlone(); }
};

DateTime timeAlone(std::uint8_t hour, std::uint8_t minute, std::uint8_t second);

DateTime presentTime();
bool isValid(const DateTime& moment);  // the day and the time exist
DateTime later(const DateTime& moment, std::chrono::seconds duration);

// Reads a date, a time or both as databases write them: "2023-01-09", "2023-01-09 13:45:30.5", "13:45". Time
// zones are ignored. Nothing: the text has another form, or the date doesn't exist.
std::optional<DateTime> parseDateTime(std::string_view text);
bool isOfOtherZone(std::string_view text);  // not UTC: "2023-01-09 13:45:30+05:00"

// Days since 30 December 1899, with the time as their fraction, as macros and spreadsheets count them.
double toSerial(const DateTime& moment);

// "2023-01-09", followed by the time if there is one; a time alone is "13:45:30".
std::string toText(const DateTime& moment);
std::string exactText(const DateTime& moment);  // with fractions of a second

}  // namespace reporting
