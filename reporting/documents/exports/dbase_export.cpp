/*
 * Writes a table as a header followed by rows of fixed width. For each column it first picks a
 * unique name, then a type that all its values fit, and then the width of its longest text; the
 * header needs all of these before the first row can be written. Types, widths and cells are all
 * based on textOf, so what is measured is also what is written.
 */
#include "reporting/documents/exports/dbase_export.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <stdexcept>
#include <vector>

#include "platform/character_kinds.h"
#include "platform/letter_case.h"
#include "platform/text.h"
#include "reporting/databases/written_value.h"
#include "reporting/documents/exports/little_endian.h"

namespace reporting {

namespace {

struct Field {
    const ResultColumn* column;
    std::string name;
    char type = 'C';  // C text, N number, D date
    std::size_t width = 1, decimals = 0;
};

// `others` holds the fields before this one, so earlier columns keep their plain names. Of two
// columns "Customer number" the first becomes CUSTOMER_N and the second CUSTOMER_2: the number
// takes the place of the last characters, and the name stays within ten.
std::string nameOf(const std::string& columnName, const std::vector<Field>& others) {
    constexpr std::size_t longest = 10;
    std::string name;
    for (const char c : platform::fromUtf8(columnName))
        name += platform::isLetterOrDigit(c) ? platform::toUpper(c) : '_';
    std::string unused = name.substr(0, longest);
    for (int number = 2; std::ranges::find(others, unused, &Field::name) != others.end(); number++) {
        std::string ending = std::to_string(number);
        unused = name.substr(0, longest - ending.size()) + ending;
    }
    return unused;
}

// Numbers have at most 20 characters, and no exponent.
bool fitsNumberField(const std::string& text) {
    constexpr std::size_t longest = 20;
    return text.size() <= longest && text.find_first_not_of("-0123456789.") == text.npos;
}

// 1.5e-7 becomes 0.00000015. Readers of dBASE keep 15 digits, so others are rounded off.
std::string withoutExponent(double fraction) {
    constexpr int keptDigits = 15;
    // The places up to the first digit that isn't zero, and 14 more. For 1.5e-7 the logarithm
    // rounds down to -7, which gives 21 decimals; the zeros at the end are then cut. Zero has no
    // logarithm and mustn't get here.
    const int decimals = keptDigits - 1 - static_cast<int>(std::floor(std::log10(std::abs(fraction))));
    // Enough for the smallest double, which takes 338 decimals, a sign and "0.".
    char digits[400];
    char* end = std::to_chars(digits, std::end(digits), fraction, std::chars_format::fixed, decimals).ptr;
    const std::string text(digits, end);
    return text.substr(0, text.find_last_not_of('0') + 1);
}

// Depends on the type of the field, which has to be set before widths are measured: a date field
// drops the hyphens, as in 20240531, while dates in a text field keep them.
std::string textOf(const Field& field, std::size_t row) {
    std::string text = platform::fromUtf8(writtenValue(*field.column, row));
    if (field.type == 'D') std::erase(text, '-');
    const Value value = field.column->At(row);
    const auto* number = std::get_if<double>(&value);
    // Written as a negation so that NaN, for which each comparison is false, also keeps its text.
    if (!number || !(std::abs(*number) < 1) || fitsNumberField(text)) return text;
    const std::string plain = withoutExponent(*number);
    // If the number is still too long without its exponent, the first text stays, and typeOf makes
    // the column text.
    return fitsNumberField(plain) ? plain : text;
}

bool isDay(const Value& value) {
    const auto* moment = std::get_if<DateTime>(&value);
    return moment && moment->IsDay();
}

// Numbers that don't fit and dates with a time make the whole column text.
char typeOf(const Field& field, const std::vector<std::size_t>& rows) {
    auto fitsNumber = [&](std::size_t row) { return fitsNumberField(textOf(field, row)); };
    auto fitsDate = [&](std::size_t row) {
        return field.column->IsMissing(row) || isDay(field.column->At(row));
    };
    const ValueType type = field.column->Type();
    // Both checks also hold for a table without rows, whose columns keep their number or date
    // type.
    if (type == ValueType::number && std::ranges::all_of(rows, fitsNumber)) return 'N';
    if (type == ValueType::date && std::ranges::all_of(rows, fitsDate)) return 'D';
    return 'C';
}

void measure(Field& field, const std::vector<std::size_t>& rows) {
    constexpr std::size_t widest = 254;
    if (field.type == 'D') field.width = 8;
    for (std::size_t row : rows) {
        std::string text = textOf(field, row);
        // The width starts at 1, so a column of empty texts still has a place. The longest text
        // and the most decimals may come from different rows: 12.5 and 3.75 give a width of 4 with
        // 2 decimals.
        field.width = std::max(field.width, text.size());
        std::size_t point = field.type == 'N' ? text.find('.') : text.npos;
        if (point != text.npos) field.decimals = std::max(field.decimals, text.size() - point - 1);
    }
    if (field.width > widest)
        throw std::length_error("dBASE can't have texts of more than 254 characters, as " +
                                field.column->Name() + " has.");
}

std::string header(const std::vector<Field>& fields, std::size_t rowCount) {
    constexpr std::size_t startSize = 32, fieldSize = 32;
    constexpr char version = 3, codePage1252 = 3;
    DateTime today = presentTime();
    // One more than the fields, for the mark at the start of each row that tells whether it is
    // deleted.
    std::size_t rowSize = 1;
    for (const Field& field : fields) rowSize += field.width;
    constexpr std::size_t widestRow = 65535;
    if (rowSize > widestRow) throw std::length_error("dBASE can't have rows of more than 65535 characters.");
    std::string header{version, char(today.year - 1900), char(today.month), char(today.day)};
    appendNumber(header, static_cast<std::uint32_t>(rowCount));
    // Where the first row begins: 32 bytes, 32 for each field and the closing "\r". With three
    // fields that is 129.
    appendNumber(header, static_cast<std::uint16_t>(startSize + fields.size() * fieldSize + 1));
    appendNumber(header, static_cast<std::uint16_t>(rowSize));
    header.append(17, '\0').append(1, codePage1252).append(2, '\0');
    for (const Field& field : fields) {
        std::string text = field.name;
        // Ten characters at most and a zero byte that ends the name. The rest of the 32 bytes is
        // filled with zeros too.
        text.resize(11);
        text += field.type;
        text.append(4, '\0').append(1, char(field.width)).append(1, char(field.decimals));
        text.resize(fieldSize);
        header += text;
    }
    return header + '\r';
}

}  // namespace

bool exportAsDbase(std::ostream& output, const ExportTable& table) {
    std::vector<Field> fields;
    for (const ResultColumn* column : table.columns) {
        Field field{column, nameOf(column->Name(), fields)};
        field.type = typeOf(field, table.rows);
        measure(field, table.rows);
        fields.push_back(std::move(field));
    }
    // Nothing is written until each column is measured, so a text that is too long throws before
    // there is any output.
    output << header(fields, table.rows.size());
    for (std::size_t row : table.rows) {
        // A blank marks a row that isn't deleted.
        output << ' ';
        for (const Field& field : fields) {
            // The subtraction can't go below zero, as measure saw the same texts of the same rows.
            std::string value = textOf(field, row), blanks(field.width - value.size(), ' ');
            output << (field.type == 'N' ? blanks + value : value + blanks);
        }
    }
    output << '\x1a';
    return table.FitsEngine();
}

}  // namespace reporting
