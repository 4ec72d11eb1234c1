/*
 * Writes a table as a binary worksheet, one record after the other in a single pass.
 * exportAsWorksheet checks the limits, then writes the start record, the column widths, the names
 * if wanted, the cells row by row and the end record. addValue picks the kind of cell for each
 * value, and Worksheet turns it into a record with a format and a place. Texts pass through
 * inCodePage850, and Worksheet gathers whether characters were lost there, which becomes the
 * result of the export.
 */
#include "reporting/documents/exports/worksheet_export.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <stdexcept>
#include <string_view>

#include "platform/text.h"
#include "reporting/databases/written_value.h"
#include "reporting/documents/exports/little_endian.h"
#include "reporting/documents/exports/spreadsheet_days.h"

namespace reporting {

namespace {

// A file consists of records: a type, the length and the content.
enum Record : std::uint16_t { start = 0, end = 1, usedCells = 6, columnWidth = 8, number = 14, label = 15 };
enum Format : std::uint8_t { date = 0x72, time = 0x77, general = 0x7f };

// The characters 0xa0 to 0xff of code page 1252 in code page 850.
constexpr std::string_view toCodePage850 =
    "\xff\xad\xbd\x9c\xcf\xbe\xdd\xf5\xf9\xb8\xa6\xae\xaa\xf0\xa9\xee\xf8\xf1\xfd\xfc\xef\xe6\xf4\xfa"
    "\xf7\xfb\xa7\xaf\xac\xab\xf3\xa8\xb7\xb5\xb6\xc7\x8e\x8f\x92\x80\xd4\x90\xd2\xd3\xde\xd6\xd7\xd8"
    "\xd1\xa5\xe3\xe0\xe2\xe5\x99\x9e\x9d\xeb\xe9\xea\x9a\xed\xe8\xe1\x85\xa0\x83\xc6\x84\x86\x91\x87"
    "\x8a\x82\x88\x89\x8d\xa1\x8c\x8b\xd0\xa4\x95\xa2\x93\xe4\x94\xf6\x9b\x97\xa3\x96\x81\xec\xe7\x98";

// Relies on fromUtf8 giving code page 1252. Bytes below 0x80 stay as they are, those from 0xa0 on
// go through the table, and 0x80 to 0x9f have no entry there. A zero byte has to go as well, since
// zero ends a text within its record.
std::string inCodePage850(const std::string& text) {
    std::string converted = platform::fromUtf8(text);
    for (char& c : converted) {
        // Where char is signed, the comparison with 0xa0 would fail for all bytes without this
        // cast.
        auto byte = static_cast<unsigned char>(c);
        if (byte >= 0xa0)
            c = toCodePage850[byte - 0xa0];
        else if (byte >= 0x80 || byte == 0)
            c = '?';
    }
    return converted;
}

class Worksheet {
public:
    explicit Worksheet(std::ostream& file) : output(file) {}

    // The length field has 16 bits, so the content must stay below 65536 bytes.
    void Add(Record record, const std::string& content) {
        std::string head;
        appendNumber(head, record);
        appendNumber(head, static_cast<std::uint16_t>(content.size()));
        output << head << content;
    }

    void AddText(std::size_t row, std::size_t column, const std::string& text) {
        constexpr std::size_t longest = 240;
        const std::string converted = inCodePage850(text);
        // A question mark of the text itself is in both counts: "Why?" has 1 and 1. A lost
        // character raises only the first count. Once false, the flag stays false for the whole
        // worksheet.
        hasAllCharacters =
            hasAllCharacters && std::ranges::count(converted, '?') == std::ranges::count(text, '?');
        // The limit is for the converted bytes, so a text whose UTF-8 form is longer than 240
        // bytes may still fit.
        if (converted.size() > longest)
            throw std::length_error("A worksheet can't have texts of more than 240 characters.");
        // The apostrophe marks a left-aligned text and isn't shown. The zero byte ends the text.
        Add(label, Cell(general, row, column) + '\'' + converted + '\0');
    }

    void AddNumber(std::size_t row, std::size_t column, double value, Format format) {
        std::string content = Cell(format, row, column);
        appendNumber(content, value);
        Add(number, content);
    }

    // In characters. Texts don't wrap in these files, so a column is as wide as its longest one.
    void AddWidth(std::size_t column, const ExportTable& table) {
        constexpr std::size_t widest = 240, narrowest = 9, narrowestDate = 12, margin = 2;
        const bool isDate = table.columns[column]->Type() == ValueType::date;
        // Measures converted texts, since UTF-8 would count some characters twice or more. Losses
        // found here don't touch hasAllCharacters: AddText notes them when it writes the cells.
        std::size_t length = inCodePage850(table.columns[column]->Name()).size();
        for (const std::size_t row : table.rows)
            length = std::max(length, inCodePage850(table.ShownText(column, row)).size());
        std::string content;
        appendNumber(content, static_cast<std::uint16_t>(column));
        // The width has to fit into one byte, which the upper limit of 240 ensures. A date column
        // whose longest text has 8 characters gets 12 rather than 8 + 2 = 10.
        appendNumber(content, static_cast<std::uint8_t>(
                                  std::clamp(length + margin, isDate ? narrowestDate : narrowest, widest)));
        Add(columnWidth, content);
    }

    bool HasAllCharacters() const { return hasAllCharacters; }

private:
    // The record has the column before the row, the reverse of the parameters.
    static std::string Cell(Format format, std::size_t row, std::size_t column) {
        std::string place;
        appendNumber(place, format);
        appendNumber(place, static_cast<std::uint16_t>(column));
        appendNumber(place, static_cast<std::uint16_t>(row));
        return place;
    }

    std::ostream& output;
    bool hasAllCharacters = true;
};

void addValue(Worksheet& sheet, std::size_t row, std::size_t column, const Value& value) {
    struct {
        Worksheet& sheet;
        std::size_t row, column;
        void operator()(std::monostate) const {}
        // True is -1, the same number that numberOf uses for it in formulas.
        void operator()(bool truth) const { sheet.AddNumber(row, column, truth ? -1 : 0, general); }
        void operator()(std::int64_t whole) const { sheet.AddNumber(row, column, double(whole), general); }
        void operator()(double value) const {
            // Infinity and NaN become texts, so number cells hold finite values only.
            if (!std::isfinite(value)) return sheet.AddText(row, column, toText(value));
            sheet.AddNumber(row, column, value, general);
        }
        void operator()(const std::string& text) const { sheet.AddText(row, column, text); }
        void operator()(const DateTime& moment) const {
            std::optional<double> days = spreadsheetDays(moment);
            bool hasFormat = moment.IsDay() || moment.IsTimeAlone();  // none has both date and time
            // A moment with both a day and a time would lose one of them in either format, so it
            // becomes a text, as do moments for which spreadsheetDays gives nothing.
            if (!days || !hasFormat) return sheet.AddText(row, column, exactText(moment));
            sheet.AddNumber(row, column, *days, moment.IsDay() ? date : time);
        }
    } add{sheet, row, column};
    std::visit(add, value);
}

}  // namespace

bool exportAsWorksheet(std::ostream& output, const ExportTable& table, ColumnNames names) {
    constexpr std::size_t mostRows = 8192, mostColumns = 256;
    std::size_t row = names == ColumnNames::first ? 1 : 0;
    // The row of names counts too, which leaves 8191 rows for values. The check comes before the
    // first record, so a table that is too large leaves the stream untouched.
    if (table.rows.size() + row > mostRows || table.columns.size() > mostColumns)
        throw std::length_error("A worksheet can't have more than 8192 rows and 256 columns.");
    Worksheet sheet(output);
    sheet.Add(start, "\x06\x04");
    for (std::size_t column = 0; column < table.columns.size(); column++) sheet.AddWidth(column, table);
    std::vector<bool> areTexts;  // columns whose numbers would lose digits
    for (std::size_t column = 0; column < table.columns.size(); column++) {
        if (names == ColumnNames::first) sheet.AddText(0, column, table.columns[column]->Name());
        // Decided once for the whole column, so that its cells don't mix numbers and texts.
        areTexts.push_back(table.HasLongNumbers(column) || hasFractions(*table.columns[column]));
    }
    // Here source is a row of the columns and row one of the worksheet. They differ by the row of
    // names and wherever table.rows skips or reorders rows.
    for (std::size_t source : table.rows) {
        for (std::size_t column = 0; column < table.columns.size(); column++) {
            Value value = table.columns[column]->At(source);
            // Missing values keep out of writtenValue and reach addValue as they are, which writes
            // no cell for them.
            if (areTexts[column] && !isMissing(value)) value = writtenValue(*table.columns[column], source);
            addValue(sheet, row, column, value);
        }
        row++;
    }
    sheet.Add(end, "");
    return sheet.HasAllCharacters();
}

}  // namespace reporting
