#pragma once

#include <orx.h>

#include <string>

#include "editor/dialog_editor/dialog_block.h"

// A macro that only shows the dialog. What depends on the rest of the macro is replaced: expressions by their
// source, and the dialog's function is left out.
std::string macroThatShows(const DialogBlock& block);

// Shows the dialog until the user closes it. Returns an error, or an empty string.
std::string tryDialog(const DialogBlock& block, ORX_WINDOW owner);
