#include "reporting/documents/exports/upright_names.h"

#include <algorithm>
#include <cmath>

#include "reporting/documents/exports/text_width.h"
#include "reporting/documents/exports/wrapped_text.h"

namespace reporting {

// It is as wide as its lines are high.
ColumnNeed withUprightName(ColumnNeed need, double letterSize, double line) {
    constexpr double lineHeight = 1.3;
    const double lines = std::ceil(need.name / (line * letterSize));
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

double lineOfUprightNames(const std::vector<ColumnNeed>& needs, const std::vector<bool>& areUpright,
                          double letterSize) {
    constexpr double lines = 2, lostInLine = 1.1;
    double line = longestUprightLine;
    for (std::size_t column = 0; column < needs.size(); column++) {
        const ColumnNeed& need = needs[column];
        if (!areUpright[column] || need.name <= longestUprightLine * letterSize) continue;
        const double longestWord = need.least - need.margins;
        line = std::max(line, std::max(lostInLine * need.name / lines, longestWord) / letterSize);
    }
    return std::min(line, uprightNeighboursOnPaper.longestLine);
}

double lengthOfUprightName(std::string_view name, double line) {
    constexpr double step = 0.25;
    const double whole = textWidth(name, true), lines = std::ceil(whole / line);
    double length = std::max(whole / lines, std::min(widestWord(name), 1.5 * line));
    while (length < whole && linesOf(name, length, true) > lines) length += step;
    return length;
}

}  // namespace reporting
