#include "reporting/documents/exports/page_columns.h"

#include <algorithm>

namespace reporting {

namespace {

double total(const std::vector<ColumnNeed>& needs, const std::vector<std::size_t>& columns,
             double ColumnNeed::*length) {
    double sum = 0;
    for (std::size_t column : columns) sum += needs[column].*length;
    return sum;
}

// Each column gets what it needs, or all that want more get the same.
std::vector<double> shares(const std::vector<ColumnNeed>& needs, const std::vector<std::size_t>& columns,
                           double room) {
    constexpr int steps = 40;
    std::vector<double> widths(columns.size());
    double low = 0, high = room;
    for (int step = 0; step <= steps; step++) {
        double level = step == steps ? low : (low + high) / 2, sum = 0;
        for (std::size_t i = 0; i < columns.size(); i++) {
            const ColumnNeed& need = needs[columns[i]];
            sum += widths[i] = std::clamp(level, need.least, std::max(need.least, need.whole));
        }
        (sum > room ? high : low) = level;
    }
    return widths;
}

void layOut(PageColumns& page, const std::vector<ColumnNeed>& needs, const PageRoom& room) {
    page.isUpright = total(needs, page.columns, &ColumnNeed::whole) <= room.upright;
    double width = page.isUpright ? room.upright : room.lying;
    page.zoom = std::min(1.0, width / std::max(total(needs, page.columns, &ColumnNeed::least), 1.0));
    page.widths = shares(needs, page.columns, width / page.zoom);
}

}  // namespace

std::vector<PageColumns> columnsOnPages(const std::vector<ColumnNeed>& needs, const PageRoom& room) {
    const double most = room.lying / room.smallestZoom;
    std::vector<ColumnNeed> limited = needs;
    for (ColumnNeed& need : limited) need.least = std::min(need.least, room.lying / 3);  // longer words break
    std::vector<PageColumns> pages(1);
    for (std::size_t column = 0; column < needs.size(); column++) {
        std::vector<std::size_t>* present = &pages.back().columns;
        if (present->size() > 1 &&
            total(limited, *present, &ColumnNeed::least) + limited[column].least > most)
            present = &pages.emplace_back(PageColumns{.columns = {0}}).columns;
        present->push_back(column);
    }
    for (PageColumns& page : pages) layOut(page, limited, room);
    return pages;
}

ExportTable partOf(const ExportTable& table, const PageColumns& page) {
    ExportTable part = table;
    if (page.columns.size() == table.columns.size()) return part;
    part.columns.clear();
    for (std::size_t column : page.columns) part.columns.push_back(table.columns[column]);
    std::size_t first = page.columns[1] == 1 ? 1 : page.columns[1] + 1;  // behind the first column of all
    part.title += " (columns " + std::to_string(first) + " to " + std::to_string(page.columns.back() + 1) +
                  " of " + std::to_string(table.columns.size()) + ")";
    return part;
}

}  // namespace reporting
