#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

#include "reporting/documents/exports/column_need.h"

namespace reporting {

// Lengths are in letters' heights.
constexpr double longestUprightLine = 9;

// Names that stand upright only as they have such neighbours, so that a series of them looks the same.
struct UprightNeighbours {
    std::size_t most = 0;  // between two names that need it, and behind them
    double leastGain = 0;  // of width, by which a name needs it
    double longestLine = longestUprightLine;
    std::size_t shortestSeries = 5;  // fewer look like a slip
};
constexpr UprightNeighbours uprightNeighboursOnPaper{.most = 4, .leastGain = 0.4, .longestLine = 14};

// Which columns, such as days, ticks and marks, leave most of the room below their names blank.
std::vector<bool> columnsOfUprightNames(const std::vector<ColumnNeed>& needs, double letterSize,
                                        const UprightNeighbours& neighbours);

// With which the longest of these names takes two lines, unless it is a whole sentence.
double lineOfUprightNames(const std::vector<ColumnNeed>& needs, const std::vector<bool>& areUpright,
                          double letterSize);

// How long its lines are with whole words, in as many of them as its column has room for.
double lengthOfUprightName(std::string_view name, double line);

ColumnNeed withUprightName(ColumnNeed need, double letterSize, double line = longestUprightLine);

}  // namespace reporting
