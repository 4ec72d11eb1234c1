#pragma once

#include <unordered_map>

#include "reporting/universe/universe.h"

// What the drawing remembers of tables beside their values. It is saved with the universe, but scrolling and
// the first arrangement are no changes of it.
class DrawingMemory {
public:
    explicit DrawingMemory(const reporting::Universe& universe);

    std::unordered_map<reporting::ElementId, reporting::GridPoint>
        places;                                                  // of tables that have none of their own
    std::unordered_map<reporting::ElementId, int> firstColumns;  // of tables that were scrolled

    // As the universe keeps it, of the tables that it has.
    std::string PlacesText(const reporting::Universe& universe) const;
    std::string FirstColumnsText(const reporting::Universe& universe) const;
};
