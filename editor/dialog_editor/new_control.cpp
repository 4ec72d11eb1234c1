/*
 * Writes the statement of a new control and inserts it into the dialog's block. placeBehind
 * proposes a place from the control before it, freePlace turns that into the final one, and
 * addControl appends text and picture type as the kind needs them. The line must be at least 1,
 * because the line before it is looked up.
 */
#include "editor/dialog_editor/new_control.h"

#include "editor/dialog_editor/dialog_places.h"

static constexpr int captionHeight = 12;

static Place placeBehind(const DialogBlock& block, std::size_t line, const ControlKind& kind) {
    while (line > 0 && !block.Lines()[line].IsOnCanvas()) line--;
    const Place before = closedPlaceOf(block, block.Lines()[line]);
    Place place{before.x, before.Bottom() + controlGap, kind.width, kind.height};
    if (line == 0) place.x = place.y = dialogMargin;
    if (block.Lines()[line].IsFrame()) {
        place.x = before.x + dialogMargin;
        // Leaves room for the caption: a frame at y 44 proposes y 56.
        place.y = before.y + captionHeight;
    }
    if (kind.DropsDown(block.hasWordUnits)) place.height = closedHeight;
    return placeAcross(block, kind, place);
}

int addControl(DialogBlock& block, const ControlKind& kind, std::size_t line) {
    std::string statement(kind.keyword);
    if (kind.HasPlace()) {
        // The search uses the closed height of a list that drops down, but the statement gets
        // kind.height, the full one.
        const Place place = freePlace(block, placeBehind(block, line - 1, kind));
        statement += ' ' + std::to_string(place.x) + ", " + std::to_string(place.y) + ", " +
                     std::to_string(place.width) + ", " + std::to_string(kind.height);
    }
    if (kind.HasText()) statement += ", \"" + std::string(kind.text) + '"';
    if (kind.form == ControlKind::picture) statement += ", 0";
    return block.Insert(line, statement);
}
