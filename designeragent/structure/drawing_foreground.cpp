/*
 * Marks what stands out in a large drawing. Up to 50 tables both lists stay empty, which means
 * that all does.
 */
#include "designeragent/structure/drawing_foreground.h"

#include <algorithm>

using reporting::ElementKind;

DrawingForeground::DrawingForeground(const StructureDrawing& drawing) {
    constexpr std::size_t mostTables = 50;  // between which each join can be followed
    if (drawing.Tables().size() <= mostTables) return;
    for (const TableShape& table : drawing.Tables())
        tables.push_back(drawing.IsSelected({ElementKind::table, table.id}));
    // The loop marks further tables, so it asks this copy. Otherwise, with A selected, the join
    // A–B would mark B, and then B–C would stand out too.
    const std::vector<bool> selected = tables;
    std::vector<bool> standOut;
    for (const JoinShape& join : drawing.Joins()) {
        std::size_t one = join.ends[0].table, other = join.ends[1].table;
        standOut.push_back(selected[one] || selected[other] ||
                           drawing.IsSelected({ElementKind::join, join.id}));
        if (standOut.back()) tables[one] = tables[other] = true;
    }
    if (std::ranges::count(tables, true) > 0) joins = std::move(standOut);
}
