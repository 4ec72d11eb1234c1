#include "reporting/documents/exports/page_columns.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <numeric>

#include "reporting/documents/exports/column_widths.h"

namespace reporting {

namespace {

// Of the rows whose texts are known, in lines.
double usualRow(const std::vector<ColumnNeed>& needs, const std::vector<double>& widths) {
    std::vector<double> rows(1, 1);
    for (std::size_t column = 0; column < needs.size(); column++) {
        const ColumnNeed& need = needs[column];
        rows.resize(std::max(rows.size(), need.texts.size()), 1);
        for (std::size_t row = 0; row < need.texts.size(); row++)
            rows[row] = std::max(rows[row], linesOf(need.texts[row], need, widths[column]));
    }
    return std::accumulate(rows.begin(), rows.end(), 0.0) / double(rows.size());
}

constexpr double lineHeight = 11, rowMargins = 0.7;  // the margins in lines

// Below the names of columns, which count more than their height: with one word a line, they are hard to
// read.
double linesOfPage(double height, double linesOfNames) {
    constexpr double nameWeight = 4;
    const double lines = height / lineHeight;
    return std::max(lines - nameWeight * linesOfNames - rowMargins, lines / 2);
}

// How much of a page a usual row takes.
double pagesForRow(const std::vector<ColumnNeed>& needs, const std::vector<double>& widths, double height) {
    double names = 1;
    for (std::size_t i = 0; i < needs.size(); i++) names = std::max(names, linesOfName(needs[i], widths[i]));
    return (usualRow(needs, widths) + rowMargins) / linesOfPage(height, names);
}

// The same with large letters, if the texts of a row stood one behind the other and wasted little room.
double pagesForTexts(const std::vector<ColumnNeed>& needs, const PageRoom& room) {
    constexpr double wasted = 1;
    double lines = 0;
    std::size_t rows = 1;
    for (const ColumnNeed& need : needs) rows = std::max(rows, need.texts.size());
    for (std::size_t row = 0; row < rows; row++) {
        double width = 0;
        std::size_t lineEnds = 0;
        for (const ColumnNeed& need : needs) {
            if (row >= need.texts.size()) continue;
            width += need.texts[row].Width() + need.margins;
            lineEnds = std::max(lineEnds, need.texts[row].lines.size() - 1);
        }
        lines += std::max(width / room.upright, 1.0) + double(lineEnds);
    }
    return (lines / double(rows) + rowMargins + wasted) / linesOfPage(room.lying, 1);
}

// Of the largest sheet. On a screen they can be magnified, but what is broken stays so.
double smallestLetters(const PageRoom& room) {
    constexpr double stillWhole = 0.7;
    return stillWhole * room.smallestZoom / room.largestSheet;
}

constexpr double longestWord = 0.3;  // of the page

double narrowestTable(const std::vector<ColumnNeed>& needs) {
    double width = 1;
    for (const ColumnNeed& need : needs) width += need.narrowest;
    return width;
}

// Telephone numbers and other short texts have two lines at most.
double twoLinesOfShortText(const ColumnNeed& need, const PageRoom& room) {
    constexpr double shortText = 0.17, longerLine = 0.6;
    double widest = 0;
    for (const TextSize& text : need.texts) widest = std::max(widest, text.Width());
    const double most = shortText * room.lying,
                 text = std::min(widest, 2 * most - widest);  // little by little less for longer ones
    return text > 0 ? longerLine * text + need.margins : 0;
}

// Numbers and dates break only if they are longer than any word.
std::vector<ColumnNeed> withWordsUpTo(double longest, std::vector<ColumnNeed> needs, const PageRoom& room) {
    for (ColumnNeed& need : needs) {
        const double unbroken =
            room.breaksNumbers ? std::min(need.narrowest, longestWord * room.lying) : need.narrowest;
        need.narrowest =
            std::max({std::min(need.least, longest * room.lying), unbroken, twoLinesOfShortText(need, room)});
        if (need.whole > need.least)  // or what its longest word loses would widen the page
            need.least = std::min(need.least, need.narrowest);
    }
    return needs;
}

// Keys of 36 letters stay whole, as one column more could double the lines of all rows otherwise. They break
// where even the largest sheet has no room.
std::vector<ColumnNeed> withBrokenWords(const std::vector<ColumnNeed>& needs, const PageRoom& room) {
    constexpr double shortest = 0.1, step = 0.95;
    const double widest = room.lying / smallestLetters(room);
    double longest = longestWord;
    std::vector<ColumnNeed> broken = withWordsUpTo(longest, needs, room);
    while (narrowestTable(broken) > widest && longest > shortest)
        broken = withWordsUpTo(longest *= step, needs, room);
    return broken;
}

struct Layout {
    PageColumns columns = {};
    double pages = std::numeric_limits<double>::infinity();  // for a usual row
};

// With letters of this size, on the sheet that takes fewer pages. They are larger where every text has one
// line all the same.
Layout layOut(const std::vector<ColumnNeed>& needs, const std::vector<ColumnWidths>& shares,
              const PageRoom& room, double size) {
    double whole = 1;
    for (const ColumnNeed& need : needs) whole += std::max(need.whole, need.narrowest);
    const double least = narrowestTable(needs);
    Layout best;
    for (bool isUpright : {true, false}) {
        const double side = isUpright ? room.upright : room.lying, ofWhole = std::min(side / whole, 1.0),
                     zoom = std::max(ofWhole, size), width = side / zoom,
                     height = (isUpright ? room.lying : room.upright) / zoom;
        if (isUpright && width < least) continue;
        for (const ColumnWidths& share : shares) {
            std::vector<double> widths = share.For(width);
            const double pages = pagesForRow(needs, widths, height);
            if (pages < best.pages)
                best = {{.widths = std::move(widths), .isUpright = isUpright, .zoom = zoom}, pages};
        }
    }
    return best;
}

// Printers know A3, A2 and so on, each of which is larger than the one before by this factor. A little more
// room than one of them has isn't worth the next.
double sheetFor(double needed, double largest) {
    constexpr double larger = std::numbers::sqrt2, hardlyMore = 1.15;
    double sheet = 1;
    while (sheet * hardlyMore < needed) sheet *= larger;
    return std::min(sheet, largest);
}

}  // namespace

// Pages get fewer as letters get smaller, and more may be taken then. Both change little by little, so that
// one column more never changes the page at once.
PageColumns columnsOnPages(const std::vector<ColumnNeed>& allNeeds, const PageRoom& room) {
    constexpr double smallest = 0.4;  // of the letters with which the columns just fit
    constexpr double moreForSmall = 0.3;
    constexpr double fewMore = 1.25;  // on paper that everybody has
    constexpr int steps = 8;
    const std::vector<ColumnNeed> needs = withBrokenWords(allNeeds, room);
    const std::vector<ColumnWidths> shares = {{needs, 1}, {needs, 2}, {needs, 3}};
    const double largest = std::min(1.0, room.lying / narrowestTable(needs)),
                 pages = pagesForTexts(needs, room);
    auto areFew = [&](const Layout& layout) {
        return layout.pages <= pages * largest * std::pow(layout.columns.zoom, -moreForSmall);
    };
    Layout best = layOut(needs, shares, room, largest);
    if (!areFew(best)) {
        double low = std::min(std::max(largest * smallest, smallestLetters(room)), largest), high = largest;
        best = layOut(needs, shares, room, low);
        for (int step = 0; step < steps; step++) {
            const double size = (low + high) / 2;
            Layout layout = layOut(needs, shares, room, size);
            const bool isLarger = areFew(layout);
            (isLarger ? low : high) = size;
            if (isLarger) best = std::move(layout);
        }
    }
    if (best.columns.zoom < room.smallestZoom && largest >= room.smallestZoom) {
        Layout onUsualSheet = layOut(needs, shares, room, room.smallestZoom);
        if (onUsualSheet.pages <= fewMore * best.pages) best = std::move(onUsualSheet);
    }
    PageColumns page = std::move(best.columns);
    page.sheet = sheetFor(room.smallestZoom / page.zoom, room.largestSheet);
    page.zoom *= page.sheet;
    return page;
}

}  // namespace reporting
