#include "editor/dialog_editor/new_control.h"

#include <orx_windows.h>

#include <algorithm>
#include <utility>

#include "editor/dialog_editor/dialog_order.h"
#include "editor/dialog_editor/dialog_size.h"

namespace {

constexpr int margin = 8;           // to the edge of the dialog
constexpr int gap = 4;              // between controls
constexpr int frameTop = 12;        // of a group box: its caption
constexpr int labelDrop = 2;        // a label stands lower than its field
constexpr int highestDialog = 300;  // to which it grows by itself

// The innermost group box around a place, or 0: the dialog itself.
std::size_t frameAround(const DialogBlock& block, const Place& place) {
    std::size_t found = 0;
    for (std::size_t line = 1; line < block.Lines().size(); line++) {
        if (!block.Lines()[line].IsFrame()) continue;
        Place frame = placeOf(block.Lines()[line]);
        if (frame != place && frame.Contains(place) &&
            (!found || placeOf(block.Lines()[found]).Contains(frame)))
            found = line;
    }
    return found;
}

bool isFree(const DialogBlock& block, const Place& place, std::size_t frame) {
    return std::ranges::none_of(block.Lines().begin() + 1, block.Lines().end(), [&](const DialogLine& line) {
        if (!line.IsOnCanvas() || isAtFoot(block, line)) return false;
        Place taken = closedPlaceOf(block, line);
        bool isAround = frame && taken.Contains(placeOf(block.Lines()[frame]));
        return !isAround && taken.Meets(place);
    });
}

// Makes the dialog so high that the place is above its foot.
void growFor(DialogBlock& block, const Place& place) {
    const Place dialog = placeOf(block.Lines()[0]);
    int foot = dialog.height - margin + gap;
    for (const DialogLine& line : block.Lines())
        if (isAtFoot(block, line)) foot = std::min(foot, placeOf(line).y);
    int missing = place.Bottom() + gap - foot;
    if (missing > 0 && block.Lines()[0].Number(Measure::height))
        resizeDialog(block, dialog.width, dialog.height + missing);
}

// The frame, too, unless something is below it.
bool growAround(DialogBlock& block, const Place& place, std::size_t frame) {
    if (frame) {
        Place grown = placeOf(block.Lines()[frame]);
        int missing = place.Bottom() + gap - grown.Bottom();
        if (missing > 0) {
            if (!isFree(block, {grown.x, grown.Bottom(), grown.width, missing}, frame)) return false;
            grown.height += missing;
            growFor(block, grown);
            return setPlace(block.Lines()[frame], grown);
        }
    }
    growFor(block, place);
    return true;
}

// Beside the other buttons, if there is room.
std::optional<Place> placeAmongButtons(const DialogBlock& block, const ControlKind& kind) {
    auto isFilled = [&](const Place& place) {
        return std::ranges::any_of(block.Lines(), [&](const DialogLine& line) {
            return line.IsOnCanvas() && !line.IsFrame() && closedPlaceOf(block, line).Meets(place);
        });
    };
    const Place dialog = placeOf(block.Lines()[0]);
    for (const DialogLine& line : block.Lines()) {
        if (!line.Kind() || !line.Kind()->ClosesDialog()) continue;
        const Place button = placeOf(line);
        for (int x : {button.Right() + gap, button.x - gap - kind.width}) {
            Place place{x, button.y, kind.width, kind.height};
            if (dialog.Contains(place) && !isFilled(place)) return place;
        }
    }
    return {};
}

// Where somebody would put it by hand: a field beside its label, anything else below.
Place placeNear(const DialogBlock& block, const ControlKind& kind, std::size_t neighbour, std::size_t frame) {
    const Place around = placeOf(block.Lines()[frame]);
    int drop = kind.control == ORX_LABEL ? labelDrop : 0;
    if (neighbour == frame)
        return {around.x + margin, around.y + (frame ? frameTop : margin) + drop, kind.width, kind.height};
    const ControlKind& beside = *block.Lines()[neighbour].Kind();
    const Place before = closedPlaceOf(block, block.Lines()[neighbour]);
    int room = around.Right() - (frame ? gap : margin) - (before.Right() + gap);
    if (beside.control == ORX_LABEL && (kind.HasItems() || kind.control == ORX_TEXT_BOX) &&
        room >= kind.width / 2)
        return {before.Right() + gap, std::max(before.y - labelDrop, 0), std::min(kind.width, room),
                kind.height};
    int x = before.x;
    for (const DialogLine& line : block.Lines()) {  // the label of a field begins its row
        if (!line.Kind() || line.Kind()->control != ORX_LABEL) continue;
        Place label = placeOf(line);
        if (label.Right() <= before.x && std::abs(label.y - before.y) <= gap) x = std::min(x, label.x);
    }
    int distance = kind.IsOption() && beside.IsOption() ? gap / 2 : gap;
    return {x, before.Bottom() + distance + drop, kind.width, kind.height};
}

// Next to which control, and in which frame; 0 is the dialog itself.
struct Surroundings {
    std::size_t neighbour = 0, frame = 0;
};

// That begins or continues the last row above the buttons; 0: there is none.
std::size_t lastInRows(const DialogBlock& block) {
    for (std::size_t line = block.End(); line-- > 1;) {
        const DialogLine& control = block.Lines()[line];
        if (control.IsOnCanvas() && !isAtFoot(block, control) && !frameAround(block, placeOf(control)))
            return line;
    }
    return 0;
}

Surroundings surroundingsFor(const DialogBlock& block, const ControlKind& kind, std::size_t chosen) {
    const DialogLine& line = block.Lines()[chosen];
    if (!line.IsOnCanvas() || isAtFoot(block, line)) return {lastInRows(block), 0};
    // A frame around options is for them alone.
    const bool framesOptions = line.IsFrame() && lastOptionIn(block, chosen) != chosen;
    if (line.IsFrame() && !kind.IsFrame() && (kind.IsOption() || !framesOptions)) return {chosen, chosen};
    std::size_t frame = frameAround(block, placeOf(line));
    if (frame && (kind.IsFrame() || (line.Kind()->IsOption() && !kind.IsOption())))
        return {frame, frameAround(block, placeOf(block.Lines()[frame]))};
    return {chosen, frame};
}

Place makeRoom(DialogBlock& block, const ControlKind& kind, std::size_t chosen) {
    if (kind.ClosesDialog())
        if (std::optional<Place> place = placeAmongButtons(block, kind)) return *place;
    const auto [neighbour, frame] = surroundingsFor(block, kind, chosen);
    const Place dialog = placeOf(block.Lines()[0]);
    const int lowest = std::max(dialog.height, highestDialog) - kind.height;
    Place place = placeNear(block, kind, neighbour, frame);
    const int height =
        std::exchange(place.height, kind.DropsDown(block.hasWordUnits) ? closedHeight : kind.height);
    place.width = std::min(place.width, dialog.width);
    place.x = std::clamp(place.x, 0, dialog.width - place.width);
    // Downwards from there, then in other columns from the top.
    const int firstX = place.x, firstY = place.y;
    for (int x : {firstX, dialog.width / 2, margin, 0}) {
        place.x = x;
        for (place.y = x == firstX ? firstY : margin; place.y <= lowest; place.y += gap / 2)
            if (place.Right() <= dialog.width && isFree(block, place, frame) &&
                growAround(block, place, frame))
                return placeInside(block, kind, {place.x, place.y, place.width, height});
    }
    return placeInside(block, kind, {firstX, firstY, place.width, height});
}

}  // namespace

int addControl(DialogBlock& block, const ControlKind& kind, std::size_t line, std::size_t chosen) {
    std::string statement(kind.keyword);
    if (kind.HasPlace()) {
        Place place = makeRoom(block, kind, chosen);
        statement += ' ' + std::to_string(place.x) + ", " + std::to_string(place.y) + ", " +
                     std::to_string(place.width) + ", " + std::to_string(place.height);
    }
    if (kind.HasText()) statement += ", \"" + std::string(kind.text) + '"';
    if (kind.form == ControlKind::picture) statement += ", 0";
    return block.Insert(line, statement);
}
