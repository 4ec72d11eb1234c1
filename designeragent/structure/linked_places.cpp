/*
 * Computes how far down a linked universe's tables must move, in grid units, from the lowest end
 * of the tables here and the highest table there.
 */
#include "designeragent/structure/linked_places.h"

#include <algorithm>
#include <optional>

#include "designeragent/structure/drawing_memory.h"

using namespace reporting;

// In grid units, with a gap below.
static int heightOf(const Universe& universe, const Table& table) {
    // A table with 30 columns and no set number of rows counts as 25 high.
    constexpr int titleAndGap = 5, mostRows = 20;  // more are hardly ever shown at once
    if (table->rows == TableRows::none) return titleAndGap;
    if (table->shownRows > 0) return table->shownRows + titleAndGap;
    return std::min(int(universe.ColumnsOf(table).size()), mostRows) + titleAndGap;
}

GridPoint distanceOfLinked(const Universe& universe, const Universe& linked) {
    const DrawingMemory memory(universe);
    int bottom = 0;
    for (const Table* table : universe.Tables()) {
        auto proposed = memory.places.find(table->Id());
        std::optional<GridPoint> place = (*table)->place;
        // A table's own place goes before the remembered one; a table with neither doesn't count.
        if (!place && proposed != memory.places.end()) place = proposed->second;
        if (place) bottom = std::max(bottom, place->y + heightOf(universe, *table));
    }
    std::optional<int> top;
    for (const Table* table : linked.Tables()) {
        if ((*table)->place) top = std::min(top.value_or((*table)->place->y), (*table)->place->y);
    }
    // With bottom 40 and top 10 the distance is 30. It is 0 if the linked tables already start
    // lower, or if none has a place.
    return {0, std::max(0, bottom - top.value_or(bottom))};
}
