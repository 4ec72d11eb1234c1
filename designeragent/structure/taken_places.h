#pragma once

#include <vector>

#include "designeragent/structure/drawing_geometry.h"

// What stands in the drawing, from top to bottom, and where there is room beside it.
class TakenPlaces {
public:
    TakenPlaces(std::vector<DrawingBox> taken, int unit);

    void Add(const DrawingBox& box);

    int Gap() const { return 4 * gridUnit; }  // beside a table, for the lines of its joins

    // The left edges at which something just fits beside what is there, or stands in line with it.
    std::vector<int> ColumnsFor(int width) const;

    // The upper edge nearest to a wish at which a box of this size, which begins at 0, covers nothing.
    int FreeHeight(int x, const DrawingBox& size, int wish) const;

    // The upper left corner that is nearest to a wish where something covers nothing.
    DrawingPoint NearestFree(const DrawingBox& wish) const;

private:
    int gridUnit;
    std::vector<DrawingBox> boxes;
};
