/*
 * Lays out a table as a box on the grid and translates between its columns, its rows and points in
 * the drawing. The constructor fixes the width, but heights are worked out at each call, because
 * they can depend on joinsAtColumn, which starts with an empty list for each column. Vertical
 * measures count grid units from the top, first the header rows and then the shown columns, so
 * Height, RowCentreY, RowAt and BoxWithRows have to change together.
 */
#include "designeragent/structure/table_shape.h"

#include <algorithm>
#include <cstdlib>

#include "designeragent/tables/row_counts.h"

TableShape::TableShape(const reporting::Universe& universe, const reporting::Table& table,
                       const DesignerSettings& drawingSettings, TextWidths& widths)
    : id(table.Id()),
      isOwn(table.IsOwn()),
      isPlaced(table->place.has_value()),
      name(table->name),
      columns(universe.ColumnsOf(table)),
      joinsAtColumn(columns.size()),
      rowCount(drawingSettings.areRowCountsShown ? rowCountOf(*table) : std::nullopt),
      gridUnit(int(drawingSettings.gridUnit)),
      rows(table->rows),
      mostRows(table->shownRows > 0 ? table->shownRows : std::max(1, int(drawingSettings.shownColumnCount))) {
    // The stored row may lie too far down for the columns there are: with 30 columns and 12 rows
    // it is limited to 18.
    firstRow = std::clamp(table->firstRow, 0, std::max(0, int(columns.size()) - mostRows));
    const reporting::Table* base = table->IsAlias() ? universe.Tables().Find(table->aliasOf) : nullptr;
    if (base && drawingSettings.areAliasLinesShown) aliasLine = "(" + (*base)->name + ")";
    if (isPlaced) {
        x = table->place->x * gridUnit;
        y = table->place->y * gridUnit;
    }
    // Has to follow the alias line, whose text counts towards the width.
    ComputeWidth(drawingSettings, widths);
}

void TableShape::ComputeWidth(const DesignerSettings& settings, TextWidths& widths) {
    int margin =
        (settings.isRaised ? gridUnit / 2 + 4 : 5) + (settings.areColumnTypesShown ? gridUnit + 1 : 0);
    int widest = std::max(widths.Of(name), widths.Of(aliasLine));
    for (const reporting::TableColumn& column : columns)
        widest = std::max(widest, widths.Of(column.name) + margin);
    width = snapped(widest + 2, gridUnit) + gridUnit;
}

std::vector<int> TableShape::JoinedColumns() const {
    std::vector<int> joined;
    for (std::size_t column = 0; column < joinsAtColumn.size(); column++) {
        if (!joinsAtColumn[column].empty()) joined.push_back(int(column));
    }
    return joined;
}

int TableShape::ShownColumnCount() const {
    switch (rows) {
        case reporting::TableRows::none: return 0;
        case reporting::TableRows::joinedColumns: return int(JoinedColumns().size());
        case reporting::TableRows::allColumns: break;
    }
    return std::min(int(columns.size()), mostRows);
}

int TableShape::HiddenColumnCount() const {
    return rows == reporting::TableRows::allColumns ? int(columns.size()) - ShownColumnCount() : 0;
}

int TableShape::Height() const {
    // With unit 10, one header row and 3 columns, all shown, the height is 10 * 5 + 5 = 55, the
    // same as in BoxWithRows(3).
    int halfRow = rows == reporting::TableRows::allColumns ? gridUnit / 2 : 0;
    return gridUnit * (HeaderRows() + 1 + ShownColumnCount()) + halfRow;
}

int TableShape::ColumnOfRow(int row) const {
    // The row isn't checked here: it has to be from 0 to ShownColumnCount() - 1.
    return rows == reporting::TableRows::joinedColumns ? JoinedColumns()[std::size_t(row)] : row + firstRow;
}

int TableShape::RowCentreY(int column) const {
    int title = y + gridUnit * HeaderRows();
    if (column < 0 || column >= int(columns.size()) || rows == reporting::TableRows::none) return title;
    // Joins of a column that is scrolled away end at the nearer end of the rows. With first row 5
    // and 10 rows shown, column 3 gives 0, the title, and column 20 gives 11, one line below the
    // last row.
    if (rows == reporting::TableRows::allColumns)
        return title + gridUnit * std::clamp(column - firstRow + 1, 0, ShownColumnCount() + 1);
    // Counts the joined columns up to this one, which needs their ascending order: if 2 and 5 are
    // joined, column 5 ends at the second line below the title.
    std::vector<int> joined = JoinedColumns();
    return title + gridUnit * int(std::ranges::upper_bound(joined, column) - joined.begin());
}

int TableShape::RowAt(DrawingPoint point) const {
    if (!Box().Contains(point)) return -1;
    // A row reaches half a unit above and below its line.
    int row = snapped(point.y + gridUnit / 2 - y, gridUnit) / gridUnit - HeaderRows() - 1;
    // With unit 10, one header row and the box at 0, a y of 15 gives row 0 and 25 gives row 1.
    // Points in the header give a negative row.
    return row >= 0 && row < ShownColumnCount() ? ColumnOfRow(row) : -1;
}

DrawingBox TableShape::BoxOfRow(int column) const {
    int centre = RowCentreY(column);
    return {x, centre - gridUnit / 2, x + width, centre + gridUnit / 2};
}

// ---- Scrolling and resizing

DrawingBox TableShape::ScrollStrip() const {
    int top = y + gridUnit * HeaderRows() + gridUnit / 2;
    return {x + width, top, x + width + gridUnit, y + Height()};
}

bool TableShape::IsAtLowerEdge(DrawingPoint point) const {
    return rows == reporting::TableRows::allColumns && point.x >= x && point.x <= x + width &&
           std::abs(point.y - y - Height()) <= gridUnit / 4;
}

int TableShape::RowsDownTo(int lowerEdge) const {
    int count = snapped(lowerEdge - y, gridUnit) / gridUnit - HeaderRows() - 1;
    // One row is the least, even without columns, where the inner maximum keeps the upper limit
    // from falling below the lower one.
    return std::clamp(count, 1, std::max(1, int(columns.size())));
}

DrawingBox TableShape::BoxWithRows(int count) const {
    return {x, y, x + width, y + gridUnit * (HeaderRows() + 1 + count) + gridUnit / 2};
}
