#pragma once

#include <vector>

#include "designeragent/print/page_setup.h"
#include "designeragent/structure/structure_drawing.h"

// The part of the drawing on each page, row by row, without empty pages.
std::vector<DrawingBox> drawnParts(const StructureDrawing& drawing, const PageSetup& paper);
