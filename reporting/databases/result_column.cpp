#include "reporting/databases/result_column.h"

#include "platform/text.h"
#include "reporting/databases/written_value.h"

namespace reporting {

namespace {

bool isBlank(std::string_view text) {
    return text.find_first_not_of(' ') == text.npos;
}

// As some databases write a date that is none.
bool isZeroDate(std::string_view text) {
    return text == "0000-00-00" || text == "0000-00-00 00:00:00";
}

}  // namespace

ResultColumn::ResultColumn(std::string_view columnName, ValueType columnType)
    : name(platform::repairedUtf8(columnName)), type(columnType) {
    if (type == ValueType::date) values = Dates();
    if (type == ValueType::text) values = Texts();
}

Value ResultColumn::At(std::size_t row) const {
    if (missing[row]) return {};
    if (type == ValueType::text) return std::string(TextAt(row));
    if (auto* whole = std::get_if<WholeNumbers>(&values)) return (*whole)[row];
    if (auto* numbers = std::get_if<Numbers>(&values)) return numberValue((*numbers)[row]);
    if (type == ValueType::number) return parseNumber(TextAt(row));
    return std::get<Dates>(values)[row];
}

// Numbers stand in texts too, as soon as one has more digits than a double holds.
std::string_view ResultColumn::TextAt(std::size_t row) const {
    if (!std::holds_alternative<Texts>(values)) return {};
    auto& [characters, ends] = std::get<Texts>(values);
    std::size_t start = row ? ends[row - 1] : 0;
    return std::string_view(characters).substr(start, ends[row] - start);
}

void ResultColumn::AppendMissing() {
    if (type == ValueType::text) AppendCharacters({});
    if (type == ValueType::number) AppendNumber(std::int64_t{0});
    if (type == ValueType::date) std::get<Dates>(values).emplace_back();
    missing.push_back(true);
}

bool ResultColumn::Append(std::string_view text) {
    if (type == ValueType::text) {
        platform::isUtf8(text) ? AppendCharacters(text) : AppendCharacters(platform::toUtf8(text));
    } else if (isBlank(text) || (type == ValueType::date && isZeroDate(text))) {
        AppendMissing();
        return true;
    } else if (type == ValueType::number) {
        Value number = parseNumber(text);
        if (isMissing(number)) return false;
        std::string digits = digitsBeyondDouble(text, number);
        if (!digits.empty() && !std::holds_alternative<Texts>(values)) {
            ResultColumn written("", ValueType::text);
            for (std::size_t row = 0; row < Count(); ++row)
                written.AppendCharacters(missing[row] ? "" : toText(At(row)));
            values = std::move(written.values);
        }
        digits.empty() ? AppendNumber(number) : AppendCharacters(digits);
    } else {
        std::optional<DateTime> moment = dates ? dates->Read(text) : parseDateTime(text);
        if (!moment) return false;
        std::get<Dates>(values).push_back(*moment);
    }
    missing.push_back(false);
    return true;
}

void ResultColumn::AppendCharacters(std::string_view text) {
    auto& [characters, ends] = std::get<Texts>(values);
    characters += text;
    ends.push_back(characters.size());
}

void ResultColumn::AppendNumber(const Value& number) {
    if (std::holds_alternative<Texts>(values)) return AppendCharacters(toText(number));
    auto* cell = std::get_if<std::int64_t>(&number);
    auto* whole = std::get_if<WholeNumbers>(&values);
    if (whole && cell) {
        whole->push_back(*cell);
        return;
    }
    if (whole) values = Numbers(whole->begin(), whole->end());
    std::get<Numbers>(values).push_back(cell ? static_cast<double>(*cell) : std::get<double>(number));
}

void ResultColumn::Reorder(const std::vector<std::size_t>& order) {
    ResultColumn sorted(name, type);
    sorted.format = format;
    bool areTexts = std::holds_alternative<Texts>(values);
    if (areTexts) sorted.values = Texts();
    for (std::size_t row : order) {
        if (areTexts) {
            sorted.AppendCharacters(TextAt(row));
        } else if (auto* dates = std::get_if<Dates>(&values)) {
            std::get<Dates>(sorted.values).push_back((*dates)[row]);
        } else {
            sorted.AppendNumber(missing[row] ? std::int64_t{0} : At(row));
        }
        sorted.missing.push_back(missing[row]);
    }
    *this = std::move(sorted);
}

}  // namespace reporting
