#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "reporting/documents/exports/export_table.h"

// How tables look and stand on paper, for all formats alike. Lengths are in points.
namespace reporting {

constexpr double usualLetterSize = 9;
constexpr Colour usualLine{187, 187, 187};
// Of the cells with the names of columns, which stand just above the values.
inline const ObjectFormat nameFormat{
    .vertical = VerticalAlignment::bottom, .isBold = true, .background = Colour{238, 238, 238}};

// How wide a column gets, without the margins of its cells.
struct ColumnNeed {
    double narrowest = 0;  // no number, no date and no usual word breaks
    double widest = 0;     // no text has a second line
};

using TextMeasure = std::function<double(std::string_view text)>;  // of a piece of one line

ColumnNeed needOf(const ExportTable& table, std::size_t column, const TextMeasure& nameWidth,
                  const TextMeasure& valueWidth);
// Where other programs show the texts in fonts of their own.
std::vector<ColumnNeed> estimatedNeeds(const ExportTable& table, double cellMargins);

struct PageLayout {
    static constexpr double margin = 40;

    double width = 595.28, height = 841.89;  // A4
    double zoom = 1;                         // of letters
    std::vector<double> columns = {};        // their widths, with this zoom

    double Room() const { return width - 2 * margin; }
    bool IsLying() const { return width > height; }
};

// An upright page, if the columns have room there. Else it lies, with letters as small as people can read, or
// is larger. A format has a longest side.
PageLayout pageFor(const std::vector<ColumnNeed>& columns, double longestSide);

}  // namespace reporting
