#pragma once

#include <vector>

#include "designeragent/commands/command.h"
#include "designeragent/document/window_placement.h"

class QMdiArea;
class UniverseWindows;

// The windows of a universe, which are arranged as one unit: the universe window on the left, the structure
// window beside it.
struct WindowPair {
    bool hasFirst = false, hasSecond = false;
    Rectangle first{}, second{};  // the new places
};

struct ArrangedArea {
    int width = 0, height = 0;
    int captionHeight = 0;  // of a minimised window
    int leastWidth = 0, leastHeight = 0;
    bool hasMinimised = false;
};

// The pairs are in order from the front to the back; the foremost one ends lowest and furthest right.
void cascadeWindows(std::vector<WindowPair>& pairs, const ArrangedArea& area, int step);

enum class TileDirection { horizontal, vertical };
void tileWindows(std::vector<WindowPair>& pairs, const ArrangedArea& area, TileDirection direction);

// Arranges the open windows, as one of the commands cascade, tileHorizontally and tileVertically says.
void arrangeWindows(QMdiArea& area, const std::vector<UniverseWindows*>& universes, DesignerCommand command);
