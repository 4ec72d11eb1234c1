#pragma once

#include <cstddef>
#include <vector>

#include "reporting/documents/exports/column_need.h"

namespace reporting {

// On average, of rows whose columns have these widths.
double linesOfRows(const std::vector<ColumnNeed>& needs, const std::vector<double>& widths);

// How wide the columns of a table are. A column gets wider where that saves lines, whatever stands beside it:
// the price is what each point of width must save.
class ColumnWidths {
public:
    // Longer words than the longest whole one may break.
    ColumnWidths(const std::vector<ColumnNeed>& needs, double longestWhole);

    void Leave(std::size_t column);  // the table; others get its room
    double NarrowestTable() const;   // in which only long words break
    double TableFor(double price) const;
    std::vector<double> For(double room) const;  // which they fill

private:
    struct Step {  // a column gets wider
        std::size_t column;
        double width, gain;  // for each point
    };

    void AddSteps(std::size_t column, const ColumnNeed& need);

    std::vector<double> narrowest;
    std::vector<double> patience;  // of long texts, which take many lines anyway
    std::vector<Step> steps;       // those with the largest gains first
};

}  // namespace reporting
