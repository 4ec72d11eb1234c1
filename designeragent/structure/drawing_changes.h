#pragma once

#include <array>

#include "designeragent/structure/structure_drawing.h"

// What users change in the drawing, written to its universe inside a command.

// How far tables and notes may be moved together: none leaves the drawing.
DrawingPoint limitedMove(const StructureDrawing& drawing, const reporting::Selection& moved,
                         DrawingPoint wish);
void moveElements(const StructureDrawing& drawing, reporting::Universe& changed,
                  const reporting::Selection& moved, DrawingPoint distance);
void arrangeAnew(const StructureDrawing& drawing, reporting::Universe& changed);

// Also those that the drawing has found for tables without one.
void storePlaces(const StructureDrawing& drawing, reporting::Universe& changed);

// Where a new join leaves its tables, as long as that isn't automatic.
void chooseSides(const StructureDrawing& drawing, reporting::Universe& changed, reporting::ElementId join,
                 std::array<bool, 2> leavesLeft);
void storeRoute(const StructureDrawing& drawing, reporting::Universe& changed, const JoinShape& join);
