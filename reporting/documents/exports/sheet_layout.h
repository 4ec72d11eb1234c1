#pragma once

#include <array>
#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/documents/exports/export_table.h"

namespace reporting {

// How texts stand in a cell of a sheet, in points.
struct CellText {
    static constexpr int usualSize = 11, smallestSize = 7;

    int letterSize = usualSize;  // smaller where the highest row couldn't have the text otherwise
    double height = 0;
};

// How a table stands on the sheet of a workbook, and on its printed pages.
class SheetLayout {
public:
    static constexpr double lowestRow = 14.5;

    explicit SheetLayout(const ExportTable& table);

    double WidthOf(std::size_t column) const;  // in digits
    CellText Place(std::string_view text, std::size_t column, bool isBold = false) const;
    CellText PlaceName(const std::string& name, std::size_t column) const;
    bool IsNameUpright(std::size_t column) const { return areNamesUpright[column]; }

    bool NeedsFirstColumn() const;  // beside all others, as a screen hasn't room for them at once

    bool IsUpright() const { return isUpright; }
    int Paper() const { return paper; }            // as workbooks number it
    int MostSheets() const { return mostSheets; }  // for which letters get smaller; 0: as many as rows need

private:
    void SaveSheets(const ExportTable& table);             // where that is worth smaller letters
    double PrintedSheets(const ExportTable& table) const;  // the last one as far as it is filled
    double PrintedSide(double ofSmallestSheet) const;
    double PrintedZoom() const;
    void Widen(double share);

    std::vector<double> widths, rooms;              // of columns, and for a line of text in them
    std::vector<bool> areNamesUpright, areWrapped;  // the latter have texts of several lines
    double heightOfNames = 0;                       // of the upright ones
    bool isUpright = true;
    int paper = 0, mostSheets = 0;
    double sheet = 1;  // how much longer its sides are than those of the smallest one
};

}  // namespace reporting
