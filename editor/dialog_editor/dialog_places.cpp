/*
 * Calculates where controls stand: reads places from the lines, fits them into the dialog and
 * writes changed numbers back. addControl runs the whole chain: placeBelow proposes a place under
 * or in another control and fits it in width only, freePlace moves it down past the controls it
 * would cover and makes the dialog higher, and the result becomes a new statement. Lists that drop
 * down are tested for overlap and fit with their closed height, but keep their full height in the
 * source.
 */
#include "editor/dialog_editor/dialog_places.h"

#include <algorithm>
#include <cstdint>
#include <optional>

static constexpr int roundingRoom = 4;  // at the edge, as converted numbers may be rounded up
static constexpr int smallest = 2;
static constexpr int closedHeight = 12;  // of a list that drops down
static constexpr int captionHeight = 12;
static constexpr int dialogMargin = 8, controlGap = 4;  // around new controls

bool Place::Contains(const Place& other) const {
    return x <= other.x && y <= other.y && Right() >= other.Right() && Bottom() >= other.Bottom();
}

// Places that only share an edge don't meet: one that ends at 10 and one that starts at 10 are
// separate.
bool Place::Meets(const Place& other) const {
    return x < other.Right() && other.x < Right() && y < other.Bottom() && other.y < Bottom();
}

Place Place::United(const Place& other) const {
    const int left = std::min(x, other.x), top = std::min(y, other.y);
    return {left, top, std::max(Right(), other.Right()) - left, std::max(Bottom(), other.Bottom()) - top};
}

Place placeOf(const DialogLine& line) {
    auto number = [&](Measure measure, int otherwise) {
        // The limits also keep Right() and Bottom() far from an overflow, whatever number is
        // written.
        return std::clamp(line.Number(measure).value_or(otherwise), -largestDialog, largestDialog);
    };
    if (line.Kind() && line.Kind()->form == ControlKind::dialog)
        return {0, 0, number(Measure::width, line.Kind()->width),
                number(Measure::height, line.Kind()->height)};
    return {number(Measure::x, 4), number(Measure::y, 4), number(Measure::width, 60),
            number(Measure::height, 12)};
}

Place closedPlaceOf(const DialogBlock& block, const DialogLine& line) {
    Place place = placeOf(line);
    if (line.Kind() && line.Kind()->DropsDown(block.hasWordUnits))
        place.height = std::min(place.height, closedHeight);
    return place;
}

Place placeOfControls(const DialogBlock& block) {
    // Starts as an empty place at 0, 0, so the result includes that corner: a single control at
    // 20, 30 of 60 by 12 gives 80 by 42.
    Place whole;
    for (const DialogLine& line : block.Lines())
        if (line.IsOnCanvas()) whole = whole.United(closedPlaceOf(block, line));
    return whole;
}

// The width or height that the dialog has for controls. Nothing: an expression.
static std::optional<int> roomIn(const DialogBlock& block, Measure size) {
    std::optional<int> room = block.Lines()[0].Number(size);
    if (room && block.hasWordUnits) *room -= roundingRoom;
    return room;
}

Place placeInside(const DialogBlock& block, const ControlKind& kind, Place place) {
    // First the size shrinks to the room, then the start moves back. With room 196, a start of 180
    // and a size of 60 become 136 and 60. Without a known room only a negative start is corrected.
    auto fit = [](std::optional<int> room, int& start, int& size) {
        if (room) size = std::clamp(size, 1, std::max(*room, 1));
        if (room) start = std::min(start, *room - size);
        start = std::max(start, 0);
    };
    int height = place.height;
    // A list that drops down has to fit only while it is closed; its full height is put back
    // below.
    if (kind.DropsDown(block.hasWordUnits)) place.height = std::min(height, closedHeight);
    fit(roomIn(block, Measure::width), place.x, place.width);
    fit(roomIn(block, Measure::height), place.y, place.height);
    if (kind.DropsDown(block.hasWordUnits)) place.height = std::max(height, 1);
    return place;
}

Place placeAcross(const DialogBlock& block, const ControlKind& kind, const Place& place) {
    const Place inside = placeInside(block, kind, place);
    return {inside.x, place.y, inside.width, place.height};
}

Place sizeInside(const DialogBlock& block, const ControlKind& kind, Place place) {
    // The end stays where it is unless it leaves the room: start -5 and size 50 become 0 and 45,
    // where placeInside would give 0 and 50.
    auto cut = [](std::optional<int> room, int& start, int& size) {
        const int end = std::min(start + size, room.value_or(start + size));
        start = std::max(start, 0);
        size = std::max(end - start, smallest);
    };
    cut(roomIn(block, Measure::width), place.x, place.width);
    if (!kind.DropsDown(block.hasWordUnits)) cut(roomIn(block, Measure::height), place.y, place.height);
    return placeInside(block, kind, place);
}

bool isInside(const DialogBlock& block, const DialogLine& line) {
    auto fits = [&](Measure start, Measure size) {
        const std::optional<int> from = line.Number(start), length = line.Number(size),
                                 room = roomIn(block, size);
        const bool isKnown = from && length && room;  // an expression may fit
        // An open list may reach past the bottom, so only its top has to lie above it.
        const bool hangsOut =
            size == Measure::height && line.Kind()->DropsDown(block.hasWordUnits) && from < room;
        // The numbers aren't limited here as in placeOf, so their sum may need more than an int.
        return !isKnown || (*length > 0 && (hangsOut || std::int64_t{*from} + *length <= *room));
    };
    return fits(Measure::x, Measure::width) && fits(Measure::y, Measure::height);
}

// Finds a control that overlaps a place. A group box may contain it.
static const DialogLine* findCovered(const DialogBlock& block, const Place& place) {
    for (const DialogLine& line : block.Lines()) {
        const Place other = closedPlaceOf(block, line);
        const bool isFramed = line.IsFrame() && other.Contains(place);
        if (line.IsOnCanvas() && other.Meets(place) && !isFramed) return &line;
    }
    return nullptr;
}

Place freePlace(DialogBlock& block, Place place) {
    // Ends because `y` grows with each step: once below a control's bottom, the place can't meet
    // that control again.
    while (const DialogLine* covered = findCovered(block, place))
        place.y = closedPlaceOf(block, *covered).Bottom() + controlGap;
    DialogLine& dialog = block.Lines()[0];
    const int height = std::min(place.Bottom() + dialogMargin, largestDialog);
    const std::optional<int> present = dialog.Number(Measure::height);  // nothing: an expression
    if (present && *present < height) dialog.SetNumber(Measure::height, height);
    return place;
}

bool setPlace(DialogLine& line, const Place& place) {
    const Place before = placeOf(line);
    bool isDone = true;
    auto set = [&](Measure measure, int from, int to) {
        // An expression counts as its default from placeOf, so it causes a failure only if that
        // value is to change. The other numbers are still written after a failure.
        if (from != to) isDone &= line.SetNumber(measure, to);
    };
    set(Measure::x, before.x, place.x);
    set(Measure::y, before.y, place.y);
    set(Measure::width, before.width, place.width);
    set(Measure::height, before.height, place.height);
    return isDone;
}

static Place placeBelow(const DialogBlock& block, std::size_t line, const ControlKind& kind) {
    while (line > 0 && !block.Lines()[line].IsOnCanvas()) line--;
    const Place before = closedPlaceOf(block, block.Lines()[line]);
    Place place{before.x, before.Bottom() + controlGap, kind.width, kind.height};
    if (line == 0) place.x = place.y = dialogMargin;
    if (block.Lines()[line].IsFrame()) {
        place.x = before.x + dialogMargin;
        place.y = before.y + captionHeight;
    }
    if (kind.DropsDown(block.hasWordUnits)) place.height = closedHeight;
    return placeAcross(block, kind, place);
}

int addControl(DialogBlock& block, const ControlKind& kind, std::size_t line, std::size_t above) {
    std::string statement(kind.keyword);
    if (kind.HasPlace()) {
        // Runs before Insert, as `above` is an index into the lines without the new one.
        const Place place = freePlace(block, placeBelow(block, above, kind));
        // The place may have the closed height of a list, so the kind's full height is written
        // instead.
        statement += ' ' + std::to_string(place.x) + ", " + std::to_string(place.y) + ", " +
                     std::to_string(place.width) + ", " + std::to_string(kind.height);
    }
    if (kind.HasText()) statement += ", \"" + std::string(kind.text) + '"';
    if (kind.form == ControlKind::picture) statement += ", 0";
    return block.Insert(line, statement);
}
