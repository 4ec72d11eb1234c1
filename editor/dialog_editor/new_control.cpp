#include "editor/dialog_editor/new_control.h"

#include "editor/dialog_editor/dialog_places.h"

static Place placeBehind(const DialogBlock& block, std::size_t line, const ControlKind& kind) {
    constexpr int margin = 8, gap = 4, captionHeight = 12;
    while (line > 0 && !block.Lines()[line].IsOnCanvas()) line--;
    const Place before = closedPlaceOf(block, block.Lines()[line]);
    Place place{before.x, before.Bottom() + gap, kind.width, kind.height};
    if (line == 0) place.x = place.y = margin;
    if (block.Lines()[line].IsFrame()) {
        place.x = before.x + margin;
        place.y = before.y + captionHeight;
    }
    return placeInside(block, kind, place);
}

int addControl(DialogBlock& block, const ControlKind& kind, std::size_t line) {
    std::string statement(kind.keyword);
    if (kind.HasPlace()) {
        const Place place = placeBehind(block, line - 1, kind);
        statement += ' ' + std::to_string(place.x) + ", " + std::to_string(place.y) + ", " +
                     std::to_string(place.width) + ", " + std::to_string(place.height);
    }
    if (kind.HasText()) statement += ", \"" + std::string(kind.text) + '"';
    if (kind.form == ControlKind::picture) statement += ", 0";
    return block.Insert(line, statement);
}
