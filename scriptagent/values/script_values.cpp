/*
 * Carries values between the application and its scripts. scriptValue builds a Variant from
 * whichever alternative a reporting::Value holds; valueText, databaseText and the readers go the
 * other way, from Variants or typed text to what databases take. What depends on the user's
 * settings, such as the decimal sign or the look of a date, is left to OrxVariantChangeType, while
 * the databases' own form comes from toText and the parse functions of reporting. The only state
 * kept here is one compiled expression.
 */
#include "scriptagent/values/script_values.h"

#include <algorithm>
#include <limits>
#include <regex>
#include <stdexcept>

#include "platform/text.h"
#include "platform/text_parts.h"

namespace {

// The string is allocated here, so whoever ends up with the Variant has to clear it, as
// readScriptDate does with its source.
ORX_VARIANT textValue(const std::string& text) {
    ORX_VARIANT variant = emptyVariant();
    variant.type = ORX_VT_STRING;
    const std::string characters = platform::fromUtf8(text);  // MariaDB keeps zeros among them
    // Without the limit the cast would wrap: a text of 4294967301 characters would come out 5
    // long. So it is cut at 4294967295.
    const std::size_t length =
        std::min<std::size_t>(characters.size(), std::numeric_limits<std::uint32_t>::max());
    variant.asString = OrxAllocStringLen(characters.data(), static_cast<std::uint32_t>(length));
    return variant;
}

// Years before 100 have no date in scripts, which read 1 as 2001.
ORX_VARIANT dateValue(const reporting::DateTime& date) {
    constexpr int firstYear = 100;
    if (date.year < firstYear) return textValue(toText(date));
    ORX_VARIANT variant = emptyVariant();
    ORX_DATE serial = 0;
    if (OrxBuildDate(date.year, date.month, date.day, date.hour, date.minute, date.second, &serial))
        return nullValue();
    variant.type = ORX_VT_DATE;
    variant.asDate = serial;
    return variant;
}

ORX_VARIANT numberValue(double number) {
    ORX_VARIANT variant = emptyVariant();
    variant.type = ORX_VT_DOUBLE;
    variant.asDouble = number;
    return variant;
}

ORX_VARIANT wholeValue(std::int64_t number) {
    using Long = std::numeric_limits<std::int32_t>;
    // A Long has 32 bits. 2147483647 still fits, 2147483648 goes over as a Double, which is exact
    // for whole numbers up to 2^53.
    if (number < Long::min() || number > Long::max()) return numberValue(static_cast<double>(number));
    ORX_VARIANT variant = emptyVariant();
    variant.type = ORX_VT_LONG;
    variant.asLong = static_cast<std::int32_t>(number);
    return variant;
}

ORX_VARIANT truthValue(bool truth) {
    ORX_VARIANT variant = emptyVariant();
    variant.type = ORX_VT_INTEGER;
    // True is -1 in Basic, all bits set, so that Not turns it into 0. With 1, Not would give -2,
    // which is true again.
    variant.asInteger = truth ? -1 : 0;
    return variant;
}

}  // namespace

ORX_VARIANT emptyVariant() {
    ORX_VARIANT variant{};
    OrxVariantInit(&variant);
    return variant;
}

ORX_VARIANT nullValue() {
    ORX_VARIANT variant = emptyVariant();
    variant.type = ORX_VT_NULL;
    return variant;
}

ORX_VARIANT scriptValue(const reporting::Value& value) {
    // std::visit picks the overload by type. The one for bool keeps true from arriving as the Long
    // 1, and an alternative that no overload takes doesn't compile.
    struct {
        ORX_VARIANT operator()(std::monostate) const { return nullValue(); }
        ORX_VARIANT operator()(bool truth) const { return truthValue(truth); }
        ORX_VARIANT operator()(std::int64_t number) const { return wholeValue(number); }
        ORX_VARIANT operator()(double number) const { return numberValue(number); }
        ORX_VARIANT operator()(const reporting::DateTime& date) const { return dateValue(date); }
        ORX_VARIANT operator()(const std::string& text) const { return textValue(text); }
    } converted;
    return std::visit(converted, value);
}

std::string textIn(const ORX_VARIANT& variant) {
    // Reads asString without a look at the type, so the caller has to be sure of it. The length is
    // asked for, not searched by a closing zero, so zeros within the text stay.
    const char* characters = variant.asString.Get();
    return characters ? platform::toUtf8({characters, OrxStringLen(characters)}) : "";
}

reporting::DateTime scriptDate(ORX_DATE date) {
    // The call fills all nine; weekday, dayOfYear and week are dropped.
    std::int16_t year, month, day, weekday, dayOfYear, week, hour, minute, second;
    OrxDissectDate(date, &year, &month, &day, &weekday, &dayOfYear, &week, &hour, &minute, &second);
    return {.year = year,
            .month = static_cast<std::uint8_t>(month),
            .day = static_cast<std::uint8_t>(day),
            .hour = static_cast<std::uint8_t>(hour),
            .minute = static_cast<std::uint8_t>(minute),
            .second = static_cast<std::uint8_t>(second),
            .isMidnightAlone = date == 0};  // which macros show as a time
}

// As CStr does. Nothing: it can't.
static std::optional<std::string> convertedText(const ORX_VARIANT& value) {
    ORX_VARIANT converted = emptyVariant();
    std::optional<std::string> text;
    // textIn copies the characters, which has to happen before the Variant that owns them is
    // cleared.
    if (OrxVariantChangeType(&converted, &value, 0, ORX_VT_STRING) == 0) text = textIn(converted);
    OrxVariantClear(&converted);
    return text;
}

std::string valueText(const ORX_VARIANT& value) {
    // Dates and doubles have to leave before convertedText, which would write them by the user's
    // settings: 0.5 as ",5" where the comma is the decimal sign.
    if (value.type == ORX_VT_DATE) return toText(scriptDate(value.asDate));
    if (value.type == ORX_VT_DOUBLE) return reporting::toText(value.asDouble);
    const std::optional<std::string> text = convertedText(value);
    if (!text && value.type == ORX_VT_OBJECT)
        throw std::invalid_argument(
            "An object stands here in place of a value. A column has its values behind it in parentheses: "
            "Columns(\"City\")(1).");
    return std::string(platform::withoutFilling(text.value_or("")));
}

char decimalSign() {
    // Relies on the conversion writing no zero in front: ",5" gives ','. If it fails, the sign is
    // a point.
    return convertedText(numberValue(0.5)).value_or(".5").front();
}

static std::optional<double> readScriptNumber(std::string_view text) {
    std::string number(text);
    // With a comma as the sign, "1,5" is read as "1.5". A text that has a point already, such as
    // "1.234,5", isn't touched, for its comma would become a second point.
    if (number.find('.') == number.npos) std::ranges::replace(number, decimalSign(), '.');
    const reporting::Value read = reporting::parseNumber(number);
    if (const auto* whole = std::get_if<std::int64_t>(&read)) return static_cast<double>(*whole);
    const auto* fractional = std::get_if<double>(&read);
    return fractional ? std::optional(*fractional) : std::nullopt;
}

// Macros count days too, but "2024" isn't meant as the 2024th.
static std::optional<reporting::DateTime> readWrittenDate(std::string_view text) {
    // An empty text has no other character either, so it is no date.
    return text.find_first_not_of("0123456789") == text.npos ? std::nullopt : readScriptDate(text);
}

std::string databaseText(const std::string& text, reporting::ValueType type) {
    // The databases' own form goes first and is returned unchanged; the user's settings are asked
    // only about a text that parseNumber can't read.
    if (type == reporting::ValueType::number && isMissing(reporting::parseNumber(text)))
        if (std::optional<double> number = readScriptNumber(text)) return reporting::toText(*number);
    if (type == reporting::ValueType::date && !reporting::parseDateTime(text))
        if (std::optional<reporting::DateTime> date = readWrittenDate(text)) return toText(*date);
    return text;
}

reporting::ValueReaders scriptReaders() {
    return {readWrittenDate, readScriptNumber};
}

std::optional<reporting::DateTime> readScriptDate(std::string_view text) {
    ORX_VARIANT source = textValue(std::string(text)), converted = emptyVariant();
    // A date owns no memory, so only the source has to be cleared, whether the conversion worked
    // or not.
    bool isDate = OrxVariantChangeType(&converted, &source, 0, ORX_VT_DATE) == 0;
    OrxVariantClear(&source);
    return isDate ? std::optional(scriptDate(converted.asDate)) : std::nullopt;
}

std::optional<reporting::DateTime> readScriptTime(const std::string& text) {
    constexpr std::size_t longest = 100;  // expressions need much of the stack for long texts
    // Matches one or two digits with nothing behind them but a, p, am or pm. These are only looked
    // at, so ":00" lands right behind the digits: "6 PM" becomes "6:00 PM" and "18" becomes
    // "18:00", while "6:30" stays.
    static const std::regex hour(R"(^ *\d\d?(?= *([ap]m?)?$))", std::regex::icase);
    if (text.size() > longest) return readScriptDate(text);
    return readScriptDate(std::regex_replace(text, hour, "$&:00"));
}

std::string scriptDateText(const std::optional<reporting::DateTime>& date) {
    return date ? convertedText(dateValue(*date)).value_or("") : "";
}
