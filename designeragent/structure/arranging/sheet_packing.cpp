/*
 * Packs boxes on sheets of eight different widths and keeps the places from the sheet that fits
 * the smallest window. Each attempt puts the boxes down in the given order, so places match sizes
 * by index and the first box lands in the corner.
 */
#include "designeragent/structure/arranging/sheet_packing.h"

#include <cmath>
#include <limits>

namespace {

struct Sheet {
    std::vector<DrawingPoint> places;
    DrawingPoint size;
};

// Each box as high up as it can be, then as far left.
Sheet packedOn(int width, const std::vector<DrawingPoint>& sizes, int gridUnit) {
    // Space that is left above a box is not used again, as one height for each grid unit is all
    // that is kept.
    std::vector<int> filled(std::size_t(width / gridUnit), 0);  // down to where, for each grid unit across
    Sheet sheet;
    for (DrawingPoint size : sizes) {
        // Rounded up: a box 25 wide takes 3 units of 10.
        auto boxWidth = std::ptrdiff_t((size.x + gridUnit - 1) / gridUnit);
        auto best = filled.begin();
        int top = std::numeric_limits<int>::max();
        for (auto first = filled.begin(); filled.end() - first >= boxWidth; ++first) {
            // A box rests on the deepest filled unit below its whole width.
            int free = *std::max_element(first, first + boxWidth);
            // Strictly less, so that the leftmost of equally high places wins.
            if (free < top) best = first;
            top = std::min(top, free);
        }
        DrawingPoint place{int(best - filled.begin()) * gridUnit, top};
        DrawingPoint end = place + size;
        std::fill_n(best, boxWidth, snapped(end.y + gridUnit - 1, gridUnit));
        sheet.places.push_back(place);
        sheet.size = {std::max(sheet.size.x, end.x), std::max(sheet.size.y, end.y)};
    }
    return sheet;
}

}  // namespace

std::vector<DrawingPoint> packedOnSheet(const std::vector<DrawingPoint>& sizes, int gridUnit) {
    if (sizes.empty()) return {};
    double area = 0;
    int widest = 0;
    for (DrawingPoint size : sizes) {
        area += double(size.x) * size.y;
        widest = std::max(widest, size.x);
    }
    // The width at which this area has the wished shape: 13000 gives 130, with a height of 100.
    double wish = std::sqrt(area * widthToHeight);
    std::vector<DrawingPoint> best;
    double leastExtent = std::numeric_limits<double>::max();
    for (double share : {0.9, 1.0, 1.1, 1.25, 1.4, 1.6, 1.8, 2.0}) {
        // The extra unit makes up for the division in packedOn. A widest box of 25 needs 3 units
        // of 10, which a width of 25 would not give but 35 does.
        int width = std::max(int(share * wish), widest) + gridUnit;
        Sheet sheet = packedOn(width, sizes, gridUnit);
        // The height of the smallest window that shows the whole sheet: 260 by 150 needs 200.
        double extent = std::max(sheet.size.x / widthToHeight, double(sheet.size.y));
        if (extent >= leastExtent) continue;
        leastExtent = extent;
        best = std::move(sheet.places);
    }
    return best;
}
