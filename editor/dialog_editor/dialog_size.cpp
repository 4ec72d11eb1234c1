/*
 * Resizes a dialog and moves the buttons at its foot along, while other controls keep their
 * places. All foot buttons are collected before the first one moves, because isAtFoot depends on
 * the old places and the old height.
 */
#include "editor/dialog_editor/dialog_size.h"

#include <algorithm>

bool isAtFoot(const DialogBlock& block, const DialogLine& line) {
    if (!line.Kind() || !line.Kind()->ClosesDialog() || !line.Number(Measure::y)) return false;
    int top = placeOf(line).y;
    // In a dialog 100 high, a button at 50 isn't at the foot, and one at 51 may be. Another
    // control may end exactly where the button begins.
    return top > placeOf(block.Lines()[0]).height / 2 &&
           std::ranges::none_of(block.Lines().begin() + 1, block.Lines().end(), [&](const DialogLine& other) {
               return other.IsOnCanvas() && !other.Kind()->ClosesDialog() &&
                      closedPlaceOf(block, other).Bottom() > top;
           });
}

bool resizeDialog(DialogBlock& block, int width, int height) {
    DialogLine& dialog = block.Lines()[0];
    const Place before = placeOf(dialog);
    std::vector<DialogLine*> foot;
    int left = before.width, right = 0, top = before.height, lowest = 0;
    for (DialogLine& line : block.Lines()) {
        if (!line.IsOnCanvas()) continue;
        const Place place = closedPlaceOf(block, line);
        if (!isAtFoot(block, line)) {
            lowest = std::max(lowest, place.Bottom());
            continue;
        }
        foot.push_back(&line);
        left = std::min(left, place.x);
        right = std::max(right, place.Right());
        top = std::min(top, place.y);
    }
    // The buttons follow the width only if they are nearer to the right edge. In a dialog 200
    // wide, buttons from 140 to 190 leave 10 at the right and 140 at the left, so a new width of
    // 180 moves them by -20. They stop at the left edge.
    const bool isAtRight = before.width - right < left;
    const int across = isAtRight ? std::max(width - before.width, -left) : 0;
    const int down = std::max(height - before.height, lowest - top);  // not over other controls
    for (DialogLine* button : foot) {
        const Place place = placeOf(*button);
        setPlace(*button, {place.x + across, place.y + down, place.width, place.height});
    }
    return setPlace(dialog, {before.x, before.y, width, height});
}
