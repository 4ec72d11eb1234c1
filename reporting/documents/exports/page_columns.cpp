#include "reporting/documents/exports/page_columns.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

namespace reporting {

namespace {

// Each column gets what it needs. The rest is for long texts, so that they take about as many lines each, and
// for long names, so that these take fewer lines by this factor.
std::vector<double> shares(const std::vector<ColumnNeed>& needs, const std::vector<double>& usualTexts,
                           double shorterNames, double room) {
    constexpr int steps = 30;
    std::vector<double> widths(needs.size());
    double low = 0, high = 20;  // with which the longest text has one line
    for (int step = 0; step <= steps; step++) {
        double level = step == 0 ? high : step == steps ? low : (low + high) / 2, sum = 0;
        for (std::size_t i = 0; i < needs.size(); i++) {
            const ColumnNeed& need = needs[i];
            const double text = level * usualTexts[i] + need.LostInLine(),
                         name = std::min(level * shorterNames, 1.0) * need.name;
            sum += widths[i] =
                std::clamp(need.margins + std::max(text, name), need.least, std::max(need.least, need.whole));
        }
        if (step == 0 && sum <= room) break;
        (sum > room ? high : low) = level;
    }
    return widths;
}

// On average: a text may end anywhere in its last line.
double linesOf(double text, const ColumnNeed& need, double width) {
    const double room = width - need.margins;
    return text <= room ? 1 : std::max(text / (room - need.LostInLine()) + 0.5, 2.0);
}

// Of the rows whose texts are known, in lines.
double usualRow(const std::vector<ColumnNeed>& needs, const std::vector<double>& widths) {
    std::vector<double> rows(1, 1);
    for (std::size_t column = 0; column < needs.size(); column++) {
        const ColumnNeed& need = needs[column];
        rows.resize(std::max(rows.size(), need.texts.size()), 1);
        for (std::size_t row = 0; row < need.texts.size(); row++)
            rows[row] = std::max(
                rows[row], need.texts[row].lineEnds + linesOf(need.texts[row].width, need, widths[column]));
    }
    return std::accumulate(rows.begin(), rows.end(), 0.0) / double(rows.size());
}

// How much of a page a usual row takes, with its part of the names above. These count more than their height,
// as names with one word a line are hard to read.
double pagesForRow(const std::vector<ColumnNeed>& needs, const std::vector<double>& widths, double height) {
    constexpr double lineHeight = 11, margins = 0.7, nameWeight = 3;  // the margins in lines
    double names = 1;
    for (std::size_t i = 0; i < needs.size(); i++)
        names = std::max(names, linesOf(needs[i].name, needs[i], widths[i]));
    const double lines = height / lineHeight;
    return (usualRow(needs, widths) + margins) / std::max(lines - nameWeight * names - margins, lines / 2);
}

// What a page costs its reader. It grows faster than what smaller letters save in long lines of text, so that
// they get smaller for the sake of short lines alone.
double strainOf(double size) {
    constexpr double usual = 3, ofSmall = 0.2;
    const double smaller = 1 / size - 1;
    return std::pow(size, -usual) * std::exp(ofSmall * smaller * smaller);
}

}  // namespace

PageColumns columnsOnPages(const std::vector<ColumnNeed>& needs, const PageRoom& room) {
    constexpr double step = 0.97, smallest = 0.4;  // of the letters with which the columns just fit
    std::vector<ColumnNeed> limited = needs;
    std::vector<double> weights;
    double least = 1;
    for (ColumnNeed& need : limited) {
        need.least = std::min(need.least, room.lying / 3);  // longer words break
        least += need.least;
        weights.push_back(need.UsualText());
    }
    PageColumns best;
    double bestCost = std::numeric_limits<double>::infinity(), bestSize = 1;
    for (bool isUpright : {true, false}) {
        const double width = isUpright ? room.upright : room.lying,
                     height = isUpright ? room.lying : room.upright, largest = std::min(1.0, width / least);
        for (double size = largest; size > largest * smallest; size *= step) {
            for (double shorterNames : {2.0, 1.0}) {
                std::vector<double> widths = shares(limited, weights, shorterNames, width / size);
                const double cost = pagesForRow(limited, widths, height / size) * strainOf(size);
                if (cost >= bestCost) continue;
                bestCost = cost;
                bestSize = size;
                best = {.widths = std::move(widths), .isUpright = isUpright};
            }
        }
    }
    best.sheet = std::clamp(room.smallestZoom / bestSize, 1.0, room.largestSheet);
    best.zoom = bestSize * best.sheet;
    return best;
}

}  // namespace reporting
