/*
 * Reads and writes what the drawing remembers of tables as plain numbers with spaces between them:
 * id, x and y for places, id and first column for scrolling. Reading and writing must keep the
 * same order of numbers.
 */
#include "designeragent/structure/drawing_memory.h"

#include <limits>
#include <sstream>

#include "designeragent/document/window_placement.h"

using reporting::ElementId;

static std::istringstream keptText(const reporting::Universe& universe, UniverseView view) {
    auto kept = universe.view.find(int(view));
    return std::istringstream(kept == universe.view.end() ? "" : kept->second);
}

// A damaged file must not lead the drawing out of its numbers.
static bool isInside(int coordinate) {
    // Leaves room to multiply by a grid unit of up to 1000 without overflow.
    constexpr int furthest = std::numeric_limits<std::int32_t>::max() / 1000;
    return coordinate >= 0 && coordinate <= furthest;
}

DrawingMemory::DrawingMemory(const reporting::Universe& universe) {
    ElementId id = 0;
    reporting::GridPoint place;
    std::istringstream placeText = keptText(universe, UniverseView::proposedPlaces);
    // Ends at the first entry that is incomplete or isn't a number; those before it are kept. An
    // entry outside the limits is skipped, and a later one for the same id replaces the former.
    while (placeText >> id >> place.x >> place.y) {
        if (isInside(place.x) && isInside(place.y)) places[id] = place;
    }
    int first = 0;
    std::istringstream columnText = keptText(universe, UniverseView::firstColumns);
    while (columnText >> id >> first) {
        if (isInside(first)) firstColumns[id] = first;
    }
}

std::string DrawingMemory::PlacesText(const reporting::Universe& universe) const {
    std::ostringstream text;
    for (const reporting::Table* table : universe.Tables()) {
        auto place = places.find(table->Id());
        // Once a table has a place of its own, the remembered one is dropped from the text.
        if (!(*table)->place && place != places.end())
            text << table->Id() << ' ' << place->second.x << ' ' << place->second.y << ' ';
    }
    return text.str();
}

std::string DrawingMemory::FirstColumnsText(const reporting::Universe& universe) const {
    std::ostringstream text;
    for (const reporting::Table* table : universe.Tables()) {
        auto first = firstColumns.find(table->Id());
        // The first column 0 is left out, as it means that nothing was scrolled.
        if (first != firstColumns.end() && first->second > 0)
            text << table->Id() << ' ' << first->second << ' ';
    }
    return text.str();
}
