/*
 * Decides how values are written where a double or a spreadsheet would lose digits. It compares
 * the typed value of a cell with the text that the column keeps for it, and prefers the text where
 * that says more.
 */
#include "reporting/databases/written_value.h"

#include <cmath>

namespace reporting {

std::string writtenValue(const ResultColumn& column, std::size_t row) {
    const Value value = column.At(row);
    if (const auto* moment = std::get_if<DateTime>(&value)) return exactText(*moment);
    // A missing number goes to toText, which makes it empty.
    bool hasDigits = column.Type() == ValueType::number && !column.IsMissing(row);
    return hasDigits ? column.ExactText(row) : toText(value);
}

bool isLongNumber(const Value& value) {
    constexpr std::int64_t longest = 999'999'999'999'999;
    const auto* whole = std::get_if<std::int64_t>(&value);
    // Two comparisons instead of std::abs, which is undefined for the lowest 64-bit integer.
    return whole && (*whole > longest || *whole < -longest);
}

bool isLongNumber(const ResultColumn& column, std::size_t row) {
    constexpr double shortest = 1e15;
    Value value = column.At(row);
    const auto* number = std::get_if<double>(&value);
    // 1e15 is the first number with 16 digits, so both branches draw the same line. Values that
    // are no numbers end here too.
    if (number ? std::abs(*number) < shortest : !isLongNumber(value)) return false;
    // A point or an exponent in the text means that it isn't written as an integer.
    return column.ExactText(row).find_first_not_of("-0123456789") == std::string::npos;
}

bool hasFractions(const ResultColumn& column) {
    for (std::size_t row = 0; column.Type() == ValueType::date && row < column.Count(); ++row) {
        const Value value = column.At(row);
        const auto* moment = std::get_if<DateTime>(&value);
        if (moment && moment->microsecond > 0) return true;
    }
    return false;
}

std::string digitsBeyondDouble(std::string_view text, const Value& number) {
    constexpr std::size_t mostOfDouble = 15;
    // SQLite writes large amounts with 15 digits, such as 1.23456789012346e+15. Zeros behind these would be
    // wrong.
    const auto* whole = std::get_if<std::int64_t>(&number);
    if (whole && isLongNumber(number) && text.find('e') != text.npos) return std::string(text);
    // 15 characters have at most 15 digits, which a double keeps.
    if (text.size() <= mostOfDouble || text.find_first_not_of("-0123456789.") != text.npos) return "";
    if (text.find('.') != text.npos) {
        // Otherwise "12345678901234.50" would differ from "12345678901234.5" below and seem to
        // have more digits than the double. Only zeros behind a point may go.
        text = text.substr(0, text.find_last_not_of('0') + 1);
        if (text.ends_with('.')) text.remove_suffix(1);
    }
    return text == toText(number) ? "" : std::string(text);
}

}  // namespace reporting
