#pragma once

#include <array>
#include <vector>

#include "designeragent/structure/table_shape.h"

enum class JoinLineStyle { direct = 0, throughHandle = 1, orthogonal = 2, cutCorners = 3 };
bool hasRightAngles(const DesignerSettings& settings);

// The line of a join, between the rows of the columns that it compares.
class JoinShape {
public:
    struct End {
        std::size_t table;         // index in the drawing
        std::vector<int> columns;  // indexes in the table; -1: the column is missing
        bool leavesLeft = false;
        int elbow = 0;  // x of the vertical part
    };
    enum class Route { straight = 1, oneVertical = 3, twoVerticals = 5 };
    // The part of a line that a user moves. A line without right angles has only a handle.
    enum class Part { none, firstVertical, middle, secondVertical, handle };

    reporting::ElementId id = 0;
    bool isOwn = true;
    bool isDotted = false;
    bool isRouted = false;  // by a user, whose route it keeps
    std::array<End, 2> ends{};
    DrawingPoint handle;
    reporting::Cardinality cardinality = reporting::Cardinality::unknown;
    int optionalEnd = 0;  // 1 or 2
    Route route = Route::twoVerticals;

    // Computes the route between the tables. A user's route is kept as far as the tables allow.
    void Update(const std::vector<TableShape>& tables, const DesignerSettings& settings);
    void LeaveAt(std::array<bool, 2> leftSides, const std::vector<TableShape>& tables,
                 const DesignerSettings& settings);

    const std::vector<std::vector<DrawingPoint>>& Lines() const { return lines; }
    const DrawingBox& Box() const { return box; }  // of the lines
    bool IsNear(DrawingPoint point, int gridUnit) const;
    DrawingPoint EdgePoint(std::size_t end, int column, const std::vector<TableShape>& tables) const;

    Part PartAt(DrawingPoint point, const DesignerSettings& settings) const;
    Part PartToMove(DrawingPoint distance, const DesignerSettings& settings) const;  // in this direction
    void MovePart(Part part, DrawingPoint distance, const std::vector<TableShape>& tables,
                  const DesignerSettings& settings);

private:
    void Reroute(const std::vector<TableShape>& tables, int unit);
    void Relayout(const std::vector<TableShape>& tables, int unit);
    void DrawLines(const std::vector<TableShape>& tables, const DesignerSettings& settings);

    struct Rows {  // of one end
        int lowest, highest;
    };
    Rows RowsOf(std::size_t end, const std::vector<TableShape>& tables) const;
    int AnchorOf(std::size_t end, const std::vector<TableShape>& tables, int gridUnit) const;
    DrawingPoint Halfway(const std::vector<TableShape>& tables, int gridUnit) const;
    void ChooseSides(const std::vector<TableShape>& tables, int gridUnit);
    // Moves the vertical part that both ends share between the tables.
    void KeepBetween(const std::vector<TableShape>& tables, int gridUnit);

    std::vector<std::vector<DrawingPoint>> lines;
    DrawingBox box;
};
