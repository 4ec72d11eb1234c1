#pragma once

#include "editor/dialog_editor/dialog_block.h"

// Adds a control in front of that line. It stands below the one before it, or in a group box that is there,
// and below all that it would cover; the dialog gets as high as that needs. Returns its id.
int addControl(DialogBlock& block, const ControlKind& kind, std::size_t line);
