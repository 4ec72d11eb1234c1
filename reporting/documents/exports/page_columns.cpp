#include "reporting/documents/exports/page_columns.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <utility>

#include "reporting/documents/exports/column_widths.h"
#include "reporting/documents/exports/upright_names.h"

namespace reporting {

// The smaller the letters, the more lines must each point of width save, so that both change little by little
// as columns are added.
static double widthOfTable(const ColumnWidths& columns, double price, double zoom) {
    return columns.TableFor(price / std::pow(zoom, 3)) * zoom;
}

// Whether fewer pages are worth smaller letters: the least is best.
static double costOfPages(double pages, double letters) {
    constexpr double worth = 2.5;
    return pages / std::pow(letters, worth);
}

static constexpr double largerSheet = std::numbers::sqrt2;  // A3, A2 and so on, which printers know
static constexpr double onLargestSheet = 0.92;              // of the smallest letters on others

// Long words break before they make letters on the largest sheet so small that nobody can read them.
static ColumnWidths readableWidths(const std::vector<ColumnNeed>& needs, const PageRoom& room) {
    constexpr double usualWord = 130, shortestWord = 65, shorter = 0.8;
    const double largestTable = room.lying * room.largestSheet / (onLargestSheet * room.smallestZoom);
    double word = usualWord;
    ColumnWidths columns(needs, word);
    while (columns.NarrowestTable() > largestTable && word * shorter > shortestWord)
        columns = ColumnWidths(needs, word *= shorter);
    return columns;
}

// The largest with which the columns fit beside each other. Before nobody can read the letters, texts take as
// many lines as their words need, and at last long words break.
static double largestLetters(const ColumnWidths& columns, double price, double side, double smallest) {
    constexpr int steps = 20;
    double low = 0, high = 1;
    for (int step = 0; step < steps; step++) {
        const double zoom = step == 0 ? high : (low + high) / 2;
        (widthOfTable(columns, price, zoom) <= side ? low : high) = zoom;
    }
    return std::max(low, std::min(onLargestSheet * smallest, side / columns.NarrowestTable()));
}

// The share allows for estimates.
static double pagesOf(const std::vector<ColumnNeed>& needs, const PageColumns& page, const PageRoom& room,
                      double share = 1) {
    constexpr double lineHeight = 10.5, rowMargins = 6;
    constexpr std::size_t manyRows = 1000;
    const auto rows = double(room.rows > 0 ? room.rows : manyRows);
    const double height = rows * (linesOfRows(needs, page.widths) * lineHeight + rowMargins) * page.zoom;
    const double side = (page.isUpright ? room.lying : room.upright) * page.sheet;
    return std::ceil(share * height / (side - room.heightOfNames * page.zoom));
}

static constexpr double unsure = 0.04;
static constexpr double smallestForPages = 0.72;  // of letters that save pages

// Of pages that lie. Larger ones than usual take no more pages, and smaller ones save many, as where they
// give a column of notes more room.
static double lettersForPages(const std::vector<ColumnNeed>& needs, const ColumnWidths& columns,
                              const PageRoom& room, double sheet, double largest) {
    constexpr double step = 0.02;
    const double usual = std::min(largest, room.largestLying);
    if (room.rows == 0) return usual;
    auto pagesWith = [&](double zoom, double share) {
        const std::vector<double> widths = columns.For(room.lying * sheet / zoom);
        return pagesOf(needs, {.widths = widths, .isUpright = false, .zoom = zoom, .sheet = sheet}, room,
                       share);
    };
    const double usualPages = pagesWith(usual, 1 - unsure);
    double best = usual, leastCost = costOfPages(pagesWith(usual, 1 + unsure), usual);
    for (double zoom = largest; zoom >= smallestForPages; zoom -= step) {
        const double pages = pagesWith(zoom, 1 + unsure), cost = costOfPages(pages, zoom);
        if (cost >= leastCost || (zoom > usual && pages > usualPages)) continue;
        best = zoom;
        leastCost = cost;
    }
    return best;
}

// They have room for more rows.
static bool doUprightPagesCostLess(const std::vector<ColumnNeed>& needs, const PageColumns& upright,
                                   const PageColumns& lying, const PageRoom& room) {
    auto costOf = [&](const PageColumns& page) {
        return costOfPages(pagesOf(needs, page, room, 1 + unsure), page.zoom);
    };
    return room.rows > 0 && upright.zoom >= smallestForPages && costOf(upright) < costOf(lying);
}

static PageColumns columnsWithNames(const std::vector<ColumnNeed>& wholeNeeds, const PageRoom& room,
                                    double smallestSheet = 1) {
    constexpr double smallestUpright = 0.85, usualPrice = 0.05;
    PageColumns page;
    std::vector<ColumnNeed> needs = wholeNeeds;
    if (room.mayBreakAddresses)
        for (ColumnNeed& need : needs) need.least = need.withBrokenAddresses;
    page.areWordsWhole.assign(needs.size(), true);
    page.areNamesUpright.assign(needs.size(), false);
    for (const ColumnNeed& need : needs) page.widths.push_back(std::max(need.whole, need.narrowest));
    if (std::accumulate(page.widths.begin(), page.widths.end(), 0.0) <= room.upright) return page;
    const ColumnWidths columns = readableWidths(needs, room);
    page.sheet = smallestSheet;
    while (page.sheet < room.largestSheet &&
           widthOfTable(columns, usualPrice, room.smallestZoom) > room.lying * page.sheet)
        page.sheet = std::min(page.sheet * largerSheet, room.largestSheet);
    page.zoom = largestLetters(columns, usualPrice, room.upright * page.sheet, room.smallestZoom);
    page.widths = columns.For(room.upright * page.sheet / page.zoom);
    if (page.zoom < smallestUpright) {
        const double worth = room.lying / room.upright;  // of a line, as the page has fewer
        const double side = room.lying * page.sheet;
        const double largest = largestLetters(columns, usualPrice / worth, side, room.smallestZoom);
        PageColumns lying = page;
        lying.isUpright = false;
        lying.zoom = lettersForPages(needs, columns, room, page.sheet, largest);
        lying.widths = columns.For(side / lying.zoom);
        if (!doUprightPagesCostLess(needs, page, lying, room)) page = std::move(lying);
    }
    for (std::size_t column = 0; column < needs.size(); column++)
        page.areWordsWhole[column] =
            page.widths[column] >=
            (wholeNeeds[column].ofParts > 0 ? wholeNeeds[column].ofParts : wholeNeeds[column].least);
    return page;
}

// Long texts have hardly any room, though letters are small.
static bool isTight(const std::vector<ColumnNeed>& needs, const PageColumns& page, const PageRoom& room) {
    constexpr double small = 1.03, manyLines = 2.5;
    return page.zoom < small * room.smallestZoom && linesOfRows(needs, page.widths) > manyLines;
}

// Names stand upright where letters would be small otherwise, or long texts narrow.
PageColumns columnsOnPages(const std::vector<ColumnNeed>& needs, const PageRoom& room) {
    constexpr double readable = 0.8, worth = 1.15, muchRoom = 0.05, fewPages = 0.8;
    PageColumns page = columnsWithNames(needs, room);
    if (room.turnedLetters == 0 || page.zoom / page.sheet >= readable) return page;
    const std::vector<bool> areUpright =
        columnsOfUprightNames(needs, room.turnedLetters, uprightNeighboursOnPaper);
    if (std::ranges::count(areUpright, true) == 0) return page;
    const double line = lineOfUprightNames(needs, areUpright, room.turnedLetters);
    std::vector<ColumnNeed> turned = needs;
    double saved = 0;
    for (std::size_t column = 0; column < needs.size(); column++) {
        if (!areUpright[column]) continue;
        turned[column] = withUprightName(needs[column], room.turnedLetters, line);
        saved += page.widths[column] - turned[column].whole;
    }
    PageRoom belowNames = room;
    belowNames.heightOfNames += (line - 2) * room.turnedLetters;
    PageColumns upright = columnsWithNames(turned, belowNames);
    if (upright.sheet < page.sheet && isTight(turned, upright, room)) {
        PageColumns larger = columnsWithNames(turned, belowNames, upright.sheet * largerSheet);
        if (pagesOf(turned, larger, belowNames) < fewPages * pagesOf(turned, upright, belowNames))
            upright = std::move(larger);
    }
    upright.areNamesUpright = areUpright;
    upright.uprightLine = line;
    const double larger = upright.zoom / upright.sheet * page.sheet / page.zoom,
                 table = std::accumulate(page.widths.begin(), page.widths.end(), 0.0);
    return larger >= worth || (larger >= 1 && saved > muchRoom * table) ? upright : page;
}

}  // namespace reporting
