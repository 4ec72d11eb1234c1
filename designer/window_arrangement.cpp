#include "designer/window_arrangement.h"

#include <algorithm>

static void place(WindowPair& pair, const Rectangle& cell, int leastWidth) {
    pair.first = pair.second = cell;
    if (!pair.hasFirst || !pair.hasSecond) return;
    int width = std::max(cell.Width() / 4, std::min(leastWidth, cell.Width() / 2));
    pair.first.right = pair.second.left = cell.left + width;
}

void cascadeWindows(std::vector<WindowPair>& pairs, const ArrangedArea& area, int step) {
    int height = area.height - (area.hasMinimised ? area.captionHeight + 2 : 0);
    int count = int(pairs.size());
    int slots = std::clamp(height / (3 * step), 1, std::max(count, 1));
    for (int i = 0; i < count; i++) {
        int slot = i % slots;
        int behind = (slots - slot - 1) * step;
        Rectangle cell{slot * step, slot * step, area.width - behind, height - behind};
        place(pairs[std::size_t(count - 1 - i)], cell, area.leastWidth);
    }
}

void tileWindows(std::vector<WindowPair>& pairs, const ArrangedArea& area, TileDirection direction) {
    int count = int(pairs.size());
    int height = area.height - (area.hasMinimised ? area.captionHeight - 2 : 0);
    if (count == 0 || area.width < 1 || height < 1) return;
    int root = 1;
    while ((root + 1) * (root + 1) <= count) root++;
    int columns = direction == TileDirection::horizontal ? root : count / root;
    int rows = direction == TileDirection::horizontal ? count / root : root;
    int extra = count % rows;  // the last columns have one row more
    std::size_t next = 0;
    for (int column = 0; column < columns; column++) {
        bool hasExtra = columns - column <= extra;
        int columnRows = rows + hasExtra;
        int cellWidth = area.width / columns;
        int cellHeight = std::max(height / columnRows, area.leastHeight);
        for (int row = 0; row < columnRows && next < pairs.size(); row++) {
            int left = column * cellWidth, top = row * cellHeight;
            place(pairs[next++], {left, top, left + cellWidth, top + cellHeight}, area.leastWidth);
        }
    }
}
