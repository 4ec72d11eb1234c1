#pragma once

#include <unordered_map>

#include "reporting/universe/universe.h"

// What the drawing remembers of tables beside their values. It is saved with the universe, but scrolling and
// the first arrangement are no changes of it.
class DrawingMemory {
public:
    explicit DrawingMemory(const mavik::Universe& universe);

    std::unordered_map<mavik::ElementId, mavik::GridPoint> places;  // of tables that have none of their own
    std::unordered_map<mavik::ElementId, int> firstColumns;         // of tables that were scrolled

    // As the universe keeps it, of the tables that it has.
    std::string PlacesText(const mavik::Universe& universe) const;
    std::string FirstColumnsText(const mavik::Universe& universe) const;
};
