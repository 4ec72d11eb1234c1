#include "reporting/documents/exports/page_columns.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>
#include <numbers>
#include <numeric>
#include <utility>

#include "reporting/documents/exports/column_widths.h"
#include "reporting/documents/exports/fairer_widths.h"
#include "reporting/documents/exports/last_page.h"
#include "reporting/documents/exports/upright_names.h"

namespace reporting {

// The smaller the letters, the more lines must each point of width save, so that both change little by little
// as columns are added.
static double widthOfTable(const ColumnWidths& columns, double price, double zoom) {
    return columns.TableFor(price / std::pow(zoom, 3)) * zoom;
}

// Small letters cost as much as they save while they are easy to read, and soon very much.
static double costOfLetters(double zoom, double small) {
    return std::pow(small / zoom, zoom > small ? 2.2 : 12);
}

static constexpr double singlePage = 0.75;  // a table on it is worth most

double costOfPages(double pages, double zoom, double smallLetters) {
    const double last = pages - std::floor(pages),
                 nuisance = pages > 1 && last > 0 ? std::max(1 - 2 * last, 0.0) : 0;
    return (std::ceil(pages) + nuisance - singlePage) * costOfLetters(zoom, smallLetters);
}

static constexpr double largerSheet = std::numbers::sqrt2;  // A3, A2 and so on, which printers know
static constexpr double onLargestSheet = 0.92;              // of the smallest letters on others
static constexpr double usualPrice = 0.05;                  // of width, in lines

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
    return std::max(low, std::min(smallest, side / columns.NarrowestTable()));
}

// On which people can read the letters.
static double smallestSheet(const ColumnWidths& columns, const PageRoom& room) {
    double sheet = 1;
    while (sheet < room.largestSheet &&
           widthOfTable(columns, usualPrice, room.smallestZoom) > room.lying * sheet)
        sheet = std::min(sheet * largerSheet, room.largestSheet);
    return sheet;
}

// An estimate, by the lines of usual rows.
static double pagesOf(const std::vector<ColumnNeed>& needs, const PageColumns& page, const PageRoom& room) {
    constexpr double lineHeight = 10.5, rowMargins = 6;
    constexpr std::size_t manyRows = 1000;
    const auto rows = double(room.rows > 0 ? room.rows : manyRows);
    const double height =
        rows * (linesOfRows(needs, page.widths) * lineHeight + page.marginAbove * rowMargins) * page.zoom;
    const double side = (page.isUpright ? room.lying : room.upright) * page.sheet;
    return height / (side - room.heightOfNames * page.zoom);
}

static void markWholeWords(PageColumns& page, const std::vector<ColumnNeed>& needs) {
    page.areWordsWhole.clear();
    for (std::size_t column = 0; column < needs.size(); column++)
        page.areWordsWhole.push_back(
            page.widths[column] >= (needs[column].ofParts > 0 ? needs[column].ofParts : needs[column].least));
}

static PageColumns columnsWithNames(const std::vector<ColumnNeed>& wholeNeeds, const PageRoom& room,
                                    double leastSheet = 1) {
    constexpr double smallestUpright = 0.85;
    PageColumns page;
    std::vector<ColumnNeed> needs = wholeNeeds;
    if (room.mayBreakAddresses)
        for (ColumnNeed& need : needs) need.least = need.withBrokenAddresses;
    page.areWordsWhole.assign(needs.size(), true);
    page.areNamesUpright.assign(needs.size(), false);
    for (const ColumnNeed& need : needs) page.widths.push_back(std::max(need.whole, need.narrowest));
    if (std::accumulate(page.widths.begin(), page.widths.end(), 0.0) <= room.upright) return page;
    const ColumnWidths columns = readableWidths(needs, room);
    page.sheet = std::max(leastSheet, smallestSheet(columns, room));
    page.zoom =
        largestLetters(columns, usualPrice, room.upright * page.sheet, onLargestSheet * room.smallestZoom);
    page.widths = columns.For(room.upright * page.sheet / page.zoom);
    if (page.zoom < smallestUpright) {
        const double worth = room.lying / room.upright;  // of a line, as the page has fewer
        const double side = room.lying * page.sheet;
        const double largest =
            largestLetters(columns, usualPrice / worth, side, onLargestSheet * room.smallestZoom);
        page.isUpright = false;
        page.zoom = std::min(largest, room.largestLying);
        page.widths = columns.For(side / page.zoom);
    }
    markWholeWords(page, wholeNeeds);
    return page;
}

// Long texts have hardly any room, though letters are small.
static bool isTight(const std::vector<ColumnNeed>& needs, const PageColumns& page, const PageRoom& room) {
    constexpr double small = 1.03, manyLines = 2.5;
    return page.zoom < small * room.smallestZoom && linesOfRows(needs, page.widths) > manyLines;
}

static double paperOf(const PageColumns& page, double pages) {
    return std::ceil(pages) * page.sheet * page.sheet;
}

namespace {

struct MostPages {
    double count = std::numeric_limits<double>::infinity(), paper = count;

    bool AreExceededBy(const PageColumns& page, double pages) const {
        constexpr double rounding = 0.01;
        return std::ceil(pages) > count || paperOf(page, pages) > paper + rounding;
    }
};

// Looks at all ways to print a table whose rows are known: upright and lying pages, names that stand and that
// lie, letters of all sizes. What a reader gives for each is weighed in one place, so that one column more
// never turns the decision around.
class CheapestPages {
public:
    // More than `wanted` are taken only where letters would be too small otherwise.
    CheapestPages(const std::vector<ColumnNeed>& needs, const PageRoom& ofFormat, const MostPages& wanted);

    void Try(std::vector<ColumnNeed> needs, const std::vector<bool>& areNamesUpright, double uprightLine);
    PageColumns Best() const { return best; }

private:
    struct Table {
        std::vector<ColumnNeed> needs;
        ColumnWidths columns;
        std::vector<double> whole;  // widths with which no text wraps

        double WholeWidth() const { return std::accumulate(whole.begin(), whole.end(), 0.0); }
    };

    double PagesOfTexts(const std::vector<ColumnNeed>& needs) const;
    double LargestLetters(const Table& table, bool isUpright, double sheet) const;
    void TryLetters(const Table& table, PageColumns page, double smallest);
    void TryLowerRows(const Table& table, PageColumns page, double pages);
    void Take(const PageColumns& page, double pages);
    double PagesWith(const std::vector<ColumnNeed>& needs, const PageColumns& page) const;
    double TurnedPages(double pages, double area) const;
    double CostOf(const PageColumns& page, double pages) const;

    const PageRoom& room;
    const MostPages most;
    double fewestPages;
    PageColumns best;
    double leastCost = std::numeric_limits<double>::infinity();
};

CheapestPages::CheapestPages(const std::vector<ColumnNeed>& needs, const PageRoom& ofFormat,
                             const MostPages& wanted)
    : room(ofFormat), most(wanted), fewestPages(std::ceil(PagesOfTexts(needs))) {}

// Those that the long texts take beside a few short ones: letters don't get smaller to save some of them.
double CheapestPages::PagesOfTexts(const std::vector<ColumnNeed>& needs) const {
    constexpr double longText = 0.25, lowestRows = 0.6, zoom = 0.93, besideOthers = 0.8;
    auto isLong = [&](const ColumnNeed& need) { return need.widestText > longText * room.upright; };
    std::vector<ColumnNeed> texts;
    std::ranges::copy_if(needs, std::back_inserter(texts), isLong);
    const std::vector<double> widths = readableWidths(texts, room).For(besideOthers * room.upright / zoom);
    PageColumns page{.marginAbove = lowestRows, .zoom = zoom};
    for (auto next = widths.begin(); const ColumnNeed& need : needs)
        page.widths.push_back(isLong(need) ? *next++ : std::max(need.whole, room.upright));
    page.areNamesUpright.assign(needs.size(), false);
    return PagesWith(needs, page);
}

void CheapestPages::Try(std::vector<ColumnNeed> needs, const std::vector<bool>& areNamesUpright,
                        double uprightLine) {
    if (room.mayBreakAddresses)
        for (ColumnNeed& need : needs) need.least = need.withBrokenAddresses;
    std::vector<double> whole;
    for (const ColumnNeed& need : needs) whole.push_back(std::max(need.whole, need.narrowest));
    const ColumnWidths columns = readableWidths(needs, room);
    const Table table{std::move(needs), columns, std::move(whole)};
    const double smallest = smallestSheet(table.columns, room),
                 largest = room.mayLargerSheetsSavePages ? std::min(smallest * largerSheet, room.largestSheet)
                                                         : smallest;
    constexpr double rounding = 0.01, smallestForPages = 0.61;  // of letters, which no fewer pages are worth
    for (double sheet = smallest; sheet < largest + rounding; sheet *= largerSheet)
        for (const bool isUpright : {true, false})
            TryLetters(table,
                       {.areNamesUpright = areNamesUpright,
                        .uprightLine = uprightLine,
                        .isUpright = isUpright,
                        .sheet = sheet},
                       std::min((sheet < room.largestSheet ? 1 : onLargestSheet) * smallestForPages,
                                LargestLetters(table, false, sheet)));
}

// A page that lies has fewer lines, so that each is worth more.
double CheapestPages::LargestLetters(const Table& table, bool isUpright, double sheet) const {
    const double side = (isUpright ? room.upright : room.lying) * sheet,
                 price = usualPrice * (isUpright ? 1 : room.upright / room.lying),
                 smallest = (sheet < room.largestSheet ? 1 : onLargestSheet) * room.smallestZoom;
    return table.WholeWidth() <= side ? 1 : largestLetters(table.columns, price, side, smallest);
}

// None smaller than these save pages, however many.
void CheapestPages::TryLetters(const Table& table, PageColumns page, double smallest) {
    constexpr double step = 0.01;
    const double upright = room.upright * page.sheet,
                 side = page.isUpright ? upright : room.lying * page.sheet, whole = table.WholeWidth(),
                 largest = LargestLetters(table, page.isUpright, page.sheet);
    if (!page.isUpright && whole <= upright) return;
    auto pagesWith = [&](double zoom) {
        page.zoom = zoom;
        const bool isWhole = whole <= side && (zoom == 1 || !room.isTableFitted);
        page.widths = isWhole ? table.whole : table.columns.For(side / zoom);
        return PagesWith(table.needs, page);
    };
    const double usual = page.isUpright ? largest : std::min(largest, room.largestLying),
                 usualPages = std::ceil(pagesWith(usual));
    for (int i = 0; largest - i * step >= smallest; i++) {
        const double zoom = largest - i * step, pages = pagesWith(zoom);
        if (zoom > usual && pages > usualPages) continue;
        Take(page, pages);
        TryLowerRows(table, page, pages);
    }
}

// Which may save a page, unless there are many. Estimates are too coarse for it.
void CheapestPages::TryLowerRows(const Table& table, PageColumns page, double pages) {
    constexpr double fewPages = 10;
    if (!room.pagesWith || !room.mayRowsBeLower || pages > fewPages) return;
    for (const double margin : {0.9, 0.8, 0.7, 0.6}) {
        page.marginAbove = margin;
        const double fewer = PagesWith(table.needs, page);
        if (std::ceil(fewer) < std::ceil(pages)) return Take(page, fewer);
    }
}

void CheapestPages::Take(const PageColumns& page, double pages) {
    const double cost = CostOf(page, pages);
    if (cost >= leastCost) return;
    best = page;
    leastCost = cost;
}

double CheapestPages::PagesWith(const std::vector<ColumnNeed>& needs, const PageColumns& page) const {
    return room.pagesWith ? room.pagesWith(page) : pagesOf(needs, page, room);
}

// Fewer pages than the long texts take are worth little.
double CheapestPages::TurnedPages(double pages, double area) const {
    constexpr double worth = 0.1;
    const double whole = std::ceil(pages), ofTexts = fewestPages / area;
    return (whole < ofTexts ? ofTexts * std::pow(whole / ofTexts, worth) : whole) - singlePage / area;
}

// Many printers have no larger sheets, and show them with smaller letters.
double CheapestPages::CostOf(const PageColumns& page, double pages) const {
    constexpr double uprightNames = 1.15, lowerRows = 0.1, largerPaper = 4.2, tooMany = 10;
    const double area = page.sheet * page.sheet;
    return TurnedPages(pages, area) * std::pow(area, largerPaper) *
           costOfLetters(page.zoom, room.smallLetters) * (page.uprightLine > 0 ? uprightNames : 1) *
           (1 + lowerRows * (1 - page.marginAbove)) * (most.AreExceededBy(page, pages) ? tooMany : 1);
}

}  // namespace

static std::vector<ColumnNeed> withUprightNames(std::vector<ColumnNeed> needs,
                                                const std::vector<bool>& areUpright, double letterSize,
                                                double line) {
    for (std::size_t column = 0; column < needs.size(); column++)
        if (areUpright[column]) needs[column] = withUprightName(needs[column], letterSize, line);
    return needs;
}

// The largest letters that take no further page.
static PageColumns withFullerPages(PageColumns page, const std::vector<ColumnNeed>& needs,
                                   const PageRoom& room) {
    constexpr double step = 0.01, most = 1.25;
    const ColumnWidths columns = readableWidths(needs, room);
    const double side = (page.isUpright ? room.upright : room.lying) * page.sheet,
                 pages = std::ceil(room.pagesWith(page)),
                 largest = std::min({most * page.zoom, side / columns.NarrowestTable(), 1.0});
    for (double zoom = largest; zoom > page.zoom; zoom -= step) {
        PageColumns larger = page;
        larger.zoom = zoom;
        larger.widths = columns.For(side / zoom);
        if (room.pagesWith(larger) <= pages) return larger;
    }
    return page;
}

// A last page with a few rows is saved, if columns share their room better or rows are a little lower. Else
// it is used.
static PageColumns withUsedLastPage(const PageColumns& usual, const std::vector<ColumnNeed>& needs,
                                    const PageRoom& room) {
    if (!room.pagesWith || room.rows > mostRowsToCount) return usual;
    const PageColumns page = withFairerWidths(usual, needs, room.pagesWith);
    const double pages = room.pagesWith(page);
    const bool isSaved =
        !isLastPageNearlyEmpty(pages) ||
        room.pagesWith(withLowerRows(page, mostLowerRows, room.turnedLetters)) <= std::floor(pages);
    return isSaved ? page : withFullerPages(page, needs, room);
}

// Series of names stand upright, or single ones too.
static PageColumns cheapestPages(const std::vector<ColumnNeed>& needs, const PageRoom& room,
                                 const MostPages& most = {}) {
    constexpr UprightNeighbours single{.leastGain = 1, .longestLine = 14, .shortestSeries = 1};
    CheapestPages pages(needs, room, most);
    pages.Try(needs, std::vector<bool>(needs.size()), 0);
    for (const UprightNeighbours& neighbours : {uprightNeighboursOnPaper, single}) {
        const std::vector<bool> areUpright = columnsOfUprightNames(needs, room.turnedLetters, neighbours);
        if (room.turnedLetters == 0 || std::ranges::count(areUpright, true) == 0) continue;
        const double line = lineOfUprightNames(needs, areUpright, room.turnedLetters);
        pages.Try(withUprightNames(needs, areUpright, room.turnedLetters, line), areUpright, line);
    }
    return pages.Best();
}

// With which the last column doesn't double those of the others.
static MostPages mostPagesWithLastColumn(std::vector<ColumnNeed> needs, const PageRoom& room) {
    PageRoom ofOthers = room;
    ofOthers.pagesWith = [&](PageColumns page) {
        page.widths.push_back(0);
        page.areNamesUpright.push_back(false);
        return room.pagesWith(page);
    };
    needs.pop_back();
    const PageColumns others = cheapestPages(needs, ofOthers);
    const double pages = std::ceil(ofOthers.pagesWith(others));
    return {.count = std::max(2 * pages - 1, 2.0), .paper = 2 * paperOf(others, pages)};
}

static PageColumns cheapestColumns(const std::vector<ColumnNeed>& needs, const PageRoom& room) {
    PageColumns page = cheapestPages(needs, room);
    if (const double pages = room.pagesWith ? room.pagesWith(page) : 0; needs.size() > 1 && pages > 1) {
        const MostPages most = mostPagesWithLastColumn(needs, room);
        if (most.AreExceededBy(page, pages)) page = cheapestPages(needs, room, most);
    }
    const std::vector<ColumnNeed> turned =
        withUprightNames(needs, page.areNamesUpright, room.turnedLetters, page.uprightLine);
    page = withUsedLastPage(page, turned, room);
    markWholeWords(page, turned);
    return page;
}

// Names stand upright where letters would be small otherwise, or long texts narrow.
PageColumns columnsOnPages(const std::vector<ColumnNeed>& needs, const PageRoom& room) {
    constexpr double readable = 0.8, worth = 1.15, muchRoom = 0.05, fewPages = 0.8;
    if (room.rows > 0) return cheapestColumns(needs, room);
    PageColumns page = columnsWithNames(needs, room);
    if (room.turnedLetters == 0 || page.zoom / page.sheet >= readable) return page;
    const std::vector<bool> areUpright =
        columnsOfUprightNames(needs, room.turnedLetters, uprightNeighboursOnPaper);
    if (std::ranges::count(areUpright, true) == 0) return page;
    const double line = lineOfUprightNames(needs, areUpright, room.turnedLetters);
    const std::vector<ColumnNeed> turned = withUprightNames(needs, areUpright, room.turnedLetters, line);
    double saved = 0;
    for (std::size_t column = 0; column < needs.size(); column++)
        if (areUpright[column]) saved += page.widths[column] - turned[column].whole;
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
