/*
 * Turns a moment or number into the range of stored values that it stands for, with the SQL
 * expression to compare. Ranges of moments rely on the order of characters, those of numbers on
 * the place of the last written digit.
 */
#include "reporting/databases/query/sqlite_values.h"

#include <charconv>
#include <cmath>
#include <iterator>
#include <limits>

namespace reporting {

namespace {

constexpr int writtenDigits = 15;

// Writes 15 significant digits and reads them back. 0.1 survives this, but 0.1 + 0.2 comes back as
// 0.3 and differs.
bool hasFewDigits(double number) {
    char digits[64];
    char* end =
        std::to_chars(digits, std::end(digits), number, std::chars_format::scientific, writtenDigits - 1).ptr;
    double read = 0;
    std::from_chars(digits, end, read);
    return read == number;
}

}  // namespace

ValueRange keptMoments(const Moment& moment, const std::string& expression) {
    std::string plain = "replace(replace(" + expression + ", 'T', ' '), 'Z', '')";
    // ".500" becomes ".5". For ".000" nothing is found, and npos + 1 is 0, which leaves "".
    std::string fraction = moment.fraction.substr(0, moment.fraction.find_last_not_of(".0") + 1);
    std::string behind = Moment{moment.time, (fraction.empty() ? "." : fraction) + "0000001"}.Literal();
    if (fraction.empty() && moment.time.IsDay())
        return {Moment{moment.time, "", true}.Literal(), behind, plain};
    std::string from = Moment{moment.time, fraction}.Literal();
    const std::string_view noSeconds = ":00'}";
    // A shorter text sorts before its continuations, so a range from 10:30 includes 10:30:00 as
    // well.
    if (from.ends_with(noSeconds)) from.replace(from.size() - noSeconds.size(), noSeconds.size(), "'}");
    return {from, behind, plain};
}

// "+" and "-" sort before digits, but "~" sorts behind them. The date's own hyphens are in the
// first ten characters, which stay as they are. +00:00 must be removed before the other signs are
// replaced, or UTC would look like another zone.
std::string withZonesBehind(const std::string& moments) {
    return "(substr(" + moments + ", 1, 10) || replace(replace(replace(substr(" + moments +
           ", 11), '+00:00', ''), '+', '~'), '-', '~'))";
}

std::optional<ValueRange> numbersWrittenAs(const Value& value, const std::string& expression) {
    constexpr double firstLong = 1e14, behindLong = 1e15;
    const auto* whole = std::get_if<std::int64_t>(&value);
    const double number = whole ? static_cast<double>(*whole) : std::get<double>(value);
    // A whole number is what it is, unless its digits leave no place for a fraction.
    bool isLong = std::abs(number) >= firstLong && std::abs(number) < behindLong;
    if ((whole && !isLong) || !hasFewDigits(number)) return std::nullopt;
    // The power of ten of the 15th digit. For 123.45 it is 2 + 1 - 15 = -12, so half is 5e-13. For
    // the whole number 123456789012345 it is 0, and the range reaches 0.5 to either side.
    double place = std::floor(std::log10(std::abs(number))) + 1 - writtenDigits;
    double half = std::pow(10, place) / 2;
    if (half == 0) return std::nullopt;  // so small, numbers have fewer digits, and 0 is none of them
    // The number on the border may have been cut to either side.
    constexpr double infinity = std::numeric_limits<double>::infinity();
    return ValueRange{toText(std::nextafter(number - half, -infinity)),
                      toText(std::nextafter(number + half, infinity)), expression};
}

}  // namespace reporting
