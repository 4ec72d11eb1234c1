#include <cmath>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/values/date_parser.h"
#include "core/values/descriptor.h"
#include "core/values/number_text.h"
#include "core/values/serial_date.h"
#include "core/values/variant.h"
#include "platform/clock.h"
#include "runtime/builtins/adapter.h"
#include "runtime/builtins/arguments.h"

namespace {

constexpr double secondsInDay = 86400;

ORX_DATE DayOf(const platform::LocalTime& time) {
    ORX_DATE date = 0;
    orxBuildSerialDate({time.year, time.month, time.day}, date);
    return date;
}
double TimeOf(const platform::LocalTime& time) {
    return (time.hour * 3600 + time.minute * 60 + time.second) / secondsInDay;
}

ORX_VARIANT Now(orxContext&) {
    platform::LocalTime now = platform::clock().now();
    return orxDateVariant(DayOf(now) + TimeOf(now));
}
ORX_VARIANT DateVariant(orxContext&) {
    return orxDateVariant(DayOf(platform::clock().now()));
}
ORX_VARIANT TimeVariant(orxContext&) {
    return orxDateVariant(TimeOf(platform::clock().now()));
}

ORX_DESCR TextOfParts(orxContext& context, int first, int second, int third, char separator) {
    orxNumberText text;
    text.AppendNumber(first, 2);
    text.Append(separator);
    text.AppendNumber(second, 2);
    text.Append(separator);
    text.AppendNumber(third, 2);
    return NewStringDescr(context, text);
}
ORX_DESCR Date(orxContext& context) {
    platform::LocalTime now = platform::clock().now();
    return TextOfParts(context, now.month, now.day, now.year, '-');
}
ORX_DESCR Time(orxContext& context) {
    platform::LocalTime now = platform::clock().now();
    return TextOfParts(context, now.hour, now.minute, now.second, ':');
}

float Timer(orxContext&) {
    platform::LocalTime now = platform::clock().now();
    int seconds = (now.hour * 60 + now.minute) * 60 + now.second;
    return static_cast<float>(seconds + now.millisecond / 1000.0);
}

ORX_VARIANT DateSerial(orxContext& context, int16_t year, int16_t month, int16_t day) {
    ORX_DATE date = 0;
    if (year < 0 || OrxBuildDateEx(context.Instance(), year, month, day, 0, 0, 0, &date))
        throw orxError(Message::IllegalFunctionCall);
    return orxDateVariant(date);
}
ORX_VARIANT TimeSerial(orxContext&, int16_t hour, int16_t minute, int16_t second) {
    return orxDateVariant((hour * 3600 + minute * 60 + second) / secondsInDay);
}

bool ReadDate(orxContext& context, std::string_view text, ORX_DATE& date) {
    return orxParseDate(text, orxTextRules::Of(*context.Instance()), orxDateOrder::Settings, date);
}

ORX_VARIANT DateValue(orxContext& context, const ORX_DESCR& text) {
    ORX_DATE date;
    if (!ReadDate(context, orxTextOf(text), date)) throw orxError(Message::IllegalFunctionCall);
    return orxDateVariant(std::trunc(date));
}
ORX_VARIANT TimeValue(orxContext& context, const ORX_DESCR& text) {
    ORX_DATE date;
    if (!ReadDate(context, orxTextOf(text), date)) throw orxError(Message::IllegalFunctionCall);
    return orxDateVariant(std::fabs(date - std::trunc(date)));
}

// The serial date that a value stands for.
double DateNumber(orxContext& context, const ORX_VARIANT& value) {
    switch (value.type) {
        case ORX_VT_EMPTY: return 0;
        case ORX_VT_INTEGER: return value.asInteger;
        case ORX_VT_LONG: return value.asLong;
        case ORX_VT_SINGLE: return value.asSingle;
        case ORX_VT_DOUBLE:
        case ORX_VT_DATE: return value.asDouble;
    }
    ORX_VARIANT date{};
    if (ChangeVariantType(context, date, value, ORX_VT_DATE)) throw orxError(Message::TypeMismatch);
    return date.asDate;
}

template <auto part>
ORX_VARIANT Part(orxContext& context, const ORX_VARIANT& value) {
    if (value.type == ORX_VT_NULL) return value;
    double number = DateNumber(context, value);
    if (!std::isfinite(number)) return value;
    return orxIntegerVariant(static_cast<int16_t>(orxDissectSerialDate(number).*part));
}

const orxBuiltinHandlers handlers{
    orxHandler<orxBuiltinId::Now, Now>,
    orxHandler<orxBuiltinId::Date, Date>,
    orxHandler<orxBuiltinId::DateVariant, DateVariant>,
    orxHandler<orxBuiltinId::Time, Time>,
    orxHandler<orxBuiltinId::TimeVariant, TimeVariant>,
    orxHandler<orxBuiltinId::Timer, Timer>,
    orxHandler<orxBuiltinId::DateSerial, DateSerial>,
    orxHandler<orxBuiltinId::TimeSerial, TimeSerial>,
    orxHandler<orxBuiltinId::DateValue, DateValue>,
    orxHandler<orxBuiltinId::TimeValue, TimeValue>,
    orxHandler<orxBuiltinId::Year, Part<&orxDissectedDate::year>>,
    orxHandler<orxBuiltinId::Month, Part<&orxDissectedDate::month>>,
    orxHandler<orxBuiltinId::Day, Part<&orxDissectedDate::day>>,
    orxHandler<orxBuiltinId::Weekday, Part<&orxDissectedDate::weekday>>,
    orxHandler<orxBuiltinId::Hour, Part<&orxDissectedDate::hour>>,
    orxHandler<orxBuiltinId::Minute, Part<&orxDissectedDate::minute>>,
    orxHandler<orxBuiltinId::Second, Part<&orxDissectedDate::second>>,
};

}  // namespace
