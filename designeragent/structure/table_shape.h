#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "designeragent/settings/designer_settings.h"
#include "designeragent/structure/drawing_geometry.h"
#include "designeragent/structure/text_widths.h"
#include "reporting/universe/universe.h"

// The box that stands for a table: its name and one row for each shown column. Joins end at the rows.
class TableShape {
public:
    TableShape(const reporting::Universe& universe, const reporting::Table& table,
               const DesignerSettings& drawingSettings, TextWidths& widths);

    reporting::ElementId id;
    bool isOwn;
    bool isPlaced;  // false: the drawing has yet to choose its place
    int x = 0, y = 0;
    int width;
    std::string name;
    std::string aliasLine;  // "(country)" below the name of an alias; empty: none
    std::vector<reporting::TableColumn> columns;
    std::vector<std::vector<std::size_t>> joinsAtColumn;  // indexes of the joins that end at each column
    std::vector<std::size_t> joinsAtTitle;                // indexes of joins whose column is missing
    std::optional<std::int64_t> rowCount;                 // below the box; nothing: not counted or not shown

    int Height() const;
    DrawingBox Box() const { return {x, y, x + width, y + Height()}; }
    DrawingBox BoxWithCount() const { return {x, y, x + width, y + Height() + (rowCount ? gridUnit : 0)}; }
    int ShownColumnCount() const;
    int HiddenColumnCount() const;        // below or above the shown ones
    int ColumnOfRow(int row) const;       // row 0 is the first shown one
    int RowCentreY(int column) const;     // where joins of the column end: at the title if it isn't shown
    int RowAt(DrawingPoint point) const;  // the column at a point; -1: none
    DrawingBox BoxOfRow(int column) const;

    // A table with many columns shows a part of them at a time, and can be scrolled.
    int FirstRow() const { return firstRow; }
    int LastFirstRow() const { return HiddenColumnCount(); }
    void ScrollTo(int row) { firstRow = std::clamp(row, 0, LastFirstRow()); }
    DrawingBox ScrollStrip() const;  // where a scroll bar belongs
    bool IsAtLowerEdge(DrawingPoint point) const;
    int RowsDownTo(int lowerEdge) const;  // the number of rows above this edge
    DrawingBox BoxWithRows(int count) const;

private:
    int HeaderRows() const { return aliasLine.empty() ? 1 : 2; }
    std::vector<int> JoinedColumns() const;
    void ComputeWidth(const DesignerSettings& settings, TextWidths& widths);

    int gridUnit;
    reporting::TableRows rows;
    int mostRows;
    int firstRow;
};
