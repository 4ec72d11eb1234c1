#pragma once

#include "editor/dialog_editor/dialog_block.h"

constexpr int largestDialog = 2500;  // dialog units; macros refuse larger ones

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

// The place of a control. Expressions count as default values, and numbers are limited to the largest dialog.
Place placeOf(const DialogLine& line);

// The place of a control while its list is closed.
Place closedPlaceOf(const DialogBlock& block, const DialogLine& line);

// The area of the dialog that its controls take up.
Place placeOfControls(const DialogBlock& block);

// Whether the control is inside the dialog, which doesn't open otherwise.
bool isInside(const DialogBlock& block, const DialogLine& line);

// The nearest place inside the dialog. The control shrinks if necessary.
Place placeInside(const DialogBlock& block, const ControlKind& kind, Place place);
// The same in the horizontal direction only, for a dialog that grows in height.
Place placeAcross(const DialogBlock& block, const ControlKind& kind, const Place& place);

// The same for a control that is resized: only the moved edges change.
Place sizeInside(const DialogBlock& block, const ControlKind& kind, Place place);

// The place itself, or the next one below it that overlaps no control. The dialog grows if necessary.
Place freePlace(DialogBlock& block, Place place);

// Writes the changed numbers. False: one of them is an expression.
bool setPlace(DialogLine& line, const Place& place);

// Adds a control before a line, and returns its id. It is placed below the control of the line `above`, or in
// it if that is a group box, where it covers no other. The dialog grows if necessary.
int addControl(DialogBlock& block, const ControlKind& kind, std::size_t line, std::size_t above);
