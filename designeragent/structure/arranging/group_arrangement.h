#pragma once

#include "designeragent/structure/arranging/joined_tables.h"

struct ArrangedGroup {
    std::vector<DrawingPoint> places;  // of its tables, from the group's own corner
    int width, height;
};

// `effort` limits how long a better order is sought.
ArrangedGroup arrangedGroup(const JoinedTables& group, double effort);
