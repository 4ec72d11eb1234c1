#pragma once

#include <orx.h>

#include <string>

#include "editor/dialog_editor/dialog_block.h"

// A macro that shows the dialog alone. What only its own macro knows is replaced: expressions by their text,
// and the dialog's function is left out.
std::string macroThatShows(const DialogBlock& block);

// Shows the dialog as a macro does, until the user closes it. Returns what prevents that, or nothing.
std::string tryDialog(const DialogBlock& block, ORX_WINDOW owner);
