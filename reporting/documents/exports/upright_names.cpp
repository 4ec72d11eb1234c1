/*
 * Decides which narrow columns get upright names, and how long the lines of these names are.
 * columnsOfUprightNames marks the columns, lineOfUprightNames finds one line length for them, and
 * withUprightName changes the need of a column to match. The first two read the width of the name,
 * which withUprightName sets to 0, so they have to get the needs from before that change.
 */
#include "reporting/documents/exports/upright_names.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "reporting/documents/exports/text_width.h"
#include "reporting/documents/exports/wrapped_text.h"

namespace reporting {

// Adds 10% for what whole words leave blank at the ends of lines. With a line of 14, a name of
// 13.9 already takes 2 lines, and one of 26 takes 28.6 / 14, so 3.
static double linesOfName(double name, double line) {
    constexpr double rounding = 0.01, lostInLine = 1.1;
    return name <= (1 - rounding) * line ? 1 : std::max(std::ceil(lostInLine * name / line), 2.0);
}

// It is as wide as its lines are high.
ColumnNeed withUprightName(ColumnNeed need, double letterSize, double line) {
    constexpr double lineHeight = 1.3;
    const double lines = linesOfName(need.name / letterSize, line);
    need.whole = std::max(need.widestText, lines * lineHeight * letterSize) + need.margins;
    need.least = need.ofParts = need.withBrokenAddresses = need.whole;
    need.narrowest = std::min(need.narrowest, need.whole);
    need.name = 0;
    return need;
}

std::vector<bool> columnsOfUprightNames(const std::vector<ColumnNeed>& needs, double letterSize,
                                        const UprightNeighbours& neighbours) {
    constexpr double narrow = 4;
    auto isNarrow = [&](std::size_t column) { return needs[column].widestText <= narrow * letterSize; };
    std::vector<bool> areUpright(needs.size());
    std::size_t start = 0, end = 0, count = 0;  // of a series, and how many of its names need it
    // Marks the series if enough names need it, with the narrow columns right behind it. It stops
    // before the current column, which is wide or too far away.
    auto endSeries = [&] {
        const std::size_t last = std::min(end + neighbours.most, needs.size());
        const bool isSeries = count > 0 && count >= neighbours.shortestSeries;
        while (isSeries && end < last && isNarrow(end)) end++;
        if (isSeries)
            std::fill(areUpright.begin() + std::ptrdiff_t(start), areUpright.begin() + std::ptrdiff_t(end),
                      true);
        count = 0;
    };
    for (std::size_t column = 0; column < needs.size(); column++) {
        // With most = 4 and end = 3, column 7 can still join the series, while column 8 ends it.
        if (!isNarrow(column) || column > end + neighbours.most) endSeries();
        const double gain =
            needs[column].least - withUprightName(needs[column], letterSize, neighbours.longestLine).least;
        if (!isNarrow(column) || gain <= neighbours.leastGain * letterSize) continue;
        if (count++ == 0) start = column;
        end = column + 1;
    }
    endSeries();
    return areUpright;
}

// No word breaks. Each further line makes a column wider, and higher names all pages fuller.
double lineOfUprightNames(const std::vector<ColumnNeed>& needs, const std::vector<bool>& areUpright,
                          double letterSize) {
    constexpr double furtherLine = 2, step = 0.5, longest = uprightNeighboursOnPaper.longestLine;
    double shortest = longestUprightLine, best = longest;
    for (std::size_t column = 0; column < needs.size(); column++)
        if (areUpright[column])
            shortest = std::max(shortest, (needs[column].least - needs[column].margins) / letterSize);
    double leastCost = std::numeric_limits<double>::infinity();
    // Two names of 12 cost 9 + 2 * 4 = 17 at a line of 9, but 12.5 + 2 * 2 = 16.5 at 12.5, where
    // each fits on one line.
    for (double line = shortest; line <= longest; line += step) {
        double cost = line;
        for (std::size_t column = 0; column < needs.size(); column++)
            if (areUpright[column]) cost += furtherLine * linesOfName(needs[column].name / letterSize, line);
        if (cost >= leastCost) continue;
        best = line;
        leastCost = cost;
    }
    return best;
}

double lengthOfUprightName(std::string_view name, double line) {
    constexpr double step = 0.25;
    // At least one line, as an empty name would otherwise divide by 0.
    const double whole = textWidth(name, true), lines = std::max(std::ceil(whole / line), 1.0);
    double length = std::max(whole / lines, std::min(widestWord(name), 1.5 * line));
    while (length < whole && linesOf(name, length, true) > lines) length += step;
    return length;
}

}  // namespace reporting
