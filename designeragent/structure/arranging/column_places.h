#pragma once

#include "designeragent/structure/arranging/table_columns.h"

// Where the tables of a group stand: its columns side by side, each in the middle of the tallest one's
// height.
class ColumnPlaces {
public:
    explicit ColumnPlaces(const JoinedTables& joinedTables);

    void Update(const TableColumns& columns);
    // The same with room between the columns for the upright parts of joins, so that none lies on another.
    void UpdateWithRoomForJoins(const TableColumns& columns);

    DrawingPoint Of(std::size_t table) const { return places[table]; }
    int ColumnOf(std::size_t table) const { return columnNumbers[table]; }
    int RightEdgeOf(int column) const { return rightEdges[std::size_t(column)]; }
    int Width() const { return width; }
    int Height() const { return height; }

    struct UprightLine {  // of joins, between two columns
        int top, bottom;
    };

private:
    std::vector<std::vector<UprightLine>> LinesBehindColumns(std::size_t columnCount) const;

    const JoinedTables& group;
    std::vector<int> gaps;  // behind each column; none: as usual
    std::vector<DrawingPoint> places;
    std::vector<int> columnNumbers, rightEdges;
    int width = 0, height = 0;
};
