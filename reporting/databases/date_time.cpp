/*
 * Converts between DateTime and the texts, serial numbers and clock readings that stand for it.
 * TextReader takes a text apart from the front and remembers a failure, so readMoment can run
 * through the parts and judge them once at the end. parseDateTime and isOfOtherZone both rest on
 * readMoment and use one half of its result each. A time alone lies on the day that toSerial
 * counts from, so its serial number is just a fraction of a day.
 */
#include "reporting/databases/date_time.h"

#include <algorithm>
#include <chrono>
#include <cstdio>

#include "platform/character_kinds.h"
#include "platform/clock.h"

namespace reporting {

namespace {

// Reads the parts of a text one after another. `Fits` is false once a part was missing.
class TextReader {
public:
    explicit TextReader(std::string_view source) : text(source) {}

    // With too few digits it still returns what it has read. Callers may store that number, as
    // `fits` stays false and readMoment then drops the whole moment.
    int Number(std::size_t fewestDigits, std::size_t mostDigits) {
        std::size_t digits = 0;
        int number = 0;
        while (digits < text.size() && digits < mostDigits && platform::isDigit(text[digits])) {
            number = number * 10 + (text[digits++] - '0');
        }
        if (digits < fewestDigits) fits = false;
        text.remove_prefix(digits);
        return number;
    }
    // The digits behind a decimal point, in microseconds.
    std::uint32_t Fraction() {
        constexpr std::size_t mostDigits = 9;
        // The search gives npos when only digits are left, so the size has to be among the limits.
        // A tenth digit stays in the text, where readTime takes it for a wrong zone.
        std::size_t digits = std::min({text.find_first_not_of("0123456789"), text.size(), mostDigits});
        if (digits == 0) fits = false;
        std::uint32_t fraction = 0;
        // Six digits count, whatever was written: "5" becomes 500000, and "123456789" becomes
        // 123456.
        for (std::size_t digit = 0; digit < 6; ++digit)
            fraction = fraction * 10 + std::uint32_t(digit < digits ? text[digit] - '0' : 0);
        text.remove_prefix(digits);
        return fraction;
    }
    bool Skip(char expected) {
        if (!text.starts_with(expected)) return false;
        text.remove_prefix(1);
        return true;
    }
    // Skip stands first, so that the sign is consumed even after an earlier failure; `fits` never
    // becomes true again.
    void Expect(char expected) { fits = Skip(expected) && fits; }
    bool AtEnd() const { return text.empty(); }
    bool Fits() const { return fits; }

private:
    std::string_view text;
    bool fits = true;
};

// Returns the difference of the time zone from UTC in minutes, without its sign.
int readTime(TextReader& reader, DateTime& moment) {
    moment.hour = static_cast<std::uint8_t>(reader.Number(1, 2));
    reader.Expect(':');
    moment.minute = static_cast<std::uint8_t>(reader.Number(2, 2));
    if (reader.Skip(':')) moment.second = static_cast<std::uint8_t>(reader.Number(2, 2));
    if (reader.Skip('.')) moment.microsecond = reader.Fraction();
    if (reader.Skip('Z') || reader.AtEnd()) return 0;
    reader.Skip(' ');
    if (!reader.Skip('+')) reader.Expect('-');
    const int hours = reader.Number(2, 2);
    // The minutes of the zone may be missing or lack their colon: +05 gives 300, +05:30 and +0530
    // give 330. Behind a colon they must follow.
    return hours * 60 + (reader.Skip(':') || !reader.AtEnd() ? reader.Number(2, 2) : 0);
}

// The moment is the one that was written, not moved to UTC.
struct ZonedMoment {
    DateTime moment;
    int minutesFromUtc = 0;  // without its sign
};

std::optional<ZonedMoment> readMoment(std::string_view text) {
    while (text.ends_with(' ')) text.remove_suffix(1);
    TextReader reader(text);
    DateTime moment;
    int minutes = 0;
    // A time has its colon at the second or third character, as in "9:30" and "13:45", where a
    // date still has digits of its year.
    if (text.size() > 2 && text.substr(0, 3).find(':') != text.npos) {
        minutes = readTime(reader, moment);
        // timeAlone starts a new DateTime with no microseconds, so they are kept here and put
        // back.
        std::uint32_t fraction = moment.microsecond;
        moment = timeAlone(moment.hour, moment.minute, moment.second);
        moment.microsecond = fraction;
    } else {
        moment.year = static_cast<std::int16_t>(reader.Number(4, 4));
        reader.Expect('-');
        moment.month = static_cast<std::uint8_t>(reader.Number(2, 2));
        reader.Expect('-');
        moment.day = static_cast<std::uint8_t>(reader.Number(2, 2));
        if (reader.Skip(' ') || reader.Skip('T')) minutes = readTime(reader, moment);
    }
    if (!reader.Fits() || !reader.AtEnd() || !isValid(moment)) return std::nullopt;
    return ZonedMoment{moment, minutes};
}

}  // namespace

DateTime timeAlone(std::uint8_t hour, std::uint8_t minute, std::uint8_t second) {
    // Only midnight needs the flag: any other time on this day is known by its parts, which
    // IsTimeAlone looks at.
    return {1899, 12, 30, hour, minute, second, hour == 0 && minute == 0 && second == 0};
}

DateTime presentTime() {
    platform::LocalTime now = platform::clock().Now();
    return {static_cast<std::int16_t>(now.year),   static_cast<std::uint8_t>(now.month),
            static_cast<std::uint8_t>(now.day),    static_cast<std::uint8_t>(now.hour),
            static_cast<std::uint8_t>(now.minute), static_cast<std::uint8_t>(now.second)};
}

// A DateTime with its default values isn't valid, as month and day are 0. Neither is a leap
// second, 23:59:60.
bool isValid(const DateTime& moment) {
    std::chrono::year_month_day date(std::chrono::year(moment.year), std::chrono::month(moment.month),
                                     std::chrono::day(moment.day));
    return date.ok() && moment.hour < 24 && moment.minute < 60 && moment.second < 60;
}

// The day must exist. The sum is made in seconds, and the calendar does the carrying: 31 December
// 2023 23:59:30 and 60 seconds give 1 January 2024 00:00:30. The result has no microseconds.
DateTime later(const DateTime& moment, std::chrono::seconds duration) {
    using namespace std::chrono;
    const sys_days day = year(moment.year) / month(moment.month) / std::chrono::day(moment.day);
    const sys_seconds time =
        day + hours(moment.hour) + minutes(moment.minute) + seconds(moment.second) + duration;
    // Before 1970 the count is negative. Rounding down keeps the rest between 0 and 24 hours,
    // while rounding towards zero would give the next day and a negative time.
    const sys_days start = floor<days>(time);
    const year_month_day date = start;
    const hh_mm_ss clock(time - start);
    return {static_cast<std::int16_t>(int(date.year())),
            static_cast<std::uint8_t>(static_cast<unsigned>(date.month())),
            static_cast<std::uint8_t>(static_cast<unsigned>(date.day())),
            static_cast<std::uint8_t>(clock.hours().count()),
            static_cast<std::uint8_t>(clock.minutes().count()),
            static_cast<std::uint8_t>(clock.seconds().count())};
}

std::optional<DateTime> parseDateTime(std::string_view text) {
    std::optional<ZonedMoment> read = readMoment(text);
    return read ? std::optional(read->moment) : std::nullopt;
}

// False also for a text without a zone, with Z or +00:00, and for one that can't be read.
bool isOfOtherZone(std::string_view text) {
    std::optional<ZonedMoment> read = readMoment(text);
    return read && read->minutesFromUtc != 0;
}

double toSerial(const DateTime& moment) {
    using namespace std::chrono;
    constexpr sys_days start = 1899y / December / 30;
    sys_days day = year(moment.year) / month(moment.month) / std::chrono::day(moment.day);
    // Noon on 9 January 2023 is 44935.5. The divisor has to be a floating-point number, or each
    // time would become 0. Microseconds don't count.
    return (day - start).count() + (moment.hour * 3600 + moment.minute * 60 + moment.second) / 86400.0;
}

std::string toText(const DateTime& moment) {
    // Even the extremes of the fields' types fit: "-32768-255-255" has 14 characters.
    char date[16];
    char time[16];
    std::snprintf(date, sizeof date, "%04d-%02d-%02d", moment.year, moment.month, moment.day);
    std::snprintf(time, sizeof time, "%02d:%02d:%02d", moment.hour, moment.minute, moment.second);
    if (moment.IsTimeAlone()) return time;
    return moment.HasTime() ? std::string(date) + ' ' + time : date;
}

std::string exactText(const DateTime& moment) {
    if (!moment.microsecond) return toText(moment);
    constexpr std::uint32_t inMillisecond = 1000;
    // Three digits are enough if they lose nothing: 500000 gives ".500", but 123456 gives
    // ".123456".
    bool isShort = moment.microsecond % inMillisecond == 0;
    char fraction[16];
    std::snprintf(fraction, sizeof fraction, isShort ? ".%03u" : ".%06u",
                  isShort ? moment.microsecond / inMillisecond : moment.microsecond);
    // The fraction always lands behind a time, since HasTime counts microseconds too: midnight
    // with half a second is written as 00:00:00 and then .500.
    return toText(moment) + fraction;
}

}  // namespace reporting
