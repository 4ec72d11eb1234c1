#include "reporting/documents/exports/page_columns.h"

#include <algorithm>
#include <numbers>
#include <numeric>

#include "reporting/documents/exports/column_widths.h"

namespace reporting {

// The smaller the letters, the more lines must each point of width save, so that both change little by little
// as columns are added.
static double widthOfTable(const ColumnWidths& columns, double zoom) {
    constexpr double usualPrice = 0.03;
    return columns.TableFor(usualPrice / (zoom * zoom * zoom)) * zoom;
}

// The largest with which the columns fit beside each other. Where none do, columns have only the room that
// they need most.
static double largestLetters(const ColumnWidths& columns, double side, double smallest) {
    constexpr double highestPrice = 0.5;
    constexpr int steps = 20;
    if (widthOfTable(columns, smallest) > side)
        return std::min(smallest, side / columns.TableFor(highestPrice));
    double low = smallest, high = 1;
    for (int step = 0; step < steps; step++) {
        const double zoom = step == 0 ? high : (low + high) / 2;
        (widthOfTable(columns, zoom) <= side ? low : high) = zoom;
    }
    return low;
}

PageColumns columnsOnPages(const std::vector<ColumnNeed>& needs, const PageRoom& room) {
    constexpr double lyingLetters = 0.85;  // no larger, or the first page that lies would double the pages
    constexpr double largerSheet = std::numbers::sqrt2;  // A3, A2 and so on, which printers know
    PageColumns page;
    for (const ColumnNeed& need : needs) page.widths.push_back(std::max(need.whole, need.narrowest));
    if (std::accumulate(page.widths.begin(), page.widths.end(), 0.0) <= room.upright) return page;
    const ColumnWidths columns(needs);
    while (page.sheet < room.largestSheet &&
           widthOfTable(columns, room.smallestZoom) > room.lying * page.sheet)
        page.sheet = std::min(page.sheet * largerSheet, room.largestSheet);
    double side = room.upright * page.sheet;
    page.zoom = largestLetters(columns, side, room.smallestZoom);
    page.isUpright = page.zoom >= lyingLetters;
    if (!page.isUpright) {
        side = room.lying * page.sheet;
        page.zoom = std::min(largestLetters(columns, side, room.smallestZoom), lyingLetters);
    }
    page.widths = columns.For(side / page.zoom);
    return page;
}

}  // namespace reporting
