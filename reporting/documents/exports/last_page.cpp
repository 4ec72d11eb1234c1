#include "reporting/documents/exports/last_page.h"

#include <algorithm>
#include <cmath>

namespace reporting {

bool isLastPageNearlyEmpty(double pages) {
    constexpr double fewRows = 1 / 3.0;
    return pages >= 1 && pages - std::floor(pages) <= fewRows;
}

int stepWithoutNearlyEmptyPage(std::size_t rows, int steps, const std::function<double(int)>& pagesWith) {
    if (rows > mostRowsToCount) return 0;
    const double usual = pagesWith(0), full = std::floor(usual);
    if (!isLastPageNearlyEmpty(usual) || pagesWith(steps) > full) return 0;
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
