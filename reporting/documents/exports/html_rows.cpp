#include "reporting/documents/exports/html_rows.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <numeric>

#include "reporting/documents/exports/cell_css.h"

namespace reporting {

namespace {

class RowStyle {
public:
    RowStyle(const std::vector<ScreenColumn>& ofColumns, const ScreenColumns& ofThem, std::string ofSection,
             double ofRoom)
        : columns(ofColumns), layout(ofThem), section(std::move(ofSection)), room(ofRoom) {}

    std::string Rules() const;

private:
    std::string CellsBelow() const;
    std::string PlacesBelow(const std::vector<std::size_t>& placed) const;

    const std::vector<ScreenColumn>& columns;
    const ScreenColumns& layout;
    const std::string section;
    const double room;
};

// Each row has lines of its own, and the first one has the columns.
std::string RowStyle::Rules() const {
    const double whole = std::accumulate(layout.widths.begin(), layout.widths.end(), 0.0);
    std::string rules =
        section +
        " tr { display: flex; flex-wrap: wrap; border-bottom: 1px solid #bbb; padding-block: 0.2em; }\n" +
        section + " tr::before { content: \"\"; order: 1; flex: 0 0 100%; }\n" + section +
        " thead tr { background: #eee; }\n" + section + " th { display: grid; align-content: end; }\n" +
        section + " th.number { justify-content: end; }\n:where(" + section +
        ") :is(th, td) { border: none; padding-block: 0.05em; overflow-wrap: anywhere; }\n";
    for (std::size_t column = 0; column < layout.widths.size(); column++)
        if (layout.widths[column] > 0)
            rules += section + " :is(th, td)" + cssColumn(column) + " { flex: 0 0 " +
                     cssShare(layout.widths[column], whole) + "; min-width: 0; }\n";
    return rules + CellsBelow();
}

// In lines with this many places, where wider ones take several. Widths are in those of places.
std::size_t linesOfPlaces(const std::vector<double>& widths, double perLine) {
    std::size_t lines = 0;
    double used = perLine;
    for (const double width : widths) {
        const double taken = std::min(std::ceil(width), perLine);
        if (used + taken > perLine) {
            lines++;
            used = 0;
        }
        used += taken;
    }
    return lines;
}

// In as few lines as the window allows, with places below each other where there are several. The room is in
// letters' heights.
std::string RowStyle::PlacesBelow(const std::vector<std::size_t>& placed) const {
    constexpr double asTheyNeed = 1000;  // where wide ones leave room in others' places
    constexpr double places[] = {2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, asTheyNeed};
    std::vector<double> widths;
    for (std::size_t column : placed) widths.push_back(columns[column].WidthOfPlaceBelow() / usualLetter);
    auto inPlaces = [&](double perLine) {
        std::vector<double> taken;
        for (const double width : widths) taken.push_back(width * perLine / room);
        return taken;
    };
    auto lines = [&](double perLine) { return linesOfPlaces(inPlaces(perLine), perLine); };
    double best = lines(asTheyNeed) == 1 ? asTheyNeed : 1;
    for (const double perLine : places)
        if (lines(perLine) < lines(best)) best = perLine;
    std::vector<double> taken = inPlaces(best);
    double place = 0;
    for (std::size_t i = 0; i < placed.size(); i++) {
        taken[i] = std::min(std::ceil(taken[i]), best);
        place = std::max(place, std::min(widths[i] / taken[i], room / best));
    }
    std::string rules;
    for (std::size_t i = 0; i < placed.size(); i++)
        rules += section + " td" + cssColumn(placed[i]) +
                 " { order: 2; flex-basis: " + cssNumber(place * taken[i]) + "em; }\n";
    return rules;
}

// Behind the names of their columns, long texts at last: those of many lines in shorter ones, where the eye
// finds the next one. What isn't shown keeps its place in the table: browsers copy no cell without one, and
// later values would get other names.
std::string RowStyle::CellsBelow() const {
    constexpr double longText = 60 * usualLetter, longLine = 80, manyLines = 3;
    std::vector<std::size_t> placed;
    std::string all, withPlace, others, longTexts, stories;
    for (std::size_t column = 0; column < layout.widths.size(); column++) {
        if (layout.widths[column] > 0) continue;
        const ScreenColumn& below = columns[column];
        const bool isPlaced = below.HasPlaceBelow();
        if (isPlaced) placed.push_back(column);
        (isPlaced ? withPlace : others) += ", " + cssColumn(column);
        if (below.need.UsualText() >= longText) longTexts += ", " + cssColumn(column);
        if (below.need.UsualText() >= manyLines * longLine * usualLetter) stories += ", " + cssColumn(column);
        all += ", " + cssColumn(column);
    }
    auto cells = [&](const std::string& children) {
        return section + " td:is(" + children.substr(children.empty() ? 0 : 2) + ')';
    };
    const std::string hidden =
        " { position: absolute; width: 1px; height: 1px; padding: 0; overflow: hidden; clip-path: "
        "inset(50%); }\n";
    // Behind the last value they would only leave a blank line.
    const std::string placesAtEnd = placed.empty() ? ""
                                                   : cells(withPlace) + ":empty:not(:has(~ :is(" +
                                                         withPlace.substr(2) + "):not(:empty)))" + hidden;
    return section + " th:is(" + all.substr(2) + "), " + cells(others) + ":empty" + hidden + placesAtEnd +
           cells(all) +
           " { order: 3; flex: 0 1 auto; max-width: 100%; text-align: start; white-space: "
           "pre-wrap; }\n" +
           cells(all) + "::before { content: var(--name); opacity: 0.65; }\n" + cells(withPlace) +
           ":empty::before { opacity: 0; }\n" + cells(longTexts) + " { order: 4; }\n" + cells(stories) +
           " { max-width: min(100%, " + cssNumber(longLine) + "em); }\n" +
           (placed.empty() ? "" : PlacesBelow(placed));
}

}  // namespace

std::string htmlRowsWithLinesBelow(const std::vector<ScreenColumn>& columns, const ScreenColumns& layout,
                                   const std::string& section, double room) {
    return RowStyle(columns, layout, section, room).Rules();
}

}  // namespace reporting
