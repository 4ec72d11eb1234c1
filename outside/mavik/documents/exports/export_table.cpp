/*
 * Makes an export table that shows every row of every column; it keeps pointers into the given
 * list, which must outlive it.
 */
#include "outside/mavik/documents/exports/export_table.h"

#include <numeric>

namespace mavik {

ExportTable wholeTable(std::string title, const std::vector<ResultColumn>& columns) {
    ExportTable table{std::move(title), {}, {}};
    for (const ResultColumn& column : columns) table.columns.push_back(&column);
    // The first column sets the row count for all; without columns there are no rows.
    table.rows.resize(columns.empty() ? 0 : columns.front().Count());
    std::iota(table.rows.begin(), table.rows.end(), std::size_t{0});
    return table;
}

}  // namespace mavik
