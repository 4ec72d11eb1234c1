#include "reporting/documents/exports/last_page.h"

#include <algorithm>
#include <cmath>

namespace reporting {

int stepWithoutNearlyEmptyPage(std::size_t rows, int steps, const std::function<double(int)>& pagesWith) {
    constexpr std::size_t mostRows = 500;  // longer tables take long, and one page more matters less
    constexpr double fewRows = 1 / 3.0;
    if (rows > mostRows) return 0;
    const double usual = pagesWith(0), full = std::floor(usual);
    if (full == 0 || usual - full > fewRows || pagesWith(steps) > full) return 0;
    int tooHigh = 0, enough = steps;
    while (enough - tooHigh > 1) {
        const int step = (tooHigh + enough) / 2;
        (pagesWith(step) <= full ? enough : tooHigh) = step;
    }
    return enough;
}

PageColumns withLowerRows(PageColumns page, int step, double letterSize) {
    constexpr double smaller = 0.01, tighter = 0.05, tightest = 0.5, smallestLetters = 5.5;
    const double smallest = std::min(smallestLetters / (letterSize * page.zoom), 1.0),
                 zoom = std::max(1 - step * smaller, smallest);
    page.zoom *= zoom;
    page.marginAbove = std::max(page.marginAbove - step * tighter, tightest);
    for (double& width : page.widths) width /= zoom;
    return page;
}

}  // namespace reporting
