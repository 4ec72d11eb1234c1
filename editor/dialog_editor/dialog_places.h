#pragma once

#include "editor/dialog_editor/dialog_block.h"

constexpr int largestDialog = 2500;  // units on each side: macros refuse more

// Where the controls of a dialog stand, in dialog units.
struct Place {
    int x = 0, y = 0, width = 0, height = 0;

    int Right() const { return x + width; }
    int Bottom() const { return y + height; }
    bool Contains(const Place& other) const;
    bool Meets(const Place& other) const;
    Place United(const Place& other) const;  // the smallest that contains both
    bool operator==(const Place&) const = default;
};

// What an expression tells can't be known here, so such a control stands where it can be seen. Nothing is
// shown larger or further away than dialogs can be.
Place placeOf(const DialogLine& line);

inline constexpr int closedHeight = 12;                 // of a list that drops down
inline constexpr int dialogMargin = 8, controlGap = 4;  // around new controls

// Without the list that drops down.
Place closedPlaceOf(const DialogBlock& block, const DialogLine& line);

// Whether the dialog opens with the control there.
bool isInside(const DialogBlock& block, const DialogLine& line);

// The next place where the control stays inside the dialog; it gets smaller when it has to.
Place placeInside(const DialogBlock& block, const ControlKind& kind, Place place);
// The same across alone, for a dialog that gets as high as it needs.
Place placeAcross(const DialogBlock& block, const ControlKind& kind, const Place& place);

// The same for one that gets another size: the edges that aren't moved stay where they are.
Place sizeInside(const DialogBlock& block, const ControlKind& kind, Place place);

// The place, or the next one below it, where it covers no control. The dialog gets as high as that needs.
Place freePlace(DialogBlock& block, Place place);

// Writes what has changed. False: some of that is an expression.
bool setPlace(DialogLine& line, const Place& place);
