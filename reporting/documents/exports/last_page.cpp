/*
 * Finds the fewest steps of slightly smaller, tighter rows that save a nearly empty last page, and
 * applies such steps to a page's columns.
 */
#include "reporting/documents/exports/last_page.h"

#include <algorithm>
#include <cmath>

namespace reporting {

bool isLastPageNearlyEmpty(double pages) {
    constexpr double fewRows = 1 / 3.0, unsure = 0.01;  // of each page, as rows end elsewhere than counted
    // For 3.2 pages, 0.2 is below 0.33 + 0.03, so the last page counts as nearly empty; for 3.5 it
    // doesn't.
    return pages >= 1 && pages - std::floor(pages) <= fewRows + unsure * pages;
}

int stepWithoutNearlyEmptyPage(std::size_t rows, int steps, const std::function<double(int)>& pagesWith) {
    if (rows > mostRowsToCount) return 0;
    const double usual = pagesWith(0);
    // Gives up if even all steps together don't save the page.
    if (!isLastPageNearlyEmpty(usual) || pagesWith(steps) > std::floor(usual)) return 0;
    int step = 1;
    while (step < steps && isLastPageNearlyEmpty(pagesWith(step))) step++;
    return step;
}

PageColumns withLowerRows(PageColumns page, int step, double letterSize) {
    constexpr double smaller = 0.01, tighter = 0.05, tightest = 0.5, smallestLetters = 5.5;
    const double smallest = std::min(smallestLetters / (letterSize * page.zoom), 1.0),
                 zoom = std::max(1 - step * smaller, smallest);
    page.zoom *= zoom;
    page.marginAbove = std::max(page.marginAbove - step * tighter, tightest);
    // Widths are divided by the zoom to stay the same on paper.
    for (double& width : page.widths) width /= zoom;
    return page;
}

}  // namespace reporting
