/*
 * Shifts width between columns step by step as long as the counted number of pages falls. Each
 * move widens the column that gains most, then narrows the one that loses least, and is undone if
 * the table didn't get shorter. The sum of the widths stays the same. Steps begin at 8 points and
 * are halved when no move helps.
 */
#include "reporting/documents/exports/fairer_widths.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "reporting/documents/exports/last_page.h"

namespace reporting {

namespace {

class FairerWidths {
public:
    FairerWidths(const PageColumns& usual, const std::vector<ColumnNeed>& needs,
                 const std::function<double(const PageColumns&)>& countPages);

    bool Move(double points);  // from one column to another, if that makes the table shorter
    double Pages() const { return pages; }
    const PageColumns& Page() const { return page; }

private:
    std::size_t BestColumn(double points, std::size_t except);
    double CountPages() const;

    // The constructor counts pages while it sets `pages`, which needs `page` and `pagesWith`. They
    // have to be declared before it.
    PageColumns page;
    // A reference to the caller's function, which has to live as long as this object.
    const std::function<double(const PageColumns&)>& pagesWith;
    std::vector<double> narrowest;
    double pages;
};

// No word breaks that is whole now.
double narrowestOf(const ColumnNeed& need, double width) {
    // The first limit that the column now meets stays met. With limits of 60, 40 and 25, a column
    // of 50 points may shrink to 40. One that meets none of them can't shrink at all.
    for (const double words : {need.least, need.ofParts, need.withBrokenAddresses})
        if (words > 0 && words <= width) return words;
    return width;
}

FairerWidths::FairerWidths(const PageColumns& usual, const std::vector<ColumnNeed>& needs,
                           const std::function<double(const PageColumns&)>& countPages)
    : page(usual), pagesWith(countPages), pages(CountPages()) {
    for (std::size_t column = 0; column < needs.size(); column++)
        narrowest.push_back(narrowestOf(needs[column], page.widths[column]));
}

// Fonts differ, and a text that just fits here may take one line more elsewhere.
double FairerWidths::CountPages() const {
    constexpr double sure = 0.99;
    PageColumns narrower = page;
    // A column of 100 points is counted as if it had 99.
    for (double& width : narrower.widths) width *= sure;
    return pagesWith(narrower);
}

std::size_t FairerWidths::BestColumn(double points, std::size_t except) {
    // This index, one past the last column, is also the result when no column can change.
    std::size_t best = narrowest.size();
    double fewest = std::numeric_limits<double>::infinity();
    for (std::size_t column = 0; column < narrowest.size(); column++) {
        const double width = page.widths[column];
        // Matters when points are taken away: a column mustn't fall below its narrowest width.
        if (column == except || width + points < narrowest[column]) continue;
        page.widths[column] += points;
        if (const double tried = CountPages(); tried < fewest) {
            best = column;
            fewest = tried;
        }
        // Puts back the saved width instead of subtracting, so no rounding errors add up.
        page.widths[column] = width;
    }
    return best;
}

bool FairerWidths::Move(double points) {
    const std::vector<double> before = page.widths;
    // No column has this index, so none is left out. The second search leaves out the column that
    // was just widened, as it would merely take the points back.
    const std::size_t wider = BestColumn(points, narrowest.size());
    page.widths[wider] += points;
    const std::size_t narrower = BestColumn(-points, wider);
    if (narrower < narrowest.size()) {
        page.widths[narrower] -= points;
        // Each successful move makes the count smaller, so the loop in withFairerWidths comes to
        // an end.
        if (const double now = CountPages(); now < pages) {
            pages = now;
            return true;
        }
    }
    page.widths = before;
    return false;
}

}  // namespace

PageColumns withFairerWidths(const PageColumns& usual, const std::vector<ColumnNeed>& needs,
                             const std::function<double(const PageColumns&)>& pagesWith) {
    constexpr double most = 8, least = 1;  // points at a time
    const double pages = pagesWith(usual);
    if (!isLastPageNearlyEmpty(pages)) return usual;
    FairerWidths widths(usual, needs, pagesWith);
    // With 3.1 pages the goal is 3: then the few rows on the fourth page are gone.
    const double full = std::floor(pages);
    for (double points = most; points >= least && widths.Pages() > full;)
        if (!widths.Move(points)) points /= 2;
    return widths.Page();
}

}  // namespace reporting
