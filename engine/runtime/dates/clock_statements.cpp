#include <string_view>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/values/date_parser.h"
#include "core/values/descriptor.h"
#include "core/values/serial_date.h"
#include "core/values/string.h"
#include "platform/clock.h"
#include "runtime/builtins/adapter.h"

// The statements that set the system's clock: Date = and Time =.

namespace {

void setClock(const platform::LocalTime& time) {
    switch (platform::clock().Set(time)) {
        case platform::ClockAnswer::done: return;
        case platform::ClockAnswer::noSuchTime: throw orxError(Message::IllegalFunctionCall);
        case platform::ClockAnswer::notPermitted: throw orxError(Message::PermissionDenied);
    }
}

void setDay(int year, int month, int day) {
    platform::LocalTime time = platform::clock().Now();
    time.year = year;
    time.month = month;
    time.day = day;
    setClock(time);
}
void setTimeOfDay(int hour, int minute, int second) {
    platform::LocalTime time = platform::clock().Now();
    time.hour = hour;
    time.minute = minute;
    time.second = second;
    setClock(time);
}

// Reads a text of digits in which every third character is a separator.
class FixedText {
public:
    FixedText(std::string_view wholeText, std::string_view separators) : text(wholeText) {
        for (std::size_t at = 0; at < text.size(); ++at) {
            bool isSeparator = at == 2 || at == 5;
            if ((isSeparator ? separators : digits).find(text[at]) == std::string_view::npos)
                throw orxError(Message::IllegalFunctionCall);
        }
    }

    // 0 when the text ends before it.
    int Number(std::size_t start, std::size_t length, int largest) const {
        int number = 0;
        for (std::size_t at = start; at < start + length && at < text.size(); ++at) {
            number = number * 10 + (text[at] - '0');
        }
        if (number > largest) throw orxError(Message::IllegalFunctionCall);
        return number;
    }

private:
    static constexpr std::string_view digits = "0123456789";

    std::string_view text;
};

// "mm-dd-yy" or "mm-dd-yyyy"
void setDate(orxContext&, const ORX_DESCR& value) {
    std::string_view text = textOf(value);
    if (text.size() != 8 && text.size() != 10) throw orxError(Message::IllegalFunctionCall);
    FixedText parts(text, "-/");
    int month = parts.Number(0, 2, 12);
    int day = parts.Number(3, 2, 31);
    int year = text.size() == 8 ? 1900 + parts.Number(6, 2, 99) : parts.Number(6, 4, 9999);
    setDay(year, month, day);
}

// "hh", "hh:mm" or "hh:mm:ss"
void setTime(orxContext&, const ORX_DESCR& value) {
    std::string_view text = textOf(value);
    if (text.size() != 2 && text.size() != 5 && text.size() != 8)
        throw orxError(Message::IllegalFunctionCall);
    FixedText parts(text, ":");
    int hour = parts.Number(0, 2, 24);
    int minute = parts.Number(3, 2, 60);
    int second = parts.Number(6, 2, 60);
    setTimeOfDay(hour, minute, second);
}

DissectedDate dateIn(orxContext& context, const ORX_VARIANT& value) {
    if (value.type == ORX_VT_DATE) return dissectSerialDate(value.asDate);
    ORX_DATE date;
    if (value.type != ORX_VT_STRING ||
        !parseDate(textOf(value.asString), ValueTextRules::Of(*context.Instance()), DateOrder::Settings,
                   date)) {
        throw orxError(Message::TypeMismatch);
    }
    return dissectSerialDate(date);
}

void setDateVariant(orxContext& context, const ORX_VARIANT& value) {
    DissectedDate parts = dateIn(context, value);
    setDay(parts.year, parts.month, parts.day);
}
void setTimeVariant(orxContext& context, const ORX_VARIANT& value) {
    DissectedDate parts = dateIn(context, value);
    setTimeOfDay(parts.hour, parts.minute, parts.second);
}

const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::SetDate, setDate>,
    builtinHandler<BuiltinId::SetDateVariant, setDateVariant>,
    builtinHandler<BuiltinId::SetTime, setTime>,
    builtinHandler<BuiltinId::SetTimeVariant, setTimeVariant>,
};

}  // namespace
