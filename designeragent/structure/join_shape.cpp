/*
 * Works out how a join is drawn between two tables, finds the part of it near a point and moves
 * that part. Update leads from sides to lines: it chooses the sides, routes the join anew, fits
 * its elbows to the tables and draws the lines, each step using the results of the one before. A
 * join with `isRouted` set keeps its elbows and handle as far as the tables allow. Finding a part
 * relies on the order of lines and points that DrawLines gives them.
 */
#include "designeragent/structure/join_shape.h"

#include <cmath>
#include <cstdlib>
#include <limits>
#include <utility>

namespace {

// The distance to the line between two points, not beyond its ends. From (5, 3) to the line from
// (0, 0) to (10, 0), `along` is 50 / 100 = 0.5 and the distance 3. A line without length is taken
// as its first point, which avoids a division by zero.
double distanceToLine(DrawingPoint point, DrawingPoint from, DrawingPoint to) {
    double dx = to.x - from.x, dy = to.y - from.y;
    double length = dx * dx + dy * dy;
    double along = length == 0 ? 0 : ((point.x - from.x) * dx + (point.y - from.y) * dy) / length;
    along = std::clamp(along, 0.0, 1.0);
    return std::hypot(point.x - from.x - along * dx, point.y - from.y - along * dy);
}

}  // namespace

bool hasRightAngles(const DesignerSettings& settings) {
    return settings.joinLineStyle >= std::uint32_t(JoinLineStyle::orthogonal);
}

JoinShape::Rows JoinShape::RowsOf(std::size_t end, const std::vector<TableShape>& tables) const {
    // Begins with the limits the wrong way round, so that the first column sets both. An end
    // without columns would leave them so. The lowest row is the one with the smallest y, the
    // upper one in the drawing.
    Rows rows{std::numeric_limits<int>::max(), std::numeric_limits<int>::min()};
    for (int column : ends[end].columns) {
        int y = tables[ends[end].table].RowCentreY(column);
        rows = {std::min(rows.lowest, y), std::max(rows.highest, y)};
    }
    return rows;
}

// The place one grid unit outside the table, at the side where the line leaves. Elbows don't come
// nearer to the table than this.
int JoinShape::AnchorOf(std::size_t end, const std::vector<TableShape>& tables, int gridUnit) const {
    const TableShape& table = tables[ends[end].table];
    return ends[end].leavesLeft ? table.x - gridUnit : table.x + table.width + gridUnit;
}

DrawingPoint JoinShape::EdgePoint(std::size_t end, int column, const std::vector<TableShape>& tables) const {
    const TableShape& table = tables[ends[end].table];
    return {ends[end].leavesLeft ? table.x : table.x + table.width, table.RowCentreY(column)};
}

// The point where the direct lines of a join with several columns meet.
DrawingPoint JoinShape::Halfway(const std::vector<TableShape>& tables, int gridUnit) const {
    std::array<Rows, 2> rows = {RowsOf(0, tables), RowsOf(1, tables)};
    return {(AnchorOf(0, tables, gridUnit) + AnchorOf(1, tables, gridUnit)) / 2,
            ((rows[0].lowest + rows[0].highest) / 2 + (rows[1].lowest + rows[1].highest) / 2) / 2};
}

void JoinShape::ChooseSides(const std::vector<TableShape>& tables, int gridUnit) {
    const TableShape& first = tables[ends[0].table];
    const TableShape& second = tables[ends[1].table];
    if (second.x > first.x + first.width) {
        ends[0].leavesLeft = false;
        ends[1].leavesLeft = true;
    } else if (first.x > second.x + second.width) {
        ends[0].leavesLeft = true;
        ends[1].leavesLeft = false;
    } else {
        // The tables overlap in x or touch, so both ends leave at the same side and the line runs
        // around them. It is the left one if the second table's rows begin higher and there is
        // more than a grid unit of room left of the first.
        bool isLeft = RowsOf(1, tables).lowest < RowsOf(0, tables).lowest && first.x > gridUnit;
        ends[0].leavesLeft = ends[1].leavesLeft = isLeft;
    }
}

void JoinShape::Update(const std::vector<TableShape>& tables, const DesignerSettings& settings) {
    int unit = int(settings.gridUnit);
    if (!isRouted || settings.hasAutomaticJoinSides) ChooseSides(tables, unit);
    if (!isRouted) Reroute(tables, unit);
    // Direct lines leave elbows and route as they are, for a later change back to right angles.
    if (hasRightAngles(settings)) Relayout(tables, unit);
    DrawLines(tables, settings);
}

// Reroute comes before `isRouted` is set and does here what Update then leaves out. With it set,
// Update keeps the given sides unless sides are automatic.
void JoinShape::LeaveAt(std::array<bool, 2> leftSides, const std::vector<TableShape>& tables,
                        const DesignerSettings& settings) {
    for (std::size_t end : {0, 1}) ends[end].leavesLeft = leftSides[end];
    Reroute(tables, int(settings.gridUnit));
    isRouted = true;
    Update(tables, settings);
}

void JoinShape::Reroute(const std::vector<TableShape>& tables, int unit) {
    std::array<Rows, 2> rows = {RowsOf(0, tables), RowsOf(1, tables)};
    std::array<int, 2> anchors = {AnchorOf(0, tables, unit), AnchorOf(1, tables, unit)};
    handle.y = snapped(
        (std::max(rows[0].highest, rows[1].highest) + std::min(rows[0].lowest, rows[1].lowest)) / 2, unit);

    if (ends[0].leavesLeft == ends[1].leavesLeft) {
        // The anchor farther out keeps the upright part clear of both tables.
        int outermost =
            ends[0].leavesLeft ? std::min(anchors[0], anchors[1]) : std::max(anchors[0], anchors[1]);
        ends[0].elbow = ends[1].elbow = handle.x = outermost;
    } else {
        int middle = (anchors[0] + anchors[1]) / 2;
        // True if each end leaves towards the other, so that one upright part halfway between the
        // anchors is enough. Otherwise each end turns at its own anchor and a level part joins the
        // two.
        bool runsBetween = ends[1].leavesLeft == (anchors[0] < anchors[1]);
        ends[0].elbow = runsBetween ? snapped(middle, unit) : anchors[0];
        ends[1].elbow = runsBetween ? snapped(middle, unit) : anchors[1];
        handle.x = middle;
        bool isFlat = std::abs(rows[0].highest - rows[1].highest) <= 2 * unit;
        // At nearly equal heights a level part in the middle would run back through the tables, so
        // it goes below the rows. With a unit of 12 and single rows at 54 and 66 it is put at 90,
        // which Relayout snaps to 84.
        if (!runsBetween && isFlat && std::abs(anchors[0] - anchors[1]) >= 2 * unit)
            handle.y = std::max(rows[0].highest, rows[1].highest) + 2 * unit;
    }
}

void JoinShape::Relayout(const std::vector<TableShape>& tables, int unit) {
    std::array<int, 2> anchors = {AnchorOf(0, tables, unit), AnchorOf(1, tables, unit)};
    for (std::size_t end : {0, 1}) {
        int& elbow = ends[end].elbow;
        // A table may have moved since the elbow was set; this pushes the elbow out to the anchor
        // if it would be nearer to the table or behind it.
        elbow = ends[end].leavesLeft ? std::min(elbow, anchors[end]) : std::max(elbow, anchors[end]);
    }
    if (ends[0].leavesLeft == ends[1].leavesLeft) {
        int outer = ends[0].leavesLeft ? std::min(ends[0].elbow, ends[1].elbow)
                                       : std::max(ends[0].elbow, ends[1].elbow);
        ends[0].elbow = ends[1].elbow = outer;
    } else if (ends[0].elbow != ends[1].elbow &&
               (ends[0].elbow < ends[1].elbow) != (anchors[0] < anchors[1])) {
        // Elbows that have passed each other would make the level part turn back, so both go to
        // the middle between the anchors.
        ends[0].elbow = ends[1].elbow = snapped((anchors[0] + anchors[1]) / 2, unit);
    }

    route = Route::twoVerticals;
    handle = {(ends[0].elbow + ends[1].elbow) / 2, snapped(handle.y, unit)};
    // With two upright parts the handle keeps its own height, which a user may have chosen. With
    // one, its height follows from the rows below.
    if (ends[0].elbow != ends[1].elbow) return;
    std::array<Rows, 2> rows = {RowsOf(0, tables), RowsOf(1, tables)};
    // As no lowest row exceeds its highest, both equations hold just if all rows of both ends are
    // at one height.
    bool isLevel = rows[0].lowest == rows[1].highest && rows[1].lowest == rows[0].highest;
    route = isLevel ? Route::straight : Route::oneVertical;
    handle.y = (std::max(rows[0].highest, rows[1].highest) + std::min(rows[0].lowest, rows[1].lowest)) / 2;
}

void JoinShape::DrawLines(const std::vector<TableShape>& tables, const DesignerSettings& settings) {
    int unit = int(settings.gridUnit);
    bool isOrthogonal = hasRightAngles(settings);
    bool isDirect = settings.joinLineStyle == std::uint32_t(JoinLineStyle::direct);
    bool isSimple = isDirect && ends[0].columns.size() == 1 && ends[1].columns.size() == 1;
    DrawingPoint meeting = isDirect ? Halfway(tables, unit) : handle;
    lines.clear();
    // The lines of the first end come before those of the second. At right angles, points 1 and 2
    // bound the upright part, and points 2 and 3 this end's half of the level part; PartAt counts
    // on that.
    for (std::size_t end : {0, 1}) {
        for (int column : ends[end].columns) {
            DrawingPoint edge = EdgePoint(end, column, tables);
            std::vector<DrawingPoint> line{edge};
            if (isOrthogonal) {
                line.push_back({ends[end].elbow, edge.y});
                if (route != Route::straight) line.push_back({ends[end].elbow, handle.y});
                if (route == Route::twoVerticals) line.push_back(handle);
            } else {
                line.push_back({edge.x + (ends[end].leavesLeft ? -unit : unit), edge.y});
                if (!isSimple) line.push_back(meeting);
            }
            lines.push_back(std::move(line));
        }
    }
    if (!isOrthogonal && isSimple) {
        // Two ends with one column each become a single line of four points: edge, stub, stub,
        // edge. The second line must be read before it is dropped.
        lines[0].push_back(lines[1][1]);
        lines[0].push_back(lines[1][0]);
        lines.pop_back();
    }
    // Begins at a real point, as a default box would take in the origin. It needs at least one
    // line.
    box = DrawingBox::Between(lines[0][0], lines[0][0]);
    for (const std::vector<DrawingPoint>& line : lines) {
        for (DrawingPoint point : line) box = box.With(DrawingBox::Between(point, point));
    }
}

bool JoinShape::IsNear(DrawingPoint point, int gridUnit) const {
    double reach = gridUnit / 3.0;
    // A cheap test that spares the distances for most points; the box is grown by more than the
    // reach, so it loses none.
    if (!box.GrownBy(gridUnit).Contains(point)) return false;
    for (const std::vector<DrawingPoint>& line : lines) {
        for (std::size_t i = 1; i < line.size(); i++) {
            if (distanceToLine(point, line[i - 1], line[i]) <= reach) return true;
        }
    }
    return false;
}

// ---- Moving a part

void JoinShape::KeepBetween(const std::vector<TableShape>& tables, int gridUnit) {
    auto [left, right] = std::minmax({AnchorOf(0, tables, gridUnit), AnchorOf(1, tables, gridUnit)});
    for (End& end : ends) end.elbow = std::clamp(end.elbow, left, right);
}

JoinShape::Part JoinShape::PartAt(DrawingPoint point, const DesignerSettings& settings) const {
    if (settings.joinLineStyle == std::uint32_t(JoinLineStyle::direct)) return Part::none;
    if (!IsNear(point, int(settings.gridUnit))) return Part::none;
    if (!hasRightAngles(settings)) return Part::handle;
    double reach = settings.gridUnit / 3.0;
    for (std::size_t place = 0; place < lines.size(); place++) {
        const std::vector<DrawingPoint>& line = lines[place];
        bool isFirst = place < ends[0].columns.size();
        // The upright part is tested before the level one, so it wins at their corner. The pieces
        // next to the tables can't be moved and give no part.
        if (line.size() > 2 && distanceToLine(point, line[1], line[2]) <= reach)
            return isFirst ? Part::firstVertical : Part::secondVertical;
        if (line.size() > 3 && distanceToLine(point, line[2], line[3]) <= reach) return Part::middle;
    }
    return Part::none;
}

// For a move without a point to start from. If the distance goes both ways, the sideways one
// decides, and a straight join has no part to move.
JoinShape::Part JoinShape::PartToMove(DrawingPoint distance, const DesignerSettings& settings) const {
    if (settings.joinLineStyle == std::uint32_t(JoinLineStyle::direct)) return Part::none;
    if (!hasRightAngles(settings)) return Part::handle;
    if (distance.x != 0 && route != Route::straight) return Part::firstVertical;
    return distance.y != 0 && route == Route::twoVerticals ? Part::middle : Part::none;
}

void JoinShape::MovePart(Part part, DrawingPoint distance, const std::vector<TableShape>& tables,
                         const DesignerSettings& settings) {
    if (part == Part::none) return;
    // A single upright part belongs to both ends, so either part moves both elbows.
    bool isShared = route == Route::oneVertical;
    if (part == Part::handle) handle = handle + distance;
    if (part == Part::middle) handle.y += distance.y;
    if (part == Part::firstVertical || (isShared && part == Part::secondVertical))
        ends[0].elbow += distance.x;
    if (part == Part::secondVertical || (isShared && part == Part::firstVertical))
        ends[1].elbow += distance.x;
    // Holds the upright part at an anchor. With a unit of 12, anchors at 60 and 120 and an elbow
    // moved from 96 to 144, it stops at 120; without this, Relayout would find the elbows in the
    // wrong order and set both to 84.
    if (isShared && ends[0].leavesLeft != ends[1].leavesLeft) KeepBetween(tables, int(settings.gridUnit));
    // From here on Update keeps what was moved instead of routing the join anew.
    isRouted = true;
    Update(tables, settings);
}
