/*
 * Builds the CSS that turns each table row into wrapping flex lines: columns with a width share
 * the first line, and the columns below follow on further lines, each value with its name in
 * front. Rules writes the general rules and the shares, then appends those of CellsBelow. The
 * order property sorts the lines: 0 for the first, 1 for the break, 2 for values with a place, 3
 * for other values and 4 for long texts.
 */
#include "reporting/documents/exports/html_rows.h"

#include <cstddef>
#include <numeric>

#include "reporting/documents/exports/cell_css.h"

namespace reporting {

namespace {

// Keeps references to the widths and columns, so it must not outlive the arguments of the call
// that makes it.
class RowStyle {
public:
    RowStyle(const std::vector<double>& ofColumns, const ColumnsBelow& ofOthers, std::string ofSection)
        : widths(ofColumns), below(ofOthers), section(std::move(ofSection)) {}

    std::string Rules() const;

private:
    std::string CellsBelow() const;

    const std::vector<double>& widths;
    const ColumnsBelow& below;
    const std::string section;
};

// Each row has lines of its own, and the first one has the columns.
std::string RowStyle::Rules() const {
    const double whole = std::accumulate(widths.begin(), widths.end(), 0.0);
    // The empty tr::before is as wide as the row, so whatever has a higher order starts on a new
    // line. The :where keeps the section's weight out of the border and padding rule, so rules
    // that name the section can override it.
    std::string rules =
        section +
        " tr { display: flex; flex-wrap: wrap; border-bottom: 1px solid #bbb; padding-block: 0.2em; }\n" +
        section + " tr::before { content: \"\"; order: 1; flex: 0 0 100%; }\n" + section +
        " thead tr { background: #eee; }\n" + section + " th { display: grid; align-content: end; }\n" +
        section + " th.number { justify-content: end; }\n:where(" + section +
        ") :is(th, td) { border: none; padding-block: 0.05em; overflow-wrap: anywhere; }\n";
    // Widths of 1, 0 and 3 give shares of 1 and 3 out of 4, and no rule for the second column. If
    // all are 0, nothing is divided. Without min-width: 0, long content could push a cell beyond
    // its share.
    for (std::size_t column = 0; column < widths.size(); column++)
        if (widths[column] > 0)
            rules += section + " :is(th, td)" + cssColumn(column) + " { flex: 0 0 " +
                     cssShare(widths[column], whole) + "; min-width: 0; }\n";
    return rules + CellsBelow();
}

// What isn't shown keeps its place in the table: browsers copy no cell without one, and later values would
// get other names.
std::string RowStyle::CellsBelow() const {
    // Each list gets ", " before every entry, which substr(2) cuts off at the front. There must be
    // at least one column below, as substr throws on an empty list.
    std::string all, withPlace, others, longTexts, stories, places;
    for (const ColumnBelow& one : below.columns) {
        const std::string column = cssColumn(one.column), next = ", " + column;
        all += next;
        (one.place > 0 ? withPlace : others) += next;
        if (one.isLongText) longTexts += next;
        if (one.place > 0)
            places +=
                section + " td" + column + " { order: 2; flex-basis: " + cssNumber(one.place) + "em; }\n";
        if (one.widest > 0)
            stories +=
                section + " td" + column + " { max-width: min(100%, " + cssNumber(one.widest) + "em); }\n";
    }
    // An empty list gives :is(), which is valid and matches no cell.
    auto cells = [&](const std::string& children) {
        return section + " td:is(" + children.substr(children.empty() ? 0 : 2) + ')';
    };
    const std::string hidden =
        " { position: absolute; width: 1px; height: 1px; padding: 0; overflow: hidden; clip-path: "
        "inset(50%); }\n";
    // Behind the last value they would only leave a blank line.
    const std::string placesAtEnd = places.empty() ? ""
                                                   : cells(withPlace) + ":empty:not(:has(~ :is(" +
                                                         withPlace.substr(2) + "):not(:empty)))" + hidden;
    // The places come last, so that their order of 2 replaces the 3 or 4 set before. If only the
    // second of three values with places is filled, the first stays as a gap with an invisible
    // name, which keeps the second aligned with other rows, and the third is hidden.
    return section + " th:is(" + all.substr(2) + "), " + cells(others) + ":empty" + hidden + placesAtEnd +
           cells(all) +
           " { order: 3; flex: 0 1 auto; max-width: 100%; text-align: start; white-space: "
           "pre-wrap; }\n" +
           cells(all) + "::before { content: var(--name); opacity: 0.65; }\n" + cells(withPlace) +
           ":empty::before { opacity: 0; }\n" + cells(longTexts) + " { order: 4; }\n" + stories + places;
}

}  // namespace

std::string htmlRowsWithLinesBelow(const std::vector<double>& widths, const ColumnsBelow& below,
                                   const std::string& section) {
    return RowStyle(widths, below, section).Rules();
}

}  // namespace reporting
