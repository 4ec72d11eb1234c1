/*
 * Reads text as a serial date by recursive descent, with one token of lookahead. parseDate tries
 * the text in several spellings, with pairs of date separators turned into slashes, and gives each
 * one to a new Parser. The Parser pulls tokens from its Scanner, collects the parts in one
 * DateParts and builds the date from them once the text has ended. Where numbers are ambiguous,
 * the readings are tried in a fixed order and the first that makes a date wins, so reordering them
 * changes results.
 */
#include "core/values/date_parser.h"

#include <algorithm>
#include <optional>
#include <string>

#include "core/values/serial_date.h"
#include "platform/character_kinds.h"
#include "platform/clock.h"

namespace {

// A number with a time separator right behind it is an Hour, any other a Number. So a single token
// tells the parser whether a time or a date begins.
enum class TokenKind { End, Number, Hour, Month, Am, Pm, DateSeparator, TimeSeparator, Unknown };

struct Token {
    TokenKind kind;
    int value = 0;  // of a number or month, or the separator's character
};

// The name is in lower case, and shortest is the fewest of its letters that count: "sept" is
// September, but "ma" is Unknown.
struct Word {
    std::string_view name;
    std::size_t shortest;
    Token token;
};

// No accepted abbreviation fits two entries, so their order doesn't matter. A new entry has to
// keep it that way.
constexpr Word words[] = {
    {"am", 1, {TokenKind::Am}},
    {"pm", 1, {TokenKind::Pm}},
    {"january", 3, {TokenKind::Month, 1}},
    {"february", 3, {TokenKind::Month, 2}},
    {"march", 3, {TokenKind::Month, 3}},
    {"april", 3, {TokenKind::Month, 4}},
    {"may", 3, {TokenKind::Month, 5}},
    {"june", 3, {TokenKind::Month, 6}},
    {"july", 3, {TokenKind::Month, 7}},
    {"august", 3, {TokenKind::Month, 8}},
    {"september", 3, {TokenKind::Month, 9}},
    {"october", 3, {TokenKind::Month, 10}},
    {"november", 3, {TokenKind::Month, 11}},
    {"december", 3, {TokenKind::Month, 12}},
};

// A line feed isn't among them: Advance skips it between tokens, but the look past blanks in
// ScanNumber stops at it.
bool isBlank(char character) {
    return character == ' ' || character == '\t' || character == '\f';
}
bool isDateSeparator(char character) {
    return character == ',' || character == '-' || character == '/';
}
bool isTimeSeparator(char character) {
    return character == ':' || character == '.';
}

class Scanner {
public:
    // The first token is scanned at once, so Current is valid from the start. The text isn't
    // copied and has to outlive the scanner.
    Scanner(std::string_view wholeText, const International& international)
        : text(wholeText), settings(international) {
        Advance();
    }

    const Token& Current() const { return current; }
    bool Is(TokenKind kind) const { return current.kind == kind; }

    Token Take() {
        Token taken = current;
        Advance();
        return taken;
    }
    std::optional<int> TakeIf(TokenKind kind) {
        if (!Is(kind)) return std::nullopt;
        return Take().value;
    }

private:
    // The separators of the settings count as ":" and "/".
    char Here() const {
        // The end of the text reads as NUL, so a NUL inside the text ends it too. The time
        // separator is tested first: when both settings have the same character, it counts as ":".
        char character = position < text.size() ? text[position] : '\0';
        if (character == '\0') return character;
        if (character == settings.timeSeparator) return ':';
        if (character == settings.dateSeparator) return '/';
        return character;
    }

    // Bytes from 128 up are skipped like blanks; the cast is needed because a plain char can be
    // negative. At the end the position stays put, so further calls give End again.
    void Advance() {
        while (isBlank(Here()) || Here() == '\n' || static_cast<unsigned char>(Here()) >= 128) ++position;
        char character = Here();
        if (platform::isDigit(character)) {
            current = ScanNumber();
        } else if (platform::isLetter(character)) {
            current = ScanWord();
        } else if (character == '\0') {
            current = {TokenKind::End};
        } else {
            ++position;
            current.kind = isDateSeparator(character)   ? TokenKind::DateSeparator
                           : isTimeSeparator(character) ? TokenKind::TimeSeparator
                                                        : TokenKind::Unknown;
            current.value = character;
        }
    }

    Token ScanNumber() {
        constexpr int tooLarge = 100000;  // for any part of a date
        int value = 0;
        // Stopping at the limit keeps long runs of digits from overflowing an int, and a year that
        // large is still refused by Build.
        for (; platform::isDigit(Here()); ++position) value = std::min(value * 10 + (Here() - '0'), tooLarge);
        // The separator stays for the next token: "14:30:05" gives Hour 14, a separator, Hour 30,
        // a separator and Number 5.
        if (isTimeSeparator(Here())) return {TokenKind::Hour, value};

        // No separator stands apart from the number before it.
        bool blanks = isBlank(Here());
        while (isBlank(Here())) ++position;
        // "12 /31" is refused here, while "12/ 31" passes, as blanks behind a separator are
        // skipped by Advance.
        if (blanks && (isTimeSeparator(Here()) || isDateSeparator(Here()))) return {TokenKind::Unknown};
        return {TokenKind::Number, value};
    }

    Token ScanWord() {
        std::size_t start = position;
        while (platform::isLetter(Here())) ++position;
        std::string_view written = text.substr(start, position - start);
        auto matches = [&](const Word& word) {
            // Setting bit 0x20 makes an ASCII letter lower case, which is enough because the names
            // are in lower case.
            return written.size() >= word.shortest && written.size() <= word.name.size() &&
                   std::equal(written.begin(), written.end(), word.name.begin(),
                              [](char left, char right) { return (left | 0x20) == right; });
        };
        const Word* word = std::find_if(std::begin(words), std::end(words), matches);
        return word == std::end(words) ? Token{TokenKind::Unknown} : word->token;
    }

    std::string_view text;
    const International& settings;
    std::size_t position = 0;
    Token current{TokenKind::End};
};

class Parser {
public:
    Parser(std::string_view text, const ValueTextRules& textRules, DateOrder dateOrder)
        : scanner(text, textRules.international), rules(textRules), order(dateOrder) {
        // Macro source has months first whatever the settings say. In the order of files neither
        // flag is consulted.
        monthFirst = order == DateOrder::MonthDayYear || rules.international.monthBeforeDay;
        yearFirst = order != DateOrder::MonthDayYear && rules.international.yearFirst;
    }

    bool Parse(ORX_DATE& date) {
        // The time may stand before or behind the date, but files have it only behind. Whatever is
        // left over after both makes the text invalid.
        if (scanner.Is(TokenKind::Hour)) {
            if (!ParseTime()) return false;
            if (!scanner.Is(TokenKind::End) && (InFileOrder() || !ParseDate())) return false;
        } else {
            if (!ParseDate()) return false;
            if (!scanner.Is(TokenKind::End) && !ParseTime()) return false;
        }
        return scanner.Is(TokenKind::End) && Build(parts, date);
    }

private:
    bool InFileOrder() const { return order == DateOrder::YearMonthDay; }

    // Works on a copy, so completing a short year leaves the stored parts as they were read.
    bool Build(DateParts full, ORX_DATE& date) const {
        full.year = fullYearOf(full.year, rules.shortYearsAre19xx);
        return full.year <= 9999 && buildSerialDate(full, date);
    }

    // Whether they make a date.
    bool SetDate(int year, int month, int day) {
        // The parts stay set even when they make no date. That does no harm, since another try
        // overwrites all three, and Parse gives up when the last one fails.
        parts.year = year;
        parts.month = month;
        parts.day = day;
        ORX_DATE ignored;
        return Build({year, month, day}, ignored);
    }
    bool SetMonthAndDay(int year, int first, int second) {
        return monthFirst ? SetDate(year, first, second) : SetDate(year, second, first);
    }

    bool ParseDate() {
        if (std::optional<int> month = scanner.TakeIf(TokenKind::Month)) return ParseAfterMonth(*month);
        std::optional<int> first = scanner.TakeIf(TokenKind::Number);
        if (!first) return false;
        std::optional<int> separator = scanner.TakeIf(TokenKind::DateSeparator);
        if (std::optional<int> month = scanner.TakeIf(TokenKind::Month)) return ParseYear(*first, *month);
        std::optional<int> second = scanner.TakeIf(TokenKind::Number);
        if (!second) return false;

        std::optional<int> nextSeparator = scanner.TakeIf(TokenKind::DateSeparator);
        std::optional<int> third = scanner.TakeIf(TokenKind::Number);
        // Both separators must be the same or both be absent: "12/31/99" and "12 31 99" pass,
        // "12/31-99" doesn't.
        if (third) return separator == nextSeparator && SetThreeNumbers(*first, *second, *third);
        return !nextSeparator && SetTwoNumbers(*first, *second);
    }

    bool SetTwoNumbers(int first, int second) {
        int year = platform::clock().Now().year;
        if (InFileOrder()) return SetDate(year, first, second);
        // "1999/5" can't be a month and a day, so it becomes May 1, 1999.
        return SetMonthAndDay(year, first, second) || SetDate(first, second, 1);
    }

    // With months first, "1999/12/31" fails as month 1999 and is then read as year, month, day.
    // The last try adds a reading only where days come first: "1999/31/12" is December 31 there.
    bool SetThreeNumbers(int first, int second, int third) {
        if (InFileOrder()) return SetDate(first, second, third);
        if (yearFirst) return SetMonthAndDay(first, second, third);
        // A year in front has the month behind it, also where people write days before months.
        return SetMonthAndDay(third, first, second) || SetDate(first, second, third) ||
               SetMonthAndDay(first, second, third);
    }

    // False when a separator stands there without a year.
    bool TakeYear(std::optional<int>& year) {
        bool separated = scanner.TakeIf(TokenKind::DateSeparator).has_value();
        year = scanner.TakeIf(TokenKind::Number);
        return year || !separated;
    }

    bool ParseAfterMonth(int month) {
        scanner.TakeIf(TokenKind::DateSeparator);
        std::optional<int> day = scanner.TakeIf(TokenKind::Number);
        std::optional<int> year;
        // The day is required, so "Jan 1999" fails with 1999 as the day. A file has the year in
        // front, hence none is accepted behind the day.
        if (!day || !TakeYear(year) || (year && InFileOrder())) return false;
        return SetDate(year.value_or(platform::clock().Now().year), month, *day);
    }

    // The number before the month can be the day or the year. "1999 Dec 31" fails as day 1999 and
    // passes with the two exchanged; likewise "31 Dec" still works where years come first.
    bool ParseYear(int first, int month) {
        std::optional<int> given;
        if (!TakeYear(given)) return false;
        if (InFileOrder()) return SetDate(first, month, given.value_or(1));
        int year = given.value_or(platform::clock().Now().year);
        int day = first;
        if (yearFirst) std::swap(year, day);
        return SetDate(year, month, day) || SetDate(day, month, year);
    }

    bool ParseTime() {
        std::optional<int> hour = scanner.TakeIf(TokenKind::Hour);
        if (!hour || !scanner.TakeIf(TokenKind::TimeSeparator)) return false;
        parts.hour = *hour;
        std::optional<int> last = scanner.TakeIf(TokenKind::Hour);
        // A second Hour token has another separator behind it, so it holds the minutes and the
        // seconds must follow. Otherwise the closing number is the minutes.
        if (last) {
            parts.minute = *last;
            if (!scanner.TakeIf(TokenKind::TimeSeparator)) return false;
        }
        std::optional<int> number = scanner.TakeIf(TokenKind::Number);
        if (!number) return false;
        (last ? parts.second : parts.minute) = *number;
        return ParseHalfOfDay();
    }

    bool ParseHalfOfDay() {
        bool pm = scanner.Is(TokenKind::Pm);
        if (!pm && !scanner.Is(TokenKind::Am)) return true;
        scanner.Take();
        if (parts.hour > 12) return false;
        // The remainder turns 12 into 0 first: 12 AM is 0, 12 PM is 12 and 3 PM is 15.
        parts.hour = parts.hour % 12 + (pm ? 12 : 0);
        return true;
    }

    Scanner scanner;
    const ValueTextRules& rules;
    DateOrder order;
    bool monthFirst;
    bool yearFirst;
    DateParts parts;
};

// "dd.MM.yyyy" writes dates with dots whatever sDate says.
char separatorOfDates(const International& settings, DateOrder order) {
    // Finds the first character of the short date format that isn't a day, month or year letter. A
    // "/" there only stands for the date separator of the settings.
    std::size_t place = settings.shortDate.find_first_not_of("dDmMyY");
    bool isOwn =
        order == DateOrder::Settings && place != settings.shortDate.npos && settings.shortDate[place] != '/';
    return isOwn ? settings.shortDate[place] : settings.dateSeparator;
}

}  // namespace

// The grammar knows dots from times alone. Where dates have dots too, three numbers with dots between them
// are a date: "24.12.2026", "24. 12. 2026" or "2026. 12. 24.". If the settings write times with dots as well,
// numbers that can be a time are one: "12.11.26".
bool parseDate(std::string_view text, const ValueTextRules& rules, DateOrder order, ORX_DATE& date) {
    auto parse = [&](std::string_view written) { return Parser(written, rules, order).Parse(date); };
    const char separator = separatorOfDates(rules.international, order);
    const bool isOfTimesToo = separator == rules.international.timeSeparator;
    // The unchanged text goes first here, so that "12.11.26" becomes a time before the loop can
    // make a date of it.
    if (isOfTimesToo && parse(text)) return true;
    // Without any separator, first + 1 wraps round to 0, the second search fails as well and the
    // loop is skipped.
    std::size_t first = text.find(separator), second;
    // Moves on by one separator at a time. With days first and dots in times, "14.30 24.12.2026"
    // fails with the first pair and passes with the second.
    for (; (second = text.find(separator, first + 1)) != text.npos; first = second) {
        std::string withDate(text);
        withDate[first] = withDate[second] = '/';
        const std::size_t last = text.find(separator, second + 1);
        // Blanks out the closing dot of "2026. 12. 24."; one with a digit behind it may belong to
        // a time and stays. At the end of the string the index reads its terminating NUL.
        if (last != text.npos && !platform::isDigit(withDate[last + 1])) withDate[last] = ' ';
        if (parse(withDate)) return true;
    }
    return !isOfTimesToo && parse(text);
}
