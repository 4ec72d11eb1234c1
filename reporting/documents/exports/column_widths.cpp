#include "reporting/documents/exports/column_widths.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace reporting {

namespace {

double linesOfLine(double line, const ColumnNeed& need, double width) {
    constexpr double leastUsed = 0.5;  // where long words break
    constexpr double certain = 0.95;   // the whole width and that of a line are measured in two ways
    const double room = width - need.margins, used = std::max(room - need.LostInLine(), leastUsed * room);
    const bool fits = line <= certain * room || width >= need.whole;
    return fits ? 1 : std::max(line / used + 0.5, 2.0);
}

// Of the lines that a column of this width has in all rows. Its name stands on each page, and is hard to read
// with one word a line.
double heightOf(const ColumnNeed& need, double width, double weight) {
    constexpr double nameWeight = 0.15;  // of a line in each row
    double height = 0;
    for (const TextSize& text : need.texts) height += std::pow(linesOf(text, need, width), weight);
    const double rows = double(std::max<std::size_t>(need.texts.size(), 1));
    return height + nameWeight * rows * std::pow(linesOfName(need, width), weight);
}

}  // namespace

double linesOf(const TextSize& text, const ColumnNeed& need, double width) {
    double lines = 0;
    for (double line : text.lines) lines += linesOfLine(line, need, width);
    return std::max(lines, 1.0);
}

double linesOfName(const ColumnNeed& need, double width) {
    return linesOfLine(need.name, need, width);
}

ColumnWidths::ColumnWidths(const std::vector<ColumnNeed>& needs, double weight) {
    for (std::size_t column = 0; column < needs.size(); column++) {
        narrowest.push_back(needs[column].narrowest);
        AddSteps(column, needs[column], weight);
    }
    std::ranges::stable_sort(steps, std::greater(), &Step::gain);
}

// Each step gains less for a point than the one before, so that all columns can be widened side by side.
void ColumnWidths::AddSteps(std::size_t column, const ColumnNeed& need, double weight) {
    constexpr int count = 40;
    struct Point {
        double width, height;
    };
    if (need.whole <= need.narrowest) return;
    auto gain = [](const Point& from, const Point& to) {
        return (from.height - to.height) / (to.width - from.width);
    };
    const double start = std::max(need.narrowest, 1.0), ratio = need.whole / start;
    std::vector<Point> points;
    for (int i = 0; i <= count; i++) {
        const double width = i == count ? need.whole : start * std::pow(ratio, double(i) / count);
        const Point point{width, heightOf(need, width, weight)};
        while (points.size() > 1 &&
               gain(points.back(), point) >= gain(points[points.size() - 2], points.back()))
            points.pop_back();
        points.push_back(point);
    }
    for (std::size_t i = 1; i < points.size(); i++)
        steps.push_back({column, points[i].width, gain(points[i - 1], points[i])});
}

std::vector<double> ColumnWidths::For(double room) const {
    std::vector<double> widths = narrowest;
    std::vector<bool> isFull(widths.size());
    double rest = room;
    for (double width : widths) rest -= width;
    const Step* first = nullptr;  // that had too little room
    for (const Step& step : steps) {
        const double more = step.width - widths[step.column];
        if (isFull[step.column]) continue;
        if (more > rest) {
            isFull[step.column] = true;
            if (!first) first = &step;
            continue;
        }
        widths[step.column] = step.width;
        rest -= more;
    }
    if (first && rest > 0) widths[first->column] += rest;
    return widths;
}

}  // namespace reporting
