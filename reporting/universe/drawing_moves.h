#pragma once

#include "reporting/universe/structure_elements.h"

// Moves an element in the drawing, as far as it has a place there.
namespace reporting {

inline void moveInDrawing(GridPoint& place, GridPoint distance) {
    place.x += distance.x;
    place.y += distance.y;
}

inline void moveInDrawing(TableValues& table, GridPoint distance) {
    if (table.place) moveInDrawing(*table.place, distance);
}

inline void moveInDrawing(JoinValues& join, GridPoint distance) {
    if (!join.handle) return;
    moveInDrawing(*join.handle, distance);
    for (std::int32_t& elbow : join.elbows) elbow += distance.x;
}

}  // namespace reporting
