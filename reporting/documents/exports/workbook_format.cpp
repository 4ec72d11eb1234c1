/*
 * Turns the formats of macros into codes for workbooks, or into nothing where the two would
 * differ. workbookFormat looks for a named format first, and gives others to sharedFormat. That
 * one copies the format token by token and notes beside it a short form without literal texts,
 * which isForNumbers and isForDates judge. One of them has to accept it.
 */
#include "reporting/documents/exports/workbook_format.h"

#include <algorithm>
#include <array>

#include "platform/letter_case.h"

namespace reporting {

namespace {

struct NamedFormat {
    std::string_view name, code;  // no code: it depends on the settings of the user
};
// Sections are for positive values, negative values and zero, so "Yes" is shown for all numbers
// but 0.
constexpr NamedFormat namedFormats[] = {
    {"General Number", ""},
    {"Currency", "#,##0.00"},
    {"Fixed", "0.00"},
    {"Standard", "#,##0.00"},
    {"Percent", "0.00%"},
    {"Scientific", "0.00E+00"},
    {"Yes/No", R"("Yes";"Yes";"No")"},
    {"True/False", R"("True";"True";"False")"},
    {"On/Off", R"("On";"On";"Off")"},
    {"General Date", ""},
    {"Long Date", R"(dddd, mmmm dd, yyyy)"},
    {"Medium Date", R"(dd\-mmm\-yy)"},
    {"Short Date", ""},
    {"Long Time", "hh:mm:ss"},
    {"Medium Time", "hh:mm AM/PM"},
    {"Short Time", "hh:mm"},
};

bool isOneOf(std::string_view signs, char sign) {
    return signs.find(sign) != signs.npos;
}

// isForNumbers and isForDates get a format in lower case, with a space for each literal text.

bool isForNumbers(std::string_view parts) {
    if (parts.find_first_of("0#") == parts.npos || parts.find_first_not_of("0#.,%;e+-()$ ") != parts.npos)
        return false;
    // For an empty section, spreadsheets show nothing and macros use the first one. The fourth section
    // differs, too.
    const bool hasEmptySection =
        parts.ends_with(';') || parts.starts_with(';') || parts.find(";;") != parts.npos;
    if (hasEmptySection || std::ranges::count(parts, ';') > 2) return false;
    // A comma right behind a digit groups digits or divides by 1000. Elsewhere its meaning differs.
    bool isFraction = false;
    for (std::size_t place = 0; place < parts.size(); place++) {
        // The end of the format counts like the end of a section.
        const char part = parts[place], next = place + 1 < parts.size() ? parts[place + 1] : ';';
        if (part == '.' || part == ';') isFraction = part == '.';
        // A comma behind another one counts as well, so "0,," passes, as "#,##0" does. "0,.0" and
        // "0.0,0" don't.
        const bool isBehindDigit = place > 0 && isOneOf("0#,", parts[place - 1]);
        if (part == ',' && (!isBehindDigit || next == '.' || (isFraction && isOneOf("0#", next))))
            return false;
    }
    return true;
}

bool isForDates(std::string_view parts) {
    // "a" is AM/PM, which sharedFormat notes by its first letter.
    constexpr std::array<std::string_view, 17> known{"d",   "dd",   "ddd", "dddd", "m", "mm",
                                                     "mmm", "mmmm", "yy",  "yyyy", "h", "hh",
                                                     "n",   "nn",   "s",   "ss",   "a"};
    bool hasPart = false, hasHours = false;
    while (!parts.empty()) {
        // A run of the same sign is one part: "yyyy-mm" gives "yyyy", "-" and "mm".
        const std::string_view part = parts.substr(0, parts.find_first_not_of(parts[0]));
        const bool isKnown = std::ranges::find(known, part) != known.end();
        if (!isKnown && !isOneOf("/-.:, ", part[0])) return false;
        if (part[0] == 'n' && !hasHours) return false;  // spreadsheets would show months
        hasHours = hasHours || part[0] == 'h';
        hasPart = hasPart || isKnown;
        parts.remove_prefix(part.size());
    }
    return hasPart;
}

// Keeps literal texts, writes "n" for minutes as "m", and quotes characters outside ASCII.
std::optional<std::string> sharedFormat(std::string_view format) {
    // From hh:nn "h", code becomes hh:mm "h", while parts keeps hh:nn and gets two spaces, for the
    // blank and the text.
    std::string code, parts;
    while (!format.empty()) {
        const char sign = platform::toLower(format[0]);
        std::size_t length = 1;
        if (sign == '"') {
            length = format.find('"', 1) + 1;  // 0: it has no end
        } else if (sign == '\\' || sign == '*' || leavesBlank(format, 0)) {
            // The character behind the sign belongs to it, with all its bytes in UTF-8. If the
            // format ends before it, 2 is more than what is left, and the format is refused below.
            length = 2;
            while (length < format.size() && (format[length] & 0xc0) == 0x80) length++;
        } else if (sign & 0x80) {
            while (length < format.size() && format[length] & 0x80) length++;
        } else if (platform::equalNoCase(format.substr(0, 5), "AM/PM")) {
            length = 5;
        } else if (sign == 'a' ||
                   (sign == 'e' && format.substr(1, 2) != "+0" && format.substr(1, 2) != "-0")) {
            // "a" is known only in AM/PM, and "e" only before "+0" or "-0", as in "0.00e+00".
            return std::nullopt;
        }
        if (length == 0 || length > format.size()) return std::nullopt;
        std::string token(format.substr(0, length));
        if (sign & 0x80) token = '"' + token + '"';
        if (sign == 'n') token = "m";
        if (sign == 'e') token = "E";
        const bool isText = sign == '"' || sign == '\\' || sign == '*' || sign == '_' || sign & 0x80;
        // Both checks accept spaces, so the letters and digits of a text can't be taken for parts
        // of the format.
        parts += isText ? ' ' : sign;
        code += token;
        format.remove_prefix(length);
    }
    return isForNumbers(parts) || isForDates(parts) ? std::optional(code) : std::nullopt;
}

}  // namespace

bool leavesBlank(std::string_view format, std::size_t place) {
    return format[place] == '_' && place + 1 < format.size() && isOneOf("()- ", format[place + 1]);
}

// Names are compared without regard to case. An empty format gives nullopt, too, as it has neither
// digits nor parts of dates, and StylesOf then takes its defaults.
std::optional<std::string> workbookFormat(const std::string& format) {
    for (const NamedFormat& named : namedFormats) {
        if (!platform::equalNoCase(format, named.name)) continue;
        return named.code.empty() ? std::nullopt : std::optional(std::string(named.code));
    }
    return sharedFormat(format);
}

}  // namespace reporting
