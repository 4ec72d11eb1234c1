#include "reporting/documents/exports/column_widths.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>

namespace reporting {

namespace {

// On average, as a text may end anywhere in its last line.
double linesOfLine(double line, const ColumnNeed& need, double width) {
    constexpr double leastUsed = 0.5;  // where long words break
    constexpr double certain = 0.95;   // the whole width and that of a line are measured in two ways
    const double room = width - need.margins, used = std::max(room - need.LostInLine(), leastUsed * room);
    const bool fits = line <= certain * room || width >= need.whole;
    return fits ? 1 : std::max(line / used + 0.5, 2.0);
}

double linesOf(const TextSize& text, const ColumnNeed& need, double width) {
    double lines = 0;
    for (double line : text.lines) lines += linesOfLine(line, need, width);
    return std::max(lines, 1.0);
}

// Of a usual row, in squares of lines: rows are as high as their highest cell, so that long texts count more
// than the second line of short ones. The name stands on each page, and may have a few lines.
double heightOf(const ColumnNeed& need, double width) {
    constexpr double nameWeight = 0.3, linesOfName = 3, brokenWord = 200;
    constexpr double longestWord = 600;  // longer ones, such as sequences of genes, break anyway
    double height = 0;
    for (const TextSize& text : need.texts) height += std::pow(linesOf(text, need, width), 2);
    height /= double(std::max<std::size_t>(need.texts.size(), 1));
    height += nameWeight * std::pow(std::max(linesOfLine(need.name, need, width), linesOfName), 2);
    return width < need.least && need.least <= longestWord ? height + brokenWord : height;
}

}  // namespace

double linesOfRows(const std::vector<ColumnNeed>& needs, const std::vector<double>& widths) {
    const std::size_t rows = needs.empty() ? 0 : needs.front().texts.size();
    double lines = 0;
    for (std::size_t row = 0; row < rows; row++) {
        double highest = 1;
        for (std::size_t column = 0; column < needs.size(); column++)
            highest = std::max(highest, linesOf(needs[column].texts[row], needs[column], widths[column]));
        lines += highest;
    }
    return lines / double(std::max<std::size_t>(rows, 1));
}

ColumnWidths::ColumnWidths(const std::vector<ColumnNeed>& needs, double longestWhole) {
    constexpr double fewLetters = 13, longText = 700;
    const bool areTextsLong =
        std::ranges::any_of(needs, [&](const ColumnNeed& need) { return need.UsualText() > longText; });
    for (std::size_t column = 0; column < needs.size(); column++) {
        ColumnNeed need = needs[column];
        if (areTextsLong && need.ofParts > 0)
            need.least = std::min(need.least, need.ofParts);  // their rows have many lines anyway
        narrowest.push_back(std::max({need.narrowest, std::min(need.least, longestWhole),
                                      std::min(need.whole, need.margins + fewLetters)}));
        patience.push_back(std::pow(std::max(need.UsualText() / longText, 1.0), 2));
        if (need.whole > narrowest[column]) AddSteps(column, need);
    }
    std::ranges::stable_sort(steps, std::greater(), &Step::gain);
}

// Each step gains less for a point than the one before, so that all columns can be widened side by side.
void ColumnWidths::AddSteps(std::size_t column, const ColumnNeed& need) {
    constexpr int count = 80;
    struct Point {
        double width, height;
    };
    auto gain = [](const Point& from, const Point& to) {
        return (from.height - to.height) / (to.width - from.width);
    };
    const double start = narrowest[column], ratio = need.whole / start;
    std::vector<Point> points;
    for (int i = 0; i <= count; i++) {
        const double width = i == count ? need.whole : start * std::pow(ratio, double(i) / count);
        const Point point{width, heightOf(need, width)};
        while (points.size() > 1 &&
               gain(points.back(), point) >= gain(points[points.size() - 2], points.back()))
            points.pop_back();
        points.push_back(point);
    }
    for (std::size_t i = 1; i < points.size(); i++) {
        const double gained = gain(points[i - 1], points[i]);
        if (gained > 0) steps.push_back({column, points[i].width, gained});
    }
}

void ColumnWidths::Leave(std::size_t column) {
    narrowest[column] = 0;
    std::erase_if(steps, [&](const Step& step) { return step.column == column; });
}

double ColumnWidths::NarrowestTable() const {
    return std::accumulate(narrowest.begin(), narrowest.end(), 0.0);
}

double ColumnWidths::TableFor(double price) const {
    std::vector<double> widths = narrowest;
    for (const Step& step : steps) {
        if (step.gain >= price * patience[step.column]) widths[step.column] = step.width;
    }
    return std::accumulate(widths.begin(), widths.end(), 0.0);
}

std::vector<double> ColumnWidths::For(double room) const {
    std::vector<double> widths = narrowest;
    std::vector<bool> isFull(widths.size());
    double rest = room - NarrowestTable();
    for (const Step& step : steps) {
        const double more = step.width - widths[step.column];
        isFull[step.column] = isFull[step.column] || more > rest;
        if (isFull[step.column]) continue;
        widths[step.column] = step.width;
        rest -= more;
    }
    const auto count = double(widths.size()) - double(std::ranges::count(narrowest, 0.0));
    for (std::size_t column = 0; column < widths.size(); column++)
        if (narrowest[column] > 0) widths[column] += rest / count;
    return widths;
}

}  // namespace reporting
