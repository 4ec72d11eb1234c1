/*
 * Gives exporters the text of a cell, the number format of a column and checks on what a format
 * can hold. Columns are pointers to those of the data provider, and `rows` picks and orders what
 * is exported, so the checks look at these rows alone.
 */
#include "reporting/documents/exports/export_table.h"

#include <algorithm>
#include <numeric>

#include "platform/text.h"
#include "reporting/databases/written_value.h"

namespace reporting {

std::string ExportTable::ShownText(std::size_t column, std::size_t row) const {
    const ResultColumn& shown = *columns[column];
    const std::optional<std::string>& format = shown.format.numberFormat;
    Value value = shown.At(row);
    // Long numbers skip their format and are written by writtenValue. So is a value for which the
    // formatter returns nothing.
    if (format && formatter.byFormat && !isMissing(value) && !isLongNumber(shown, row)) {
        if (std::optional<std::string> text = formatter.byFormat(value, *format)) return *text;
    }
    std::string text = writtenValue(shown, row);
    bool hasSign = shown.Type() == ValueType::number && formatter.withUserSign;
    return hasSign ? formatter.withUserSign(std::move(text)) : text;
}

std::string ExportTable::FormatOf(std::size_t column) const {
    const ResultColumn& shown = *columns[column];
    std::string format = shown.format.numberFormat.value_or("");
    // The first value that isn't missing stands for the whole column. Without a formatter or any
    // value the format can't be tried and is returned as it is.
    auto filled = std::ranges::find_if(rows, [&](std::size_t row) { return !shown.IsMissing(row); });
    if (format.empty() || !formatter.byFormat || filled == rows.end()) return format;
    return formatter.byFormat(shown.At(*filled), format) ? format : "";
}

bool ExportTable::FitsEngine() const {
    return std::ranges::all_of(columns, [&](const ResultColumn* column) {
        return platform::fitsEngine(column->Name()) &&
               (column->Type() != ValueType::text || std::ranges::all_of(rows, [&](std::size_t row) {
                    // Names are checked in each column, but values just in text columns.
                    return column->IsMissing(row) || platform::fitsEngine(column->TextAt(row));
                }));
    });
}

bool ExportTable::HasLongNumbers(std::size_t column) const {
    if (columns[column]->Type() != ValueType::number) return false;
    return std::ranges::any_of(rows, [&](std::size_t row) { return isLongNumber(*columns[column], row); });
}

ExportTable wholeTable(std::string title, const std::vector<ResultColumn>& columns) {
    ExportTable table{std::move(title), {}, {}};
    // Keeps addresses, so the vector has to outlive the table and mustn't grow meanwhile.
    for (const ResultColumn& column : columns) table.columns.push_back(&column);
    // The first column gives the number of rows; the others need as many.
    table.rows.resize(columns.empty() ? 0 : columns.front().Count());
    std::iota(table.rows.begin(), table.rows.end(), std::size_t{0});
    return table;
}

}  // namespace reporting
