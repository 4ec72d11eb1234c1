#include "reporting/documents/exports/text_export.h"

#include <algorithm>

#include "platform/text.h"

namespace mavik {

namespace {

std::string WithoutControls(std::string value) {
    std::replace_if(
        value.begin(), value.end(), [](char c) { return c == '\t' || c == '\r' || c == '\n'; }, ' ');
    return value;
}

std::string Quoted(std::string value) {
    if (value.find_first_of(",\"\r\n") == value.npos) return value;
    std::string text = "\"";
    for (char c : value) text.append(c == '"' ? 2 : 1, c);
    return text + '"';
}

std::string WriteLines(const ExportTable& table, ColumnNames names, char separator,
                       std::string (*form)(std::string)) {
    std::string text;
    auto endValue = [&](const ResultColumn* column) {
        text += column == table.columns.back() ? "\r\n" : std::string(1, separator);
    };
    if (names == ColumnNames::first) {
        for (const ResultColumn* column : table.columns) {
            text += form(column->Name());
            endValue(column);
        }
    }
    for (std::size_t row : table.rows) {
        for (const ResultColumn* column : table.columns) {
            text += form(toText(column->At(row)));
            endValue(column);
        }
    }
    return platform::fromUtf8(text);
}

}  // namespace

std::string exportAsText(const ExportTable& table, ColumnNames names) {
    return WriteLines(table, names, '\t', WithoutControls);
}

std::string exportAsCsv(const ExportTable& table, ColumnNames names) {
    return WriteLines(table, names, ',', Quoted);
}

}  // namespace mavik
