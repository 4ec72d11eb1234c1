#include "scriptagent/values/formatted_value.h"

#include <algorithm>

#include "platform/letter_case.h"
#include "platform/text.h"
#include "scriptagent/values/script_values.h"

namespace {

// An engine that runs no macros.
struct FormatEngine {
    FormatEngine() {
        if (OrxInitiate(&instance, 0)) instance = nullptr;
    }
    ~FormatEngine() {
        if (instance) OrxTerminate(instance);
    }
    FormatEngine(const FormatEngine&) = delete;
    FormatEngine& operator=(const FormatEngine&) = delete;

    orxInstance* instance = nullptr;
};

const FormatEngine& formatEngine() {
    static const FormatEngine engine;
    return engine;
}

// Colours, conditions and hours beyond 24, as spreadsheets have them: [Red], [>=100], [h]. Format would take
// their letters for texts or for parts of a date.
bool isForSpreadsheets(std::string_view format) {
    for (std::size_t place = 0; place < format.size(); ++place) {
        if (format[place] == '"') place = std::min(format.find('"', place + 1), format.size());
        if (place < format.size() && format[place] == '\\') {
            ++place;
        } else if (place + 1 < format.size() && format[place] == '[') {
            char next = platform::toLower(format[place + 1]);
            if ((next >= 'a' && next <= 'z') || std::string_view("<=>$").find(next) != std::string_view::npos)
                return true;
        }
    }
    return false;
}

std::optional<std::string> formattedValue(const reporting::Value& value, const std::string& format) {
    const FormatEngine& engine = formatEngine();
    if (!engine.instance || isForSpreadsheets(format)) return std::nullopt;
    ORX_VARIANT source = scriptValue(value), pattern = scriptValue(format), result = emptyVariant();
    std::optional<std::string> text;
    bool isEarlyDate = std::holds_alternative<reporting::DateTime>(value) && source.type == ORX_VT_STRING;
    if (isEarlyDate)
        text = toText(value);
    else if (OrxFormat(engine.instance, &source, &pattern, &result) == 0)
        text = result.asString ? platform::toUtf8(result.asString.Get()) : "";
    OrxVariantClear(&source);
    OrxVariantClear(&pattern);
    OrxVariantClear(&result);
    return text;
}

std::string userDecimalSign() {
    ORX_INTERNATIONAL settings;
    orxInstance* instance = formatEngine().instance;
    if (!instance || OrxGetInternational(instance, &settings, sizeof settings)) return ".";
    return platform::toUtf8(std::string(1, settings.decimalSeparator));
}

std::string withUserSign(std::string number) {
    static const std::string sign = userDecimalSign();
    std::size_t point = number.find('.');
    return point == number.npos ? number : number.replace(point, 1, sign);
}

}  // namespace

reporting::ValueFormatter scriptFormatter() {
    return {formattedValue, withUserSign};
}
