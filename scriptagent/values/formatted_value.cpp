/*
 * Formats values with the macro engine's own Format, so that they look as they would in a script.
 * formattedValue has macroFormat translate a spreadsheet format, then passes value and pattern to
 * one shared engine. It returns nothing if there is no engine, the format can't be translated or
 * formatting fails. withUserSign only exchanges the decimal point of a finished number.
 * scriptFormatter hands out both functions together.
 */
#include "scriptagent/values/formatted_value.h"

#include <algorithm>
#include <cstring>

#include "platform/letter_case.h"
#include "platform/text.h"
#include "reporting/documents/exports/workbook_format.h"
#include "scriptagent/values/script_values.h"

namespace {

// An engine that runs no macros.
struct FormatEngine {
    FormatEngine() {
        // A result other than 0 is a failure. The null pointer then tells the callers, and keeps
        // the destructor from ending an engine that never started.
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
    // Started at the first use and kept until the program ends, so formatting many values starts
    // only one engine.
    static const FormatEngine engine;
    return engine;
}

// Signs that only spreadsheets have: colours, conditions and hours beyond 24 in brackets, as in [Red],
// [>=100] and [h], and "?" for a digit. Format would read them as text or as parts of a date.
bool isForSpreadsheets(char sign, char next) {
    const char letter = platform::toLower(next);
    // The test of next is needed because strchr also finds the zero at the end of its list, and
    // next is zero after the last sign.
    bool isInBrackets = (letter >= 'a' && letter <= 'z') || (next && std::strchr("<=>$", next));
    return sign == '?' || (sign == '[' && isInBrackets);
}

// As Format takes it. Nothing: it can't.
std::optional<std::string> macroFormat(std::string_view format) {
    std::string result;
    for (std::size_t place = 0, end; place < format.size(); place = end) {
        const char sign = format[place], next = place + 1 < format.size() ? format[place + 1] : '\0';
        if (isForSpreadsheets(sign, next)) return std::nullopt;
        // Quoted text is copied whole, so signs inside it aren't checked: "[Red]" in quotes is
        // allowed. Without a closing quote it runs to the end of the format.
        end = sign == '"' ? std::min(format.find('"', place + 1), format.size() - 1) + 1 : place + 1;
        // These signs belong with the one after them, so both are taken in one step and the second
        // isn't checked: \? passes, while ? alone is refused.
        if (sign == '\\' || sign == '*' || reporting::leavesBlank(format, place))
            end = std::min(place + 2, format.size());
        result += reporting::leavesBlank(format, place) ? "\\ " : format.substr(place, end - place);
    }
    return result;
}

std::optional<std::string> formattedValue(const reporting::Value& value, const std::string& format) {
    const FormatEngine& engine = formatEngine();
    const std::optional<std::string> known = macroFormat(format);
    if (!engine.instance || !known) return std::nullopt;
    ORX_VARIANT source = scriptValue(value), pattern = scriptValue(*known), result = emptyVariant();
    std::optional<std::string> text;
    const auto* date = std::get_if<reporting::DateTime>(&value);
    // The date arrived as a string, to which a date pattern can't be applied, so its exact text is
    // used and the format is ignored.
    if (date && source.type == ORX_VT_STRING)  // too early for macros
        text = exactText(*date);
    else if (OrxFormat(engine.instance, &source, &pattern, &result) == 0)
        text = textIn(result);
    // All three are cleared whichever way was taken, which is why the early return comes before
    // they are made.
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
    // Read once, so a later change of the user's settings has no effect until the program
    // restarts.
    static const std::string sign = userDecimalSign();
    std::size_t point = number.find('.');
    // With a comma as the sign, 1234.5 becomes 1234,5, and a number without a point stays as it
    // is.
    return point == number.npos ? number : number.replace(point, 1, sign);
}

}  // namespace

reporting::ValueFormatter scriptFormatter() {
    return {formattedValue, withUserSign};
}
