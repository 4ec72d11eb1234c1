#include <cmath>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/values/date_parser.h"
#include "core/values/descriptor.h"
#include "core/values/number_text.h"
#include "core/values/serial_date.h"
#include "core/values/value_description.h"
#include "core/values/variant.h"
#include "platform/clock.h"
#include "runtime/builtins/adapter.h"
#include "runtime/builtins/arguments.h"

namespace {

constexpr double secondsInDay = 86400;

ORX_DATE dayOf(const platform::LocalTime& time) {
    ORX_DATE date = 0;
    buildSerialDate({time.year, time.month, time.day}, date);
    return date;
}
double timeOf(const platform::LocalTime& time) {
    return (time.hour * 3600 + time.minute * 60 + time.second) / secondsInDay;
}

ORX_VARIANT now(orxContext&) {
    platform::LocalTime now = platform::clock().Now();
    return dateVariant(dayOf(now) + timeOf(now));
}
ORX_VARIANT dateAsVariant(orxContext&) {
    return dateVariant(dayOf(platform::clock().Now()));
}
ORX_VARIANT timeVariant(orxContext&) {
    return dateVariant(timeOf(platform::clock().Now()));
}

NumberText textOfParts(int first, int second, int third, char separator) {
    NumberText text;
    text.AppendNumber(first, 2);
    text.Append(separator);
    text.AppendNumber(second, 2);
    text.Append(separator);
    text.AppendNumber(third, 2);
    return text;
}
NumberText date(orxContext&) {
    platform::LocalTime now = platform::clock().Now();
    return textOfParts(now.month, now.day, now.year, '-');
}
NumberText time(orxContext&) {
    platform::LocalTime now = platform::clock().Now();
    return textOfParts(now.hour, now.minute, now.second, ':');
}

float timer(orxContext&) {
    platform::LocalTime now = platform::clock().Now();
    int seconds = (now.hour * 60 + now.minute) * 60 + now.second;
    return static_cast<float>(seconds + now.millisecond / 1000.0);
}

ORX_VARIANT dateSerial(orxContext& context, int16_t year, int16_t month, int16_t day) {
    ORX_DATE date = 0;
    if (year < 0 || day < 0 || OrxBuildDateEx(context.Instance(), year, month, day, 0, 0, 0, &date))
        throw illegalCall("there is no such day");
    return dateVariant(date);
}
ORX_VARIANT timeSerial(orxContext&, int16_t hour, int16_t minute, int16_t second) {
    return dateVariant((hour * 3600 + minute * 60 + second) / secondsInDay);
}

bool readDate(orxContext& context, std::string_view text, ORX_DATE& date) {
    return parseDate(text, ValueTextRules::Of(*context.Instance()), DateOrder::Settings, date);
}

orxError noDate(std::string_view text, const char* wanted) {
    return illegalCall(quotedText(text) + " is no " + wanted);
}

ORX_VARIANT dateValue(orxContext& context, const ORX_DESCR& text) {
    ORX_DATE date, day;
    if (!readDate(context, textOf(text), date)) throw noDate(textOf(text), "date");
    // Where times have the dots of dates, 12.11.26 alone is one. Before a time it is a day.
    const bool isTime = std::trunc(date) == 0;
    if (isTime && readDate(context, std::string(textOf(text)) + " 0:00", day)) date = day;
    return dateVariant(std::trunc(date));
}
ORX_VARIANT timeValue(orxContext& context, const ORX_DESCR& text) {
    ORX_DATE date;
    if (!readDate(context, textOf(text), date)) throw noDate(textOf(text), "time");
    return dateVariant(std::fabs(date - std::trunc(date)));
}

// The serial date of a value.
double dateNumber(orxContext& context, const ORX_VARIANT& value) {
    switch (value.type) {
        case ORX_VT_EMPTY: return 0;
        case ORX_VT_INTEGER: return value.asInteger;
        case ORX_VT_LONG: return value.asLong;
        case ORX_VT_SINGLE: return value.asSingle;
        case ORX_VT_DOUBLE:
        case ORX_VT_DATE: return value.asDouble;
    }
    ORX_VARIANT date{};
    coerceArgument(context, date, value, ORX_VT_DATE);
    return date.asDate;
}

template <auto part>
ORX_VARIANT partOfDate(orxContext& context, const ORX_VARIANT& value) {
    if (value.type == ORX_VT_NULL) return value;
    double number = dateNumber(context, value);
    if (!std::isfinite(number)) return value;
    return integerVariant(static_cast<int16_t>(dissectSerialDate(number).*part));
}

const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::Now, now>,
    builtinHandler<BuiltinId::Date, date>,
    builtinHandler<BuiltinId::DateVariant, dateAsVariant>,
    builtinHandler<BuiltinId::Time, time>,
    builtinHandler<BuiltinId::TimeVariant, timeVariant>,
    builtinHandler<BuiltinId::Timer, timer>,
    builtinHandler<BuiltinId::DateSerial, dateSerial>,
    builtinHandler<BuiltinId::TimeSerial, timeSerial>,
    builtinHandler<BuiltinId::DateValue, dateValue>,
    builtinHandler<BuiltinId::TimeValue, timeValue>,
    builtinHandler<BuiltinId::Year, partOfDate<&DissectedDate::year>>,
    builtinHandler<BuiltinId::Month, partOfDate<&DissectedDate::month>>,
    builtinHandler<BuiltinId::Day, partOfDate<&DissectedDate::day>>,
    builtinHandler<BuiltinId::Weekday, partOfDate<&DissectedDate::weekday>>,
    builtinHandler<BuiltinId::Hour, partOfDate<&DissectedDate::hour>>,
    builtinHandler<BuiltinId::Minute, partOfDate<&DissectedDate::minute>>,
    builtinHandler<BuiltinId::Second, partOfDate<&DissectedDate::second>>,
};

}  // namespace
