/*
 * Finds how wide the columns of a table have to be, and a page on which they fit. needOf measures
 * the texts of a column by the functions it is given and yields its narrowest and widest sensible
 * width; estimatedNeeds does so for a whole table with estimated widths of letters. pageFor turns,
 * enlarges or shrinks the page until the narrowest widths fit, and then shares its room among the
 * columns.
 */
#include "reporting/documents/exports/page_layout.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <ranges>

#include "reporting/documents/exports/text_width.h"

namespace reporting {

namespace {

struct TextNeed {
    double line = 0, word = 0;  // the widest ones

    void Add(std::string_view text, const TextMeasure& measure, double blank) {
        for (const auto& ofText : text | std::views::split('\n')) {
            // Starts one blank below zero, as a blank is added behind each piece: words of 10, 20
            // and 10 with blanks of 3 make 46.
            double width = -blank;
            for (const auto& ofLine : ofText | std::views::split(' ')) {
                const double piece = measure(std::string_view(ofLine.begin(), ofLine.end()));
                word = std::max(word, piece);
                width += piece + blank;
            }
            line = std::max(line, width);
        }
    }
};

double sumOf(const std::vector<double>& widths) {
    return std::accumulate(widths.begin(), widths.end(), 0.0);
}

// A text that is four times as long as another one gets twice its width, and so twice its lines.
std::vector<double> widthsWith(double share, const std::vector<ColumnNeed>& columns) {
    std::vector<double> widths;
    for (const ColumnNeed& need : columns)
        widths.push_back(std::max(std::min(share * std::sqrt(need.widest), need.widest), need.narrowest));
    return widths;
}

// Halves the range of the share until the widths just fill the room. If even the narrowest widths
// are too much, least stays 0 and they are returned as they are.
std::vector<double> sharedRoom(const std::vector<ColumnNeed>& columns, double room) {
    constexpr int steps = 40;  // which halve the error
    double least = 0, most = room;
    for (int step = 0; step < steps; step++) {
        const double middle = (least + most) / 2;
        (sumOf(widthsWith(middle, columns)) > room ? most : least) = middle;
    }
    return widthsWith(least, columns);
}

}  // namespace

ColumnNeed needOf(const ExportTable& table, std::size_t column, const TextMeasure& nameWidth,
                  const TextMeasure& valueWidth) {
    TextNeed name, values;
    name.Add(table.columns[column]->Name(), nameWidth, nameWidth(" "));
    const double blank = valueWidth(" "), letter = valueWidth("0");
    for (const std::size_t row : table.rows) values.Add(table.ShownText(column, row), valueWidth, blank);
    // With digits of 5 points, a text column whose longest line takes 900 and longest word 60 may
    // shrink to 100; a word of 300 counts as 200.
    const double fewWords = 20 * letter, longestWord = 40 * letter;  // longer ones break
    double narrowest = values.line;
    if (table.columns[column]->Type() == ValueType::text)
        narrowest = std::min(narrowest, std::max(fewWords, std::min(values.word, longestWord)));
    return {std::max(narrowest, std::min(name.word, longestWord)), std::max(name.line, values.line)};
}

std::vector<ColumnNeed> estimatedNeeds(const ExportTable& table, double cellMargins) {
    constexpr double fontsDiffer = 1.03;
    std::vector<ColumnNeed> needs;
    for (std::size_t column = 0; column < table.columns.size(); column++) {
        const ObjectFormat& format = table.columns[column]->format;
        const double nameSize = fontsDiffer * usualLetterSize,
                     size = fontsDiffer * format.fontSize.value_or(usualLetterSize);
        const ColumnNeed need = needOf(
            table, column, [&](std::string_view text) { return nameSize * textWidth(text, true); },
            [&](std::string_view text) { return size * textWidth(text, format.isBold == true); });
        needs.push_back({need.narrowest + cellMargins, need.widest + cellMargins});
    }
    return needs;
}

PageLayout pageFor(const std::vector<ColumnNeed>& columns, double longestSide) {
    constexpr double smallest = 0.6;  // zoom, with letters of 5.4 points
    const double needed = sumOf(widthsWith(0, columns));
    PageLayout page;
    if (needed > page.Room()) std::swap(page.width, page.height);
    // The page lies by now, so its width is the longer side. Columns that need 1500 points take
    // 900 at the smallest zoom; a room of 761.89 is too small, so the width grows to 1190.6, and
    // the zoom becomes 0.74.
    while (smallest * needed > page.Room() && page.width * std::numbers::sqrt2 < longestSide) {
        page.width *= std::numbers::sqrt2;
        page.height *= std::numbers::sqrt2;
    }
    page.zoom = std::min(1.0, page.Room() / needed);
    // The needs are for letters of full size, so the room is shared in that measure and the widths
    // shrink afterwards.
    page.columns = sharedRoom(columns, page.Room() / page.zoom);
    for (double& width : page.columns) width *= page.zoom;
    return page;
}

}  // namespace reporting
