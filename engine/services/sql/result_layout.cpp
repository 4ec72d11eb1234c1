#include "services/sql/result_layout.h"

#include <algorithm>

static int fitting(int room, int limit) {
    return std::max(limit ? std::min(room, limit) : room, 0);
}

SqlResultLayout::SqlResultLayout(ArrayPlace size, bool rowsFirst, int resultColumns, const Wishes& wishes)
    : swapped(rowsFirst), firstColumn(wishes.rowNumbers), firstRow(wishes.columnNames) {
    if (rowsFirst) std::swap(size.first, size.second);
    columns = std::min(fitting(size.first - firstColumn, wishes.maxColumns), resultColumns);
    rows = fitting(size.second - firstRow, wishes.maxRows);
}
