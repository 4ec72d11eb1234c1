#pragma once

#include <string>
#include <vector>

#include "designeragent/settings/designer_settings.h"
#include "designeragent/structure/drawing_geometry.h"
#include "designeragent/structure/text_editor.h"
#include "outside/mavik/universe/universe.h"

// The box that stands for a table: its name and one row for each shown column. Joins end at the rows.
class TableShape {
public:
    TableShape(const mavik::Universe& universe, const mavik::Table& table,
               const DesignerSettings& drawingSettings, const TextWidth& textWidth);

    mavik::ElementId id;
    bool isOwn;
    bool isPlaced;  // else its place is still to be found
    int x = 0, y = 0;
    int width;
    std::string name;
    std::string aliasLine;  // "(country)" below the name of an alias; empty: none
    std::vector<mavik::TableColumn> columns;
    std::vector<std::vector<std::size_t>> joinsAtColumn;  // places of the joins that end there

    int Height() const;
    DrawingBox Box() const { return {x, y, x + width, y + Height()}; }
    int ShownRowCount() const;
    int HiddenRowCount() const;        // below or above the shown ones
    int ColumnOfRow(int row) const;    // row 0 is the first shown one
    int RowCentreY(int column) const;  // where joins of the column end; that of the title when it isn't shown
    int RowAt(DrawingPoint point) const;  // the column; -1: no row is there
    int JoinEndCount() const;

private:
    int HeaderRows() const { return aliasLine.empty() ? 1 : 2; }
    std::vector<int> JoinedColumns() const;
    void ComputeWidth(const DesignerSettings& settings, const TextWidth& textWidth);

    int gridUnit;
    mavik::TableRows rows;
    int mostRows;
    int firstRow;
};
