/*
 * Gives every table of a joined group a place, counted from the group's own corner. A group of at
 * most 100 tables is laid out in columns as a whole. A larger one is divided into parts, each laid
 * out in columns by itself, and the parts are then packed on a sheet as boxes. Table numbers are
 * local to a part while it is arranged and are translated back at the end.
 */
#include "designeragent/structure/arranging/group_arrangement.h"

#include <algorithm>
#include <utility>

#include "designeragent/structure/arranging/column_order.h"
#include "designeragent/structure/arranging/column_places.h"
#include "designeragent/structure/arranging/group_parts.h"
#include "designeragent/structure/arranging/sheet_packing.h"

// Folding and gathering decide which columns there are, so they come before the search for a good
// order, which takes the effort. Room for joins is measured last, as it depends on the final
// order.
static ArrangedGroup arrangedInColumns(const JoinedTables& group, double effort) {
    TableColumns columns = foldedColumns(group, columnsAroundMostJoined(group));
    columns = orderedColumns(group, gatheredColumns(group, std::move(columns)), effort);
    ColumnPlaces places(group);
    places.UpdateWithRoomForJoins(columns);
    ArrangedGroup arranged{{}, places.Width(), places.Height()};
    for (std::size_t i = 0; i < group.tables.size(); i++) arranged.places.push_back(places.Of(i));
    return arranged;
}

// From the most joined one on, so that joined parts are near each other.
static std::vector<std::size_t> inOrderOfJoins(const std::vector<std::vector<std::size_t>>& neighbours) {
    std::vector<std::size_t> order, waiting;
    std::vector<bool> isFound(neighbours.size());
    // Neighbours are listed once for each join, so this counts joins and not distinct parts.
    auto joinCount = [&](std::size_t part) { return neighbours[part].size(); };
    for (std::size_t i = 0; i < neighbours.size(); i++) waiting.push_back(i);
    // The most joined part comes last, where the loop takes it first. As all parts wait from the
    // start, those without joins to others are reached too.
    std::ranges::sort(waiting, {}, joinCount);
    while (!waiting.empty()) {
        std::size_t part = waiting.back();
        waiting.pop_back();
        // A part can wait several times. In a chain 0-1-2 the order begins with 1, then come 2 and
        // 0, and the further entries for 1 are skipped.
        if (isFound[part]) continue;
        isFound[part] = true;
        order.push_back(part);
        waiting.insert(waiting.end(), neighbours[part].begin(), neighbours[part].end());
    }
    return order;
}

// The parts of a large group stand side by side on a sheet.
static ArrangedGroup arrangedInParts(const JoinedTables& group,
                                     const std::vector<std::vector<std::size_t>>& parts, double effort) {
    std::vector<std::size_t> partOf(group.tables.size());
    for (std::size_t part = 0; part < parts.size(); part++) {
        for (std::size_t table : parts[part]) partOf[table] = part;
    }
    std::vector<std::vector<std::size_t>> neighbours(parts.size());
    for (const JoinedTables::Join& join : group.joins) {
        std::size_t one = partOf[join.tables[0]], other = partOf[join.tables[1]];
        if (one == other) continue;
        neighbours[one].push_back(other);
        neighbours[other].push_back(one);
    }

    std::vector<std::size_t> order = inOrderOfJoins(neighbours);
    std::vector<ArrangedGroup> arranged;
    std::vector<DrawingPoint> sizes;
    int gap = 4 * group.gridUnit;
    for (std::size_t part : order) {
        // The parts share the effort by their number of tables: 30 of 120 get a quarter.
        double share = double(parts[part].size()) / double(group.tables.size());
        arranged.push_back(arrangedInColumns(group.Part(parts[part]), effort * share));
        // The gap is part of the box, to its right and below it, which keeps neighbouring parts 4
        // grid units apart.
        sizes.push_back({arranged.back().width + gap, arranged.back().height + gap});
    }
    std::vector<DrawingPoint> corners = packedOnSheet(sizes, group.gridUnit);
    ArrangedGroup whole{std::vector<DrawingPoint>(group.tables.size()), 0, 0};
    for (std::size_t i = 0; i < order.size(); i++) {
        // corners, arranged and order run in step. Part keeps the order of the tables it is given,
        // so place `table` of the arrangement belongs to part[table].
        const std::vector<std::size_t>& part = parts[order[i]];
        for (std::size_t table = 0; table < part.size(); table++)
            whole.places[part[table]] = corners[i] + arranged[i].places[table];
        // Measured without the gap, so that the whole has no empty margin.
        whole.width = std::max(whole.width, corners[i].x + arranged[i].width);
        whole.height = std::max(whole.height, corners[i].y + arranged[i].height);
    }
    return whole;
}

ArrangedGroup arrangedGroup(const JoinedTables& group, double effort) {
    constexpr std::size_t mostTables = 100;  // that can be overlooked without parts
    if (group.tables.size() > mostTables) {
        std::vector<std::vector<std::size_t>> parts = partsOf(group);
        // A single part is possible even here: one table with 150 others that are joined to
        // nothing else swallows them all.
        if (parts.size() > 1) return arrangedInParts(group, parts, effort);
    }
    return arrangedInColumns(group, effort);
}
