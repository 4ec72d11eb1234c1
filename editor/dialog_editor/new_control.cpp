#include "editor/dialog_editor/new_control.h"

#include <algorithm>
#include <optional>

#include "editor/dialog_editor/dialog_places.h"

static constexpr int margin = 8, gap = 4, captionHeight = 12;

// A group box lets stand within it what it frames wholly.
static const DialogLine* findCovered(const DialogBlock& block, const Place& place) {
    for (const DialogLine& line : block.Lines()) {
        const Place other = closedPlaceOf(block, line);
        const bool isFramed = line.IsFrame() && other.Contains(place);
        if (line.IsOnCanvas() && other.Meets(place) && !isFramed) return &line;
    }
    return nullptr;
}

static Place placeBehind(const DialogBlock& block, std::size_t line, const ControlKind& kind) {
    while (line > 0 && !block.Lines()[line].IsOnCanvas()) line--;
    const Place before = closedPlaceOf(block, block.Lines()[line]);
    Place place{before.x, before.Bottom() + gap, kind.width, kind.height};
    if (line == 0) place.x = place.y = margin;
    if (block.Lines()[line].IsFrame()) {
        place.x = before.x + margin;
        place.y = before.y + captionHeight;
    }
    if (kind.DropsDown(block.hasWordUnits)) place.height = closedHeight;
    const Place inside = placeInside(block, kind, place);
    place.x = inside.x;
    place.width = inside.width;
    while (const DialogLine* covered = findCovered(block, place))
        place.y = closedPlaceOf(block, *covered).Bottom() + gap;
    return place;
}

static void makeRoomFor(const Place& place, DialogLine& dialog) {
    const int height = std::min(place.Bottom() + margin, largestDialog);
    const std::optional<int> present = dialog.Number(Measure::height);  // nothing: an expression
    if (present && *present < height) dialog.SetNumber(Measure::height, height);
}

int addControl(DialogBlock& block, const ControlKind& kind, std::size_t line) {
    std::string statement(kind.keyword);
    if (kind.HasPlace()) {
        const Place place = placeBehind(block, line - 1, kind);
        makeRoomFor(place, block.Lines()[0]);
        statement += ' ' + std::to_string(place.x) + ", " + std::to_string(place.y) + ", " +
                     std::to_string(place.width) + ", " + std::to_string(kind.height);
    }
    if (kind.HasText()) statement += ", \"" + std::string(kind.text) + '"';
    if (kind.form == ControlKind::picture) statement += ", 0";
    return block.Insert(line, statement);
}
