#include "reporting/documents/exports/page_columns.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace reporting {

namespace {

// Each column gets what it needs. The rest is for long texts, so that they take about as many lines each.
std::vector<double> shares(const std::vector<ColumnNeed>& needs, const std::vector<double>& weights,
                           double room) {
    constexpr int steps = 30;
    std::vector<double> widths(needs.size());
    double low = 0, high = 20;  // with which the longest text has one line
    for (int step = 0; step <= steps; step++) {
        double level = step == 0 ? high : step == steps ? low : (low + high) / 2, sum = 0;
        for (std::size_t i = 0; i < needs.size(); i++)
            sum += widths[i] =
                std::clamp(level * weights[i], needs[i].least, std::max(needs[i].least, needs[i].whole));
        if (step == 0 && sum <= room) break;
        (sum > room ? high : low) = level;
    }
    return widths;
}

// Of the rows whose texts are known, in lines.
double heightOf(const std::vector<ColumnNeed>& needs, const std::vector<double>& widths) {
    constexpr double margins = 0.7, wrapping = 1.1;  // lines lose their ends
    std::vector<double> rows;
    for (std::size_t column = 0; column < needs.size(); column++) {
        rows.resize(std::max(rows.size(), needs[column].texts.size()), 1);
        for (std::size_t row = 0; row < needs[column].texts.size(); row++) {
            const TextSize& text = needs[column].texts[row];
            double lines =
                text.width <= widths[column] ? 1 : std::ceil(text.width * wrapping / widths[column]);
            rows[row] = std::max(rows[row], text.lineEnds + lines);
        }
    }
    double height = rows.empty() ? 1 : 0;
    for (double lines : rows) height += lines + margins;
    return height;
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
            std::vector<double> widths = shares(limited, weights, width / size);
            const double cost = heightOf(limited, widths) / (height * size * size * size);
            if (cost >= bestCost) continue;
            bestCost = cost;
            bestSize = size;
            best = {.widths = std::move(widths), .isUpright = isUpright};
        }
    }
    best.sheet = std::clamp(room.smallestZoom / bestSize, 1.0, room.largestSheet);
    best.zoom = bestSize * best.sheet;
    return best;
}

}  // namespace reporting
