#pragma once

#include <array>
#include <cstddef>
#include <map>
#include <string_view>
#include <vector>

#include "reporting/documents/exports/columns_below.h"
#include "reporting/documents/exports/export_table.h"
#include "reporting/documents/exports/page_columns.h"
#include "reporting/documents/exports/wrapped_text.h"

namespace reporting {

// Of a format for pages, in points before the zoom.
struct PageMeasures {
    double shortSide = 0, longSide = 0;  // without margins
    double title = 0;                    // on a page of the usual size
    double letters = 0;                  // of the usual size
    double besideText = 0, aboveText = 0, border = 0;
    double aroundUprightName = 0;  // in all, if that is more than above texts
    double lineHeight = 1.15;      // in letters' heights
    double unsure = 0;             // of one page, where others lay it out; each further one adds half as much
    double lineMayTake = 1.01;     // of its room: some letters stand closer to each other than measured
    EndOfPart lineMayEnd = endOfPart;                 // within texts
    double (*printedLetters)(double size) = nullptr;  // where a format has few sizes
};

// How many pages a table takes, by the widths of its columns. Of a long one, some rows stand for all.
class PageCount {
public:
    PageCount(const ExportTable& table, const PageMeasures& ofFormat);

    // The last one as far as it is filled. Columns below the rows have no width.
    double With(const PageColumns& page, const ColumnsBelow& below = {}) const;

private:
    struct Text {  // measured in letters' heights
        struct Piece {
            double width, blank;  // which is lost at the end of a line
        };
        double width = 0;
        std::vector<Piece> pieces = {};  // between which lines may end
    };
    using Lines = std::vector<Text>;
    struct Column {
        double letters, nameBelow;
        Lines name;
        std::vector<Lines> cells;
    };

    Lines LinesOf(std::string_view text, bool isBold) const;
    double CountOf(const Lines& lines, double room, double before = 0) const;
    double HeightOf(const Lines& lines, double letters, double width, const PageColumns& page) const;
    double HeightOfNames(const PageColumns& page) const;
    double HeightOfUprightNames(const PageColumns& page) const;
    const std::vector<double>& HeightsIn(std::size_t column, const PageColumns& page) const;
    std::vector<double> HeightsOfRows(const PageColumns& page) const;
    double HeightBelow(std::size_t row, const ColumnsBelow& below) const;

    const ExportTable& table;
    PageMeasures measures;
    std::vector<Column> columns;
    std::size_t rows = 0;
    using UprightNames =
        std::pair<double, std::vector<bool>>;  // the length of their lines, and their columns
    mutable std::map<UprightNames, double> heightsOfNames;
    // Of a column, with the last layout. Whoever looks for better widths changes one column at a time.
    struct KnownHeights {
        std::array<double, 3> layout;  // its width, the zoom and the margin
        std::vector<double> heights;
    };
    mutable std::vector<KnownHeights> heightsOfRows;
};

}  // namespace reporting
