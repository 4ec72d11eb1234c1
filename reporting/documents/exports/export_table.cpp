#include "reporting/documents/exports/export_table.h"

#include <algorithm>
#include <numeric>

#include "platform/text.h"
#include "reporting/databases/long_number.h"
#include "reporting/databases/written_value.h"

namespace reporting {

std::string ExportTable::ShownText(std::size_t column, std::size_t row) const {
    const std::optional<std::string>& format = columns[column]->format.numberFormat;
    Value value = columns[column]->At(row);
    bool isFormatted = format && formatValue && !isMissing(value) && !isLongNumber(value);
    return isFormatted ? formatValue(value, *format) : writtenValue(*columns[column], row);
}

bool ExportTable::FitsEngine() const {
    return std::ranges::all_of(columns, [&](const ResultColumn* column) {
        return platform::fitsEngine(column->Name()) &&
               (column->Type() != ValueType::text || std::ranges::all_of(rows, [&](std::size_t row) {
                    return column->IsMissing(row) || platform::fitsEngine(column->TextAt(row));
                }));
    });
}

bool ExportTable::HasLongNumbers(std::size_t column) const {
    if (columns[column]->Type() != ValueType::number) return false;
    return std::ranges::any_of(rows, [&](std::size_t row) { return isLongNumber(columns[column]->At(row)); });
}

ExportTable wholeTable(std::string title, const std::vector<ResultColumn>& columns) {
    ExportTable table{std::move(title), {}, {}};
    for (const ResultColumn& column : columns) table.columns.push_back(&column);
    table.rows.resize(columns.empty() ? 0 : columns.front().Count());
    std::iota(table.rows.begin(), table.rows.end(), std::size_t{0});
    return table;
}

}  // namespace reporting
