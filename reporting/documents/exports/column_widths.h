#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "reporting/documents/exports/export_table.h"

// Widths of columns and sizes of pages, for all formats but worksheet_export, whose texts don't wrap. Lengths
// are in points.
//
// A column is as wide as its longest value or name. Where a page has no room for that, long texts wrap, and
// numbers and dates stay whole. Pages are A4 portrait, then landscape; then the font gets smaller, and then
// the page larger.
namespace reporting {

constexpr double defaultFontSize = 9;
constexpr Colour defaultBorderColour{187, 187, 187};
// The format of the cells with the names of the columns.
inline const ObjectFormat headerFormat{
    .vertical = VerticalAlignment::bottom, .isBold = true, .background = Colour{238, 238, 238}};

// The smallest and the largest width that the contents of a column need, as min-content and max-content of
// CSS.
struct ContentWidth {
    double min = 0;  // no number, date or ordinary word is broken
    double max = 0;  // no text wraps
};

using TextMeasure = std::function<double(std::string_view line)>;

ContentWidth contentWidth(const ExportTable& table, std::size_t column, const TextMeasure& headerWidth,
                          const TextMeasure& valueWidth);

// For files that other programs lay out, with fonts of their own.
std::vector<ContentWidth> estimatedWidths(const ExportTable& table, double cellPadding);
double estimatedWidth(std::string_view line, bool isBold = false);  // for a font size of 1

struct PageLayout {
    static constexpr double margin = 40;

    double width = 595.28, height = 841.89;  // A4
    double scale = 1;                        // of fonts and cell padding
    std::vector<double> columns = {};        // scaled widths

    double PrintableWidth() const { return width - 2 * margin; }
    bool IsLandscape() const { return width > height; }
};

PageLayout pageFor(const std::vector<ContentWidth>& columns, double longestSide);

}  // namespace reporting
