/*
 * Stores a result column as parallel arrays: the values in a container for their type, and a flag
 * for each row that tells whether its value is missing. Append reads a database's text according
 * to the type and refuses one that doesn't fit; BecomeText can then turn the rows so far into
 * texts. Numbers are doubles, and digits that a double would lose are kept aside with their row,
 * where At and ExactText look first.
 */
#include "reporting/databases/result_column.h"

#include <algorithm>
#include <charconv>

#include "platform/text.h"
#include "platform/text_parts.h"
#include "reporting/databases/written_value.h"

namespace reporting {

namespace {

bool isBlank(std::string_view text) {
    return text.find_first_not_of(' ') == text.npos;
}

// MariaDB's date without a value.
bool isZeroDate(std::string_view text) {
    return text.starts_with("0000-00-00") && text.find_first_not_of("0-: .") == text.npos;
}

}  // namespace

// The start of a text is the end of the one before. "ab", "" and "c" are stored as "abc" with the
// ends 2, 2 and 3.
void ResultColumn::Texts::Append(std::string_view text) {
    characters += text;
    ends.push_back(characters.size());
}

std::string_view ResultColumn::Texts::At(std::size_t index) const {
    std::size_t start = index ? ends[index - 1] : 0;
    return std::string_view(characters).substr(start, ends[index] - start);
}

ResultColumn::ResultColumn(std::string_view columnName, ValueType columnType)
    : name(platform::repairedUtf8(columnName)), type(columnType) {
    // A variant starts with its first alternative, Numbers, so a column of numbers needs no
    // assignment.
    if (type == ValueType::date) values = Dates();
    if (type == ValueType::text) values = Texts();
}

Value ResultColumn::At(std::size_t row) const {
    if (missing[row]) return {};
    if (type == ValueType::text) return std::string(TextAt(row));
    if (type == ValueType::date) return std::get<Dates>(values)[row];
    if (std::optional<std::string_view> exact = FindExact(row)) return parseNumber(*exact);
    return numberValue(std::get<Numbers>(values)[row]);
}

std::string_view ResultColumn::TextAt(std::size_t row) const {
    return std::get<Texts>(values).At(row);
}

std::string ResultColumn::ExactText(std::size_t row) const {
    if (std::optional<std::string_view> exact = FindExact(row)) return std::string(*exact);
    return toText(At(row));
}

std::optional<std::string_view> ResultColumn::FindExact(std::size_t row) const {
    // The binary search needs ascending rows. It gives the first row that isn't below the wanted
    // one, so the row must still be compared.
    auto found = std::ranges::lower_bound(exactRows, row);
    if (found == exactRows.end() || *found != row) return std::nullopt;
    return exactTexts.At(std::size_t(found - exactRows.begin()));
}

void ResultColumn::KeepExact(std::size_t row, std::string_view text) {
    exactRows.push_back(row);
    exactTexts.Append(text);
}

// A missing value takes a placeholder in the values, so that one index fits both arrays.
void ResultColumn::AppendMissing() {
    if (type == ValueType::text) std::get<Texts>(values).Append({});
    if (type == ValueType::number) std::get<Numbers>(values).push_back(0);
    if (type == ValueType::date) std::get<Dates>(values).emplace_back();
    missing.push_back(true);
}

// A value that is accepted adds one entry to the values and one to the flags, and a refused one
// adds neither. Blank texts are missing values in columns of numbers and dates, but remain texts
// in a column of texts.
bool ResultColumn::Append(std::string_view text) {
    if (type == ValueType::text) {
        std::get<Texts>(values).Append(platform::isUtf8(text) ? text : platform::toUtf8(text));
    } else if (isBlank(text) || (type == ValueType::date && isZeroDate(text))) {
        AppendMissing();
        return true;
    } else if (!(type == ValueType::number ? AppendNumber(text) : AppendDate(text))) {
        return false;
    }
    missing.push_back(false);
    return true;
}

// The old values and type must stay until the last row is written, because writtenValue reads them
// from this column. The flags of missing rows remain valid, as the rows keep their places.
void ResultColumn::BecomeText() {
    Texts texts;
    for (std::size_t row = 0; row < Count(); ++row) texts.Append(writtenValue(*this, row));
    values = std::move(texts);
    type = ValueType::text;
    exactRows.clear();
    exactTexts = {};
}

bool ResultColumn::AppendNumber(std::string_view text) {
    text = platform::trimmed(text);
    const Value read = parseNumber(text);
    if (isMissing(read)) return false;
    const auto* whole = std::get_if<std::int64_t>(&read);
    const double number = whole ? static_cast<double>(*whole) : std::get<double>(read);
    std::get<Numbers>(values).push_back(number);
    // Append adds the flag of this row afterwards, so missing.size() is still the row's own index
    // here.
    if (std::string exact = digitsBeyondDouble(text, numberValue(number)); !exact.empty())
        KeepExact(missing.size(), exact);
    return true;
}

bool ResultColumn::AppendDate(std::string_view text) {
    std::optional<DateTime> moment = dates ? dates->Read(text) : parseDateTime(text);
    // Without their time zones, 10:00+01:00 and 10:00+05:00 would look the same.
    if (!moment || (!dates && isOfOtherZone(text))) return false;
    std::get<Dates>(values).push_back(*moment);
    return true;
}

// Without a precision, to_chars writes the shortest digits that identify the float. So 0.1f is
// stored as 0.1, while widening it to a double would give about 0.10000000149.
void ResultColumn::AppendReal(float number) {
    char digits[64];
    Append({digits, std::size_t(std::to_chars(digits, std::end(digits), number).ptr - digits)});
}

void ResultColumn::Reorder(const std::vector<std::size_t>& order) {
    ResultColumn sorted(name, type);
    sorted.format = format;
    sorted.dates = dates;
    for (std::size_t row : order) {
        if (type == ValueType::text) {
            std::get<Texts>(sorted.values).Append(TextAt(row));
        } else if (type == ValueType::date) {
            std::get<Dates>(sorted.values).push_back(std::get<Dates>(values)[row]);
        } else {
            std::get<Numbers>(sorted.values).push_back(std::get<Numbers>(values)[row]);
        }
        // The flag follows after this, so the size is the new row's index. As it grows with each
        // row, the exact rows are ascending again, whatever the order is.
        if (auto exact = FindExact(row)) sorted.KeepExact(sorted.missing.size(), *exact);
        sorted.missing.push_back(missing[row]);
    }
    *this = std::move(sorted);
}

}  // namespace reporting
