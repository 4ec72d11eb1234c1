/*
 * Writes a date into a TextBuffer by walking through a format once. appendDate first looks ahead
 * for an AM/PM marker, because hours in front of it already depend on it. DateWriter then takes
 * the date apart and copies literals, while runs of letters go through WriteLetters, PartLength
 * and WritePart. Some parts call Write again with a date pattern of the settings; afterHour
 * carries over between these calls.
 */
#include "core/values/date_text.h"

#include <algorithm>
#include <string>

#include "core/errors/error.h"
#include "core/values/serial_date.h"
#include "platform/character_kinds.h"
#include "platform/letter_case.h"

namespace {

bool startsWith(std::string_view text, std::string_view start) {
    return platform::equalNoCase(text.substr(0, start.size()), start);
}

// The marker for the half of the day that the text begins with, in lower case; empty when it begins with
// none.
std::string_view markerAt(std::string_view text) {
    // The entry is returned, not the text as written, so a caller who needs the case has to look
    // at the text itself.
    for (std::string_view marker : {"am/pm", "a/p", "ampm"}) {
        if (startsWith(text, marker)) return marker;
    }
    return {};
}

// Whether hours are counted to 12, because a marker says which half of the day it is.
bool hasMarker(std::string_view format) {
    // Has to skip what Write skips: quoted text, escaped characters and all behind a semicolon.
    // Otherwise a marker that is never written would switch the hours to 12.
    for (std::size_t at = 0; at < format.size() && format[at] != ';'; ++at) {
        if (format[at] == '"') at = closingQuote(format, at);
        if (format[at] == '\\')
            ++at;
        else if (!markerAt(format.substr(at)).empty())
            return true;
    }
    return false;
}

// Writes a date by a format, which can name date patterns of the settings. Those know fewer letters and have
// text in single quotes.
class DateWriter {
public:
    DateWriter(TextBuffer& target, ORX_DATE date, const ValueTextRules& textRules, bool hoursTo12)
        : text(target), parts(dissectSerialDate(date)), rules(textRules), twelveHours(hoursTo12) {}

    // With isPattern the format is a pattern of the settings: single quotes enclose text, and
    // semicolons and backslashes stand for themselves.
    void Write(std::string_view format, bool isPattern);

private:
    std::size_t WriteLetters(std::string_view rest, bool isPattern);
    std::size_t PartLength(char letter, std::size_t run, bool isPattern) const;
    void WritePart(char letter, std::size_t length, bool isPattern);
    void WriteMarker(std::string_view marker, bool lowerCase);
    void WriteDay(std::size_t length);
    void WriteMonth(std::size_t length);
    void WriteYear(std::size_t length, bool isPattern);
    void WriteGeneral();
    void WriteTime();
    void WriteNumber(int number, std::size_t digits) { text.AppendNumber(number, static_cast<int>(digits)); }

    TextBuffer& text;
    DissectedDate parts;
    const ValueTextRules& rules;
    bool twelveHours;
    bool afterHour = false;  // an "m" means minutes
};

void DateWriter::Write(std::string_view format, bool isPattern) {
    std::size_t at = 0;
    while (at < format.size()) {
        char character = format[at];
        if (character == (isPattern ? '\'' : '"')) {
            // An unclosed quote in a pattern runs to the end, whereas in a format it raises an
            // error. The position may then pass the end by one, which ends the loop.
            std::size_t closing =
                isPattern ? std::min(format.find('\'', at + 1), format.size()) : closingQuote(format, at);
            text.Append(format.substr(at + 1, closing - at - 1));
            at = closing + 1;
        } else if (character == ';' && !isPattern) {
            return;
        } else if (character == '\\' && !isPattern) {
            // A backslash at the very end writes nothing; the minimum keeps substr within its
            // range.
            text.Append(format.substr(std::min(at + 1, format.size()), 1));
            at += 2;
        } else if (platform::isLetter(character)) {
            at += WriteLetters(format.substr(at), isPattern);
        } else {
            text.Append(character == '/'   ? rules.international.dateSeparator
                        : character == ':' ? rules.international.timeSeparator
                                           : character);
            ++at;
        }
    }
}

// Writes what the letters in front stand for, and returns how many that were.
std::size_t DateWriter::WriteLetters(std::string_view rest, bool isPattern) {
    char letter = platform::toLower(rest[0]);
    // An "m" counts as minutes from an "h" until one of the letters below. At 14:05 on December
    // 24, "hh:mm dd/mm" gives "14:05 24/12", as the "d" ends it. Separators don't.
    if (letter == 'h') afterHour = true;
    if (std::string_view("acdnqstwy").find(letter) != std::string_view::npos) afterHour = false;

    std::string_view marker = isPattern ? std::string_view() : markerAt(rest);
    if (!marker.empty()) {
        WriteMarker(marker, rest[0] == 'a');
        return marker.size();
    }
    std::size_t run = 1;
    while (run < rest.size() && platform::toLower(rest[run]) == letter) ++run;
    // Can be shorter than the run. Write then goes on with the remaining letters as a new part, so
    // "mmmmm" is the name of the month and then its number.
    std::size_t length = PartLength(letter, run, isPattern);
    if (length == 0) {
        text.Append(rest[0]);
        return 1;
    }
    WritePart(letter, length, isPattern);
    return length;
}

// How many letters of the run make one part; 0 when the letter stands for itself.
std::size_t DateWriter::PartLength(char letter, std::size_t run, bool isPattern) const {
    auto upTo = [run](std::size_t longest) { return std::min(run, longest); };
    switch (letter) {
        // Patterns stop at four, so "ddddd" and "dddddd", which write patterns themselves, can't
        // call each other without end.
        case 'd': return upTo(isPattern ? 4 : 6);
        case 'm': return upTo(afterHour ? 2 : 4);
        // Three letters split into "yy" and "y": the short year and then the day of the year.
        case 'y': return run >= 4 ? 4 : upTo(2);
    }
    if (isPattern) return 0;
    switch (letter) {
        case 'c':
        case 'q': return 1;
        case 'h':
        case 'n':
        case 's':
        case 'w': return upTo(2);
        case 't':
            // A run of six fails too, because one "t" is left after the first five.
            if (run < 5) throw orxError(Message::IllegalFunctionCall);
            return 5;
    }
    return 0;
}

void DateWriter::WritePart(char letter, std::size_t length, bool isPattern) {
    switch (letter) {
        case 'c': WriteGeneral(); break;
        case 'd': WriteDay(length); break;
        case 'm': afterHour ? WriteNumber(parts.minute, length) : WriteMonth(length); break;
        case 'y': WriteYear(length, isPattern); break;
        // Counts 12, 1, 2 to 11: hour 0 gives 11 % 12 + 1 = 12, and hour 13 gives 24 % 12 + 1 = 1.
        case 'h': WriteNumber(twelveHours ? (parts.hour + 11) % 12 + 1 : parts.hour, length); break;
        case 'n': WriteNumber(parts.minute, length); break;
        case 's': WriteNumber(parts.second, length); break;
        // Integer division gives the quarter: March is 5 / 3 = 1, April 6 / 3 = 2.
        case 'q': WriteNumber((parts.month + 2) / 3, 1); break;
        case 'w': WriteNumber(length == 1 ? parts.weekday : parts.weekOfYear, 1); break;
        case 't': WriteTime(); break;
    }
}

// Only "ampm" takes the texts of the settings. The others are always English, in the case of the
// marker's first letter, and "a/p" keeps just one letter.
void DateWriter::WriteMarker(std::string_view marker, bool lowerCase) {
    bool afternoon = parts.hour >= 12;
    if (marker == "ampm") {
        text.Append(afternoon ? rules.international.pm : rules.international.am);
    } else {
        std::string_view half = afternoon ? (lowerCase ? "pm" : "PM") : (lowerCase ? "am" : "AM");
        text.Append(half.substr(0, marker == "a/p" ? 1 : 2));
    }
}

void DateWriter::WriteDay(std::size_t length) {
    switch (length) {
        // Relies on the messages for the days being consecutive from Sunday, with weekday counting
        // from 1.
        case 3: text.Append(rules.message(Message::SundayShort + parts.weekday - 1)); break;
        case 4: text.Append(rules.message(Message::Sunday + parts.weekday - 1)); break;
        case 5: Write(rules.international.shortDate, true); break;
        case 6: Write(rules.international.longDate, true); break;
        default: WriteNumber(parts.day, length);
    }
}

void DateWriter::WriteMonth(std::size_t length) {
    switch (length) {
        // The names of the months have to be consecutive messages as well, January being month 1.
        case 3: text.Append(rules.message(Message::JanuaryShort + parts.month - 1)); break;
        case 4: text.Append(rules.message(Message::January + parts.month - 1)); break;
        default: WriteNumber(parts.month, length);
    }
}

// A single "y" is the day of the year. For 2026, "yy" gives "26" in a format but "2026" in a
// pattern; 1999 gives "99" in both.
void DateWriter::WriteYear(std::size_t length, bool isPattern) {
    // In the patterns of the settings two digits always mean a year of the twentieth century.
    bool shortened = length == 2 && (!isPattern || parts.year / 100 == 19);
    if (length == 1)
        WriteNumber(parts.dayOfYear, 1);
    else if (shortened)
        WriteNumber(parts.year % 100, 2);
    else
        WriteNumber(parts.year, 1);
}

// A value without a date gets its time even when that is midnight, so the text is never empty.
void DateWriter::WriteGeneral() {
    if (parts.HasDate()) {
        Write(rules.international.shortDate, true);
        if (!parts.HasTime()) return;
        text.Append(' ');
    }
    WriteTime();
}

// Follows the clock of the settings, not twelveHours, so a marker elsewhere in the format has no
// effect here. On a 12-hour clock without leading zero, 15:04:05 becomes "3:04:05 PM", given ":"
// and "PM" in the settings.
void DateWriter::WriteTime() {
    const International& settings = rules.international;
    int hour = settings.hours24 ? parts.hour : (parts.hour + 11) % 12 + 1;
    WriteNumber(hour, settings.leadingZero ? 2 : 1);
    text.Append(settings.timeSeparator);
    WriteNumber(parts.minute, 2);
    text.Append(settings.timeSeparator);
    WriteNumber(parts.second, 2);
    if (settings.hours24) return;
    text.Append(' ');
    text.Append(parts.hour >= 12 ? settings.pm : settings.am);
}

}  // namespace

std::size_t closingQuote(std::string_view format, std::size_t opening) {
    std::size_t closing = format.find('"', opening + 1);
    if (closing == std::string_view::npos) throw orxError(Message::IllegalFunctionCall);
    return closing;
}

void appendDate(TextBuffer& text, ORX_DATE date, std::string_view format, const ValueTextRules& rules) {
    DateWriter(text, date, rules, hasMarker(format)).Write(format, false);
}
