#pragma once

#include <string>

#include "editor/dialog_editor/dialog_block.h"

// Why a change is refused, as a text for the user in UTF-8. Empty: it isn't.
using Refusal = std::string;

// Completes a changed block so that the dialog compiles and opens: adds missing names and option groups, and
// moves controls into the dialog.
Refusal complete(DialogBlock& changed, const DialogBlock& before);

// `line` is the line that gets the name.
Refusal problemWithName(const DialogBlock& block, std::size_t line, const std::string& name);
Refusal problemWithText(const std::string& text);
Refusal problemWithItems(const std::string& items);  // with tabs between them

// The function or the array that the macro needs after a change. Empty: nothing new.
std::string neededInMacro(const DialogBlock& changed, const DialogBlock& before);
