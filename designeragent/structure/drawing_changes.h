#pragma once

#include <array>

#include "designeragent/structure/structure_drawing.h"

// These write changes in the drawing to its universe, inside a command.

// The distance nearest to the wished one, in whole grid units, that keeps the elements inside the drawing.
DrawingPoint limitedMove(const StructureDrawing& drawing, const reporting::Selection& moved,
                         DrawingPoint wish);
void moveElements(const StructureDrawing& drawing, reporting::Universe& changed,
                  const reporting::Selection& moved, DrawingPoint distance);
void arrangeAnew(const StructureDrawing& drawing, reporting::Universe& changed);

// Stores the places of all tables. The drawing has chosen one for each table that had none.
void storePlaces(const StructureDrawing& drawing, reporting::Universe& changed);

// Sets the sides at which a new join leaves its tables, unless these are automatic.
void chooseSides(const StructureDrawing& drawing, reporting::Universe& changed, reporting::ElementId join,
                 std::array<bool, 2> leavesLeft);
void storeRoute(const StructureDrawing& drawing, reporting::Universe& changed, const JoinShape& join);
