#pragma once

#include <cstddef>
#include <vector>

#include "reporting/documents/exports/column_need.h"

namespace reporting {

// Columns that stand beside each other on a page.
struct PageColumns {
    std::vector<std::size_t> columns;
    std::vector<double> widths = {};  // before the zoom
    bool isUpright = true;
    double zoom = 1;  // makes all of it smaller
};

// Lengths are in points, without the margins of the page.
struct PageRoom {
    double upright = 0, lying = 0;
    double smallestZoom = 0.6;  // with which people still read it
};

// Puts columns on pages that lie when they need it, with smaller letters when that isn't enough. What doesn't
// fit even so goes on further pages, which begin with the first column again.
std::vector<PageColumns> columnsOnPages(const std::vector<ColumnNeed>& needs, const PageRoom& room);

// The table with these columns alone; its title tells which they are.
ExportTable partOf(const ExportTable& table, const PageColumns& page);

}  // namespace reporting
