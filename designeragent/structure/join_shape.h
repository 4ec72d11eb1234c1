#pragma once

#include <array>
#include <vector>

#include "designeragent/structure/table_shape.h"

enum class JoinLineStyle { direct = 0, throughHandle = 1, orthogonal = 2, cutCorners = 3 };

// The line between the rows that a join compares.
class JoinShape {
public:
    struct End {
        std::size_t table;         // its place in the drawing
        std::vector<int> columns;  // by their places in the table
        bool leavesLeft = false;
        int elbow = 0;  // x of the vertical part
    };
    enum class Route { straight = 1, oneVertical = 3, twoVerticals = 5 };

    mavik::ElementId id = 0;
    bool isOwn = true;
    bool isDotted = false;
    std::array<End, 2> ends{};
    DrawingPoint handle;
    mavik::Cardinality cardinality = mavik::Cardinality::unknown;
    int optionalEnd = 0;  // 1 or 2
    Route route = Route::twoVerticals;

    // Leads the line anew between the tables.
    void Reroute(const std::vector<TableShape>& tables, const DesignerSettings& settings);
    // Follows tables that were moved, and keeps what the user led.
    void Relayout(const std::vector<TableShape>& tables, const DesignerSettings& settings);

    std::vector<std::vector<DrawingPoint>> Lines(const std::vector<TableShape>& tables,
                                                 const DesignerSettings& settings) const;
    bool IsNear(DrawingPoint point, const std::vector<TableShape>& tables,
                const DesignerSettings& settings) const;
    DrawingPoint EdgePoint(std::size_t end, int column, const std::vector<TableShape>& tables) const;

private:
    struct Rows {  // of one end
        int lowest, highest;
    };
    Rows RowsOf(std::size_t end, const std::vector<TableShape>& tables) const;
    int AnchorOf(std::size_t end, const std::vector<TableShape>& tables, int gridUnit) const;
    void ChooseSides(const std::vector<TableShape>& tables, const DesignerSettings& settings);
};
