/*
 * Turns places, distances and routes of the drawing, which are in drawing units, into the grid
 * units that a universe keeps. The drawing is read but not changed; what is new goes to `changed`.
 * limitedMove rounds a wished distance to the grid, and moveElements relies on that, as it divides
 * the distance by the grid unit. Routes are written through storeLine, which sets handle, elbows
 * and sides together so that they fit each other.
 */
#include "designeragent/structure/drawing_changes.h"

#include <algorithm>

#include "designeragent/structure/arrangement.h"
#include "reporting/universe/structure_elements.h"

using reporting::ElementKind;
using reporting::ElementReference;

DrawingPoint limitedMove(const StructureDrawing& drawing, const reporting::Selection& moved,
                         DrawingPoint wish) {
    int unit = int(drawing.Settings().gridUnit);
    DrawingPoint move = nearestGridPoint(wish, unit);
    std::vector<DrawingBox> boxes = drawing.BoxesOf(moved);
    // Without boxes there is no smallest one to take, so nothing moves.
    if (boxes.empty()) return {};
    int left = std::ranges::min(boxes, {}, &DrawingBox::left).left;
    // Rounded to the nearest grid line, so that this limit is in whole grid units: with a unit of
    // 12, a top at 20 counts as 24.
    int top = snapped(std::ranges::min(boxes, {}, &DrawingBox::top).top + unit / 2, unit);
    // With a unit of 12 and the leftmost box at 24, a wish of -31 is rounded to -36 and then held
    // at -24, which brings the box to 0.
    return {std::max(move.x, -left), std::max(move.y, -top)};
}

static void storePlacesOf(const std::vector<TableShape>& tables, reporting::Universe& changed, int unit) {
    for (const TableShape& table : tables) {
        reporting::GridPoint place{table.x / unit, table.y / unit};
        const reporting::Table* stored = changed.Tables().Find(table.id);
        // A table that has no place yet differs from any place, so it gets one here. One that lies
        // there already isn't modified.
        if (stored && (*stored)->place != place)
            changed.Tables().Modify(table.id, [&](reporting::TableValues& values) { values.place = place; });
    }
}

void storePlaces(const StructureDrawing& drawing, reporting::Universe& changed) {
    storePlacesOf(drawing.Tables(), changed, int(drawing.Settings().gridUnit));
}

static void storeLine(reporting::Universe& changed, const JoinShape& join, int unit) {
    changed.Joins().Modify(join.id, [&](reporting::JoinValues& values) {
        // Snapping first rounds negative coordinates down, where division alone would round
        // towards zero: with a unit of 12, -5 becomes -1 and not 0.
        values.handle = {snapped(join.handle.x, unit) / unit, snapped(join.handle.y, unit) / unit};
        for (std::size_t end : {0, 1}) {
            values.elbows[end] = snapped(join.ends[end].elbow, unit) / unit;
            values.leavesLeft[end] = join.ends[end].leavesLeft;
        }
    });
}

void moveElements(const StructureDrawing& drawing, reporting::Universe& changed,
                  const reporting::Selection& moved, DrawingPoint distance) {
    int unit = int(drawing.Settings().gridUnit);
    auto shift = [step = reporting::GridPoint{distance.x / unit, distance.y / unit}](auto& place) {
        reporting::moveInDrawing(place, step);
    };
    // Joins in the selection are passed over here; the loop below finds the joins to change by the
    // tables at their ends.
    for (ElementReference element : moved) {
        if (element.kind == ElementKind::table && drawing.FindTable(element.id))
            changed.Tables().Modify(element.id, shift);
        const NoteShape* note = element.kind == ElementKind::note ? drawing.FindNote(element.id) : nullptr;
        if (note && note->isOwn)
            changed.Notes().Modify(element.id, [&](reporting::NoteValues& values) { shift(values.place); });
    }
    auto isMoved = [&](const JoinShape::End& end) {
        return moved.contains({ElementKind::table, drawing.Tables()[end.table].id});
    };
    for (const JoinShape& join : drawing.Joins()) {
        // A join between two moved tables keeps its route.
        bool isCarried = std::ranges::all_of(join.ends, isMoved);
        if (join.isRouted && isCarried) changed.Joins().Modify(join.id, shift);
        // Update chooses the sides of a join without a route anew. Where sides aren't automatic,
        // the present line is stored as a route, so that moving one of its tables doesn't turn it
        // to another side.
        bool keepsSides = !join.isRouted && !drawing.Settings().hasAutomaticJoinSides;
        if (keepsSides && !isCarried && std::ranges::any_of(join.ends, isMoved))
            storeLine(changed, join, unit);
    }
}

void arrangeAnew(const StructureDrawing& drawing, reporting::Universe& changed) {
    int unit = int(drawing.Settings().gridUnit);
    // A copy, as arrangeTables changes the places in it.
    std::vector<TableShape> tables = drawing.Tables();
    arrangeTables(tables, drawing.Joins(), unit);
    storePlacesOf(tables, changed, unit);
    // The routes that users have chosen don't fit the new places.
    for (const JoinShape& join : drawing.Joins()) {
        if (join.isRouted) changed.Joins().Modify(join.id, [](auto& values) { values.handle.reset(); });
    }
}

// The join must already be in `changed`: its shape is made from the values there, led out at the
// given sides and stored as a route. If the drawing has no shape for it, nothing is stored.
void chooseSides(const StructureDrawing& drawing, reporting::Universe& changed, reporting::ElementId join,
                 std::array<bool, 2> leavesLeft) {
    std::optional<JoinShape> shape = drawing.ShapeOf(**changed.Joins().Find(join));
    if (!shape) return;
    shape->id = join;
    shape->LeaveAt(leavesLeft, drawing.Tables(), drawing.Settings());
    storeRoute(drawing, changed, *shape);
}

void storeRoute(const StructureDrawing& drawing, reporting::Universe& changed, const JoinShape& join) {
    storeLine(changed, join, int(drawing.Settings().gridUnit));
}
