#pragma once

#include <vector>

#include "designeragent/print/page_setup.h"
#include "designeragent/structure/structure_drawing.h"

// The parts of the drawing that pages show, row by row, without those that would be empty.
std::vector<DrawingBox> drawnParts(const StructureDrawing& drawing, const PageSetup& paper);
