#pragma once

#include <cstddef>
#include <vector>

#include "reporting/documents/exports/column_need.h"

namespace reporting {

// How many lines a text takes on average, as it may end anywhere in its last one.
double linesOf(const TextSize& text, const ColumnNeed& need, double width);
double linesOfName(const ColumnNeed& need, double width);

// Shares the width of a page out among columns, so that the rows of a table become low. Each is as high as
// its highest cell: the larger the weight, the more do long texts count against the second line of short
// ones.
class ColumnWidths {
public:
    ColumnWidths(const std::vector<ColumnNeed>& needs, double weight);

    std::vector<double> For(double room) const;

private:
    struct Step {  // a column gets wider
        std::size_t column;
        double width, gain;  // for each point
    };

    void AddSteps(std::size_t column, const ColumnNeed& need, double weight);

    std::vector<double> narrowest;
    std::vector<Step> steps;  // those with the largest gains first
};

}  // namespace reporting
