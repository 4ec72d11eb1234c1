#include "reporting/databases/written_value.h"

#include <cmath>

#include "reporting/databases/long_number.h"

namespace reporting {

std::string writtenValue(const ResultColumn& column, std::size_t row) {
    bool hasDigits = column.Type() == ValueType::number && !column.areSingles && !column.IsMissing(row);
    return hasDigits ? column.ExactText(row) : toText(column.At(row));
}

bool isLongNumber(const ResultColumn& column, std::size_t row) {
    constexpr double shortest = 1e15;
    Value value = column.At(row);
    const auto* number = std::get_if<double>(&value);
    if (!number || std::abs(*number) < shortest) return isLongNumber(value);
    return column.ExactText(row).find_first_not_of("-0123456789") == std::string::npos;
}

std::string digitsBeyondDouble(std::string_view text, const Value& number) {
    constexpr std::size_t mostOfDouble = 15;
    if (text.size() <= mostOfDouble || text.find_first_not_of("-0123456789.") != text.npos) return "";
    if (text.find('.') != text.npos) {
        text = text.substr(0, text.find_last_not_of('0') + 1);
        if (text.ends_with('.')) text.remove_suffix(1);
    }
    return text == toText(number) ? "" : std::string(text);
}

}  // namespace reporting
