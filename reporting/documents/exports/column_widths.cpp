/*
 * Finds the smallest and the largest useful width of each column and fits the columns onto a page.
 * contentWidth works with any measure of text; estimatedWidths supplies one built on a table of
 * letter widths and adds the padding. pageFor takes such widths and settles the orientation, the
 * size, the scale and the final widths, in this order, since each step depends on the one before.
 */
#include "reporting/documents/exports/column_widths.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <ranges>

namespace reporting {

namespace {

struct LongestTexts {
    double line = 0, word = 0;

    void Add(std::string_view text, const TextMeasure& measure, double space) {
        for (const auto& lineRange : text | std::views::split('\n')) {
            // Starts one space below zero, as each word adds a space behind it: words of 10 and 20
            // with a space of 3 give 33.
            double width = -space;
            for (const auto& wordRange : lineRange | std::views::split(' ')) {
                const double wordWidth = measure(std::string_view(wordRange.begin(), wordRange.end()));
                word = std::max(word, wordWidth);
                width += wordWidth + space;
            }
            line = std::max(line, width);
        }
    }
};

}  // namespace

ContentWidth contentWidth(const ExportTable& table, std::size_t column, const TextMeasure& headerWidth,
                          const TextMeasure& valueWidth) {
    LongestTexts header, values;
    header.Add(table.columns[column]->Name(), headerWidth, headerWidth(" "));
    const double space = valueWidth(" "), digit = valueWidth("0");
    for (const std::size_t row : table.rows) values.Add(table.ShownText(column, row), valueWidth, space);
    // With a digit of 5, these are 125 and 200. A text column with lines of 600 then gets a
    // minimum of 150 if its longest word has 150, and 125 if it has 60. If its longest line has
    // 80, then 80 is enough.
    const double fewWords = 25 * digit, longestWord = 40 * digit;  // longer words are broken
    // Numbers and dates keep this width, so they aren't wrapped.
    double min = values.line;
    if (table.columns[column]->Type() == ValueType::text)
        min = std::min(min, std::max(fewWords, std::min(values.word, longestWord)));
    // The header may wrap between words, so only its longest word raises the minimum.
    return {std::max(min, std::min(header.word, longestWord)), std::max(header.line, values.line)};
}

std::vector<ContentWidth> estimatedWidths(const ExportTable& table, double cellPadding) {
    // Leaves 3 percent for fonts that run wider than the estimate.
    constexpr double fontTolerance = 1.03;
    std::vector<ContentWidth> widths;
    for (std::size_t column = 0; column < table.columns.size(); column++) {
        const ObjectFormat& format = table.columns[column]->format;
        const double headerSize = fontTolerance * defaultFontSize,
                     valueSize = fontTolerance * format.fontSize.value_or(defaultFontSize);
        const ContentWidth width = contentWidth(
            table, column, [&](std::string_view line) { return headerSize * estimatedWidth(line, true); },
            [&](std::string_view line) { return valueSize * estimatedWidth(line, format.isBold == true); });
        widths.push_back({width.min + cellPadding, width.max + cellPadding});
    }
    return widths;
}

// The widths of Arial from the space on, in thousandths of the font size.
constexpr std::uint16_t asciiWidths[] = {
    278, 278, 355, 556, 556, 889, 667, 191, 333, 333, 389, 584, 278, 333,  278, 278, 556, 556, 556,
    556, 556, 556, 556, 556, 556, 556, 278, 278, 584, 584, 584, 556, 1015, 667, 667, 722, 722, 667,
    611, 778, 722, 278, 500, 667, 556, 833, 722, 778, 667, 778, 722, 667,  611, 722, 667, 944, 667,
    667, 611, 278, 278, 278, 469, 556, 333, 556, 556, 500, 556, 556, 278,  556, 556, 222, 222, 500,
    222, 833, 556, 556, 556, 556, 333, 500, 278, 556, 500, 722, 500, 500,  500, 334, 260, 334, 584};

double estimatedWidth(std::string_view line, bool isBold) {
    constexpr double thousandth = 0.001, otherLetter = 0.6, ideograph = 1, boldFactor = 1.08;
    constexpr unsigned char firstLeadByte = 0xc0, firstOfIdeographs = 0xe3;
    double width = 0;
    for (const char c : line) {
        const auto byte = static_cast<unsigned char>(c);
        if (byte >= ' ' && byte < ' ' + std::size(asciiWidths))
            width += thousandth * asciiWidths[byte - ' '];
        else if (byte >= firstLeadByte)
            width += byte < firstOfIdeographs ? otherLetter : ideograph;
    }
    return isBold ? boldFactor * width : width;
}

PageLayout pageFor(const std::vector<ContentWidth>& columns, double longestSide) {
    constexpr double smallestScale = 0.6;  // a font of 5.4 points
    double min = 0, max = 0;
    for (const ContentWidth& column : columns) {
        min += column.min;
        max += column.max;
    }
    PageLayout page;
    // Turns the page on its side before anything is enlarged or shrunk.
    if (min > page.PrintableWidth()) std::swap(page.width, page.height);
    // Multiplying both sides by the root of 2 gives the next larger paper of the same shape. This
    // goes on while even the smallest scale isn't enough and the longest side allows it; after
    // that, the scale may fall below 0.6.
    while (smallestScale * min > page.PrintableWidth() && page.width * std::numbers::sqrt2 < longestSide) {
        page.width *= std::numbers::sqrt2;
        page.height *= std::numbers::sqrt2;
    }
    // Without columns the division gives infinity, and the scale stays 1.
    page.scale = std::min(1.0, page.PrintableWidth() / min);
    // As in web pages, all columns get the same share of what they need beyond their smallest width.
    const double room = page.PrintableWidth() / page.scale;
    // With a room of 500, a sum of minimums of 300 and of maximums of 700, the share is 200 / 400
    // = 0.5, and a column from 100 to 300 gets 200. If all maximums fit, the rest of the page
    // stays empty.
    const double share = max > room ? (room - min) / (max - min) : 1;
    for (const ContentWidth& column : columns)
        page.columns.push_back(page.scale * std::lerp(column.min, column.max, share));
    return page;
}

}  // namespace reporting
