#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

#include "reporting/documents/exports/column_need.h"
#include "reporting/documents/exports/column_widths.h"

namespace reporting {

constexpr double usualLetter = 9;           // in which needs are measured
constexpr double smallestOnScreens = 0.75;  // zoom of letters

// How the columns of a table stand on a screen.
struct ScreenColumns {
    std::vector<double> widths = {};  // before the zoom; 0: it stands below each row
    std::vector<double> gaps = {};    // of these widths, before texts
    double zoom = 1;                  // of letters and widths
    double lines = 0;                 // of a usual row, with its padding
    bool hasUprightNames = false;

    std::ptrdiff_t CountBelow() const { return std::ranges::count(widths, 0.0); }
    bool HasRoomBelow() const { return CountBelow() > 0; }
};

struct ScreenColumn {
    ColumnNeed need = {};
    bool isText = true;
    double uprightLine = 0;  // of its name in letters' heights, if that stands upright
    bool endsAtRight = false;
    bool continuesSeries = false;  // of the column before, such as months, which stay together
    bool hasPlaceBelow = false;    // also where a value is missing

    bool HasUprightName() const { return uprightLine > 0; }
    double ShareOfValues() const;  // the others are missing
    double WidthOfPlaceBelow() const;
};

// Letters get a little smaller, texts take some lines, and names that are wider than their values stand
// upright, before columns leave the table: texts first, as numbers and dates are compared down the page.
class ScreenTable {
public:
    explicit ScreenTable(std::vector<ScreenColumn> ofColumns);

    double Width() const;  // with each text on one line
    ScreenColumns ColumnsFor(double room, double smallestZoom = smallestOnScreens) const;
    const std::vector<ScreenColumn>& Usual() const { return usual.columns; }
    const std::vector<ScreenColumn>& WithUprightNames() const { return upright.columns; }
    double UprightLine() const;  // of these names

private:
    struct Variant {
        explicit Variant(std::vector<ScreenColumn> ofColumns);

        std::vector<ScreenColumn> columns;
        ColumnWidths widths;
    };

    Variant usual, upright;
};

}  // namespace reporting
