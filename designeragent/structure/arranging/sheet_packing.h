#pragma once

#include <vector>

#include "designeragent/structure/drawing_geometry.h"

// Of a drawing that suits windows.
constexpr double widthToHeight = 1.3;

// Places boxes of these sizes without overlaps on a sheet of about the window's shape, the first one in its
// corner.
std::vector<DrawingPoint> packedOnSheet(const std::vector<DrawingPoint>& sizes, int gridUnit);
