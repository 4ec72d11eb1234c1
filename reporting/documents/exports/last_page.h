#pragma once

#include <cstddef>
#include <functional>

#include "reporting/documents/exports/page_columns.h"

namespace reporting {

// With a few rows alone, behind others.
bool isLastPageNearlyEmpty(double pages);

constexpr std::size_t mostRowsToCount = 500;  // longer tables take long, and one page more matters less

// A few rows on a last page are a nuisance, where rows that are a little lower save it: gives the first of
// these steps that does, or 0. Tells of each how many pages a table takes, the last one as far as it is
// filled.
int stepWithoutNearlyEmptyPage(std::size_t rows, int steps, const std::function<double(int)>& pagesWith);

// Each step makes letters a hair smaller while people can read them, and the room above and below them.
constexpr int mostLowerRows = 8;
PageColumns withLowerRows(PageColumns page, int step, double letterSize);

}  // namespace reporting
