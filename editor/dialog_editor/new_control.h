#pragma once

#include "editor/dialog_editor/dialog_places.h"

// Adds a control in front of that line. It gets a place next to the chosen one: a field beside its label, a
// button in the row of buttons, anything else below. The dialog and the frame around grow where they end
// there. Returns its id.
int addControl(DialogBlock& block, const ControlKind& kind, std::size_t line, std::size_t chosen);
