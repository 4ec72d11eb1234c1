#pragma once

#include <limits>

#include "designeragent/structure/arranging/column_places.h"

// Judges how hard it is to follow the joins between tables in columns, drawn as direct lines.
class ColumnLegibility {
public:
    explicit ColumnLegibility(const JoinedTables& joinedTables);

    // Less is better. Once it is more than `limit`, what it is doesn't matter.
    double CostOf(const TableColumns& columns, double limit = std::numeric_limits<double>::max());

    // Of the columns that were judged last.
    const ColumnPlaces& Places() const { return places; }
    int Crossings() const { return crossings; }  // joins that lie on each other count thrice
    int JoinsBehindTables() const { return joinsBehindTables; }
    double Work() const { return work; }  // that all judging took, about in nanoseconds

private:
    struct Line {
        const JoinedTables::Join* join;
        DrawingPoint from, to;  // from left to right
        int top, bottom;
        int firstColumn, lastColumn;
    };
    // Most lines lead to the next column, and those are compared faster.
    enum class Reach { nextColumn, elsewhere };

    void CollectLines(std::size_t columnCount);
    std::size_t StartOf(std::size_t column, Reach reach) const {
        return starts[2 * column + std::size_t(reach)];
    }
    Line LineOf(const JoinedTables::Join& join) const;
    void LeaveAtOneSide(const JoinedTables::Join& join, Line& line) const;

    double CostOfShape() const;
    int CountCrossings(std::size_t column);
    int CountCrossed(std::size_t place) const;
    double CostOfPassedTables(const Line& line, const TableColumns& columns);
    double CostOfLength(const Line& line) const;

    static std::int64_t SideOf(DrawingPoint point, const Line& line);
    static bool AreApart(const Line& line, DrawingPoint one, DrawingPoint other);
    static bool Cross(const Line& one, const Line& other);
    static bool ChangeSides(const Line& one, const Line& other);
    static bool LieOnEachOther(const Line& one, const Line& other);
    static bool Meets(const Line& line, const DrawingBox& box);

    const JoinedTables& group;
    ColumnPlaces places;
    std::vector<Line> lines;          // by the columns where they begin
    std::vector<std::size_t> starts;  // of the lines of each column and reach
    int sheet, mostHeight;
    int crossings = 0, joinsBehindTables = 0;
    double work = 0;
};
