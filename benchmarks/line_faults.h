#pragma once

#include "designeragent/structure/structure_drawing.h"

// What makes the lines of a drawing hard to follow.
struct LineFaults {
    int crossings = 0;     // of two joins
    int behindTables = 0;  // joins that run behind a table
    int onOthers = 0;      // joins with a vertical part on that of a join between other columns
};

LineFaults faultsOf(const StructureDrawing& drawing);
