/*
 * Writes tables as lines of values parted by tabs or commas. Both exports first choose the
 * encoding for their whole output and put a byte order mark before UTF-8. Then writeLines builds
 * each line with the separator and escaping of its LineStyle, and converts it only when it is
 * complete.
 */
#include "reporting/documents/exports/text_export.h"

#include <algorithm>

#include "platform/text.h"
#include "reporting/databases/written_value.h"

namespace reporting {

namespace {

constexpr const char* byteOrderMark = "\xef\xbb\xbf";

// Nothing is quoted here, so a tab or line end within a value would start a new cell or row.
// "\r\n" becomes two blanks.
std::string withoutTabs(std::string value) {
    std::replace_if(
        value.begin(), value.end(), [](char c) { return c == '\t' || c == '\r' || c == '\n'; }, ' ');
    return value;
}

// Values without commas, quotes or line ends stay as they are; a"b becomes "a""b".
std::string quoted(std::string value) {
    if (value.find_first_of(",\"\r\n") == value.npos) return value;
    std::string text = "\"";
    for (char c : value) text.append(c == '"' ? 2 : 1, c);
    return text + '"';
}

struct LineStyle {
    char separator;
    const char* emptyLine;  // what a line with a single empty value consists of
    std::string (*escape)(std::string);
    bool isUtf8;
};

void writeLines(std::ostream& output, const ExportTable& table, ColumnNames names, const LineStyle& style) {
    std::string line;
    auto add = [&](std::string value) { line += style.escape(std::move(value)) + style.separator; };
    auto endLine = [&] {
        line.pop_back();
        if (line.empty()) line = style.emptyLine;
        output << (style.isUtf8 ? line : platform::fromUtf8(line)) << "\r\n";
        line.clear();
    };
    // Without columns, a line would stay empty, and endLine couldn't take the last separator off
    // it.
    if (table.columns.empty()) return;
    if (names == ColumnNames::first) {
        for (const ResultColumn* column : table.columns) add(column->Name());
        endLine();
    }
    for (std::size_t row : table.rows) {
        for (const ResultColumn* column : table.columns) add(writtenValue(*column, row));
        endLine();
    }
}

}  // namespace

void exportAsText(std::ostream& output, const std::vector<ExportTable>& tables, ColumnNames names) {
    // A single table that doesn't fit turns all of them to UTF-8, as they share one output.
    bool isUtf8 = !std::ranges::all_of(tables, &ExportTable::FitsEngine);
    if (isUtf8) output << byteOrderMark;
    for (const ExportTable& table : tables) {
        if (&table != tables.data()) output << "\r\n";
        writeLines(output, table, names, {'\t', "", withoutTabs, isUtf8});
    }
}

void exportAsCsv(std::ostream& output, const ExportTable& table, ColumnNames names) {
    bool isUtf8 = !table.FitsEngine();
    if (isUtf8) output << byteOrderMark;
    // Most programs skip empty lines.
    writeLines(output, table, names, {',', "\"\"", quoted, isUtf8});
}

}  // namespace reporting
