#pragma once

#include "editor/dialog_editor/dialog_block.h"

// Tab follows the order of a dialog's lines, and an option belongs to the group before it.

struct OrderPlace {
    std::size_t line;    // a new control is inserted before it
    std::size_t above;   // the control below which the new one is placed; 0: none
    bool needsOwnGroup;  // the new control is an option that can't join a group
};

// Finds the line for a new control: behind the chosen one, but before the buttons, as a dialog begins in its
// first field, and Return presses the first button, which is OK.
OrderPlace placeForNew(const DialogBlock& block, const ControlKind& kind, std::size_t chosen);

// The next or previous line with a control; 0: there is none.
std::size_t controlBeside(const DialogBlock& block, std::size_t line, bool forward);
