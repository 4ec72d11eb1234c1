/*
 * Splits the area without gaps; an absent console gets no height, and absent variables get no
 * width.
 */
#include "editor/windows/window_places.h"

#include <algorithm>

WindowPlaces placesIn(const QSize& area, int leastConsoleHeight, bool hasVariables) {
    // With a least height of 150, an area 800 high gives 200, 400 gives 150 and 200 gives 100.
    const int console = std::min(std::max(area.height() / 4, leastConsoleHeight), area.height() / 2);
    int height = leastConsoleHeight > 0 ? area.height() - console : area.height();
    int width = hasVariables ? area.width() * 3 / 4 : area.width();
    return {{0, 0, width, height},
            {0, height, area.width(), area.height() - height},
            {width, 0, area.width() - width, height}};
}
