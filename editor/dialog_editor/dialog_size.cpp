#include "editor/dialog_editor/dialog_size.h"

#include <algorithm>

bool isAtFoot(const DialogBlock& block, const DialogLine& line) {
    if (!line.Kind() || !line.Kind()->ClosesDialog() || !line.Number(Measure::y)) return false;
    int top = placeOf(line).y;
    return top > placeOf(block.Lines()[0]).height / 2 &&
           std::ranges::none_of(block.Lines().begin() + 1, block.Lines().end(), [&](const DialogLine& other) {
               return other.Kind() && other.Kind()->IsOnCanvas() && !other.Kind()->ClosesDialog() &&
                      closedPlaceOf(block, other).Bottom() > top;
           });
}

bool resizeDialog(DialogBlock& block, int width, int height) {
    DialogLine& dialog = block.Lines()[0];
    const Place before = placeOf(dialog);
    std::vector<DialogLine*> foot;
    int left = before.width, right = 0;
    for (DialogLine& line : block.Lines()) {
        if (!isAtFoot(block, line)) continue;
        foot.push_back(&line);
        left = std::min(left, placeOf(line).x);
        right = std::max(right, placeOf(line).Right());
    }
    const bool isAtRight = before.width - right < left;
    for (DialogLine* button : foot) {
        Place place = placeOf(*button);
        if (isAtRight) place.x = std::max(place.x + width - before.width, 0);
        place.y = std::max(place.y + height - before.height, 0);
        setPlace(*button, place);
    }
    return setPlace(dialog, {before.x, before.y, width, height});
}
