#pragma once

#include <vector>

#include "designeragent/structure/structure_drawing.h"

// In a drawing that is too large for its joins to be followed, what is selected stands out, with its joins
// and the tables at their ends. Elsewhere, and as long as neither tables nor joins are selected, all does.
class DrawingForeground {
public:
    explicit DrawingForeground(const StructureDrawing& drawing);

    bool IsAll() const { return joins.empty(); }
    bool HasJoin(std::size_t join) const { return IsAll() || joins[join]; }  // by their places in the drawing
    bool HasTable(std::size_t table) const { return IsAll() || tables[table]; }

private:
    std::vector<bool> joins, tables;
};
