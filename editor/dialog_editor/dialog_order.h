#pragma once

#include "editor/dialog_editor/dialog_block.h"

// The order of a dialog's lines: Tab goes that way, and an option belongs to the group before it.

struct OrderPlace {
    std::size_t line;    // in front of which a new control belongs
    bool needsOwnGroup;  // an option that belongs to none of the groups there
};

// Behind the chosen line, but in front of the buttons: a dialog begins in its first field, and Return presses
// the first button, which is OK.
OrderPlace placeForNew(const DialogBlock& block, const ControlKind& kind, std::size_t chosen);

// In a group box; that itself when it frames none.
std::size_t lastOptionIn(const DialogBlock& block, std::size_t frame);

// The next line that has a control; 0: there is none.
std::size_t controlBeside(const DialogBlock& block, std::size_t line, bool forward);
