#pragma once

#include <string>

#include "editor/dialog_editor/dialog_block.h"

// Why a change can't be made, for the user to read, in UTF-8. Empty: it can.
using Refusal = std::string;

// Makes a changed block one that compiles and opens: gives names and option groups that are missing, and
// moves controls into the dialog.
Refusal complete(DialogBlock& changed, const DialogBlock& before);

// `line` is the one that gets the name.
Refusal problemWithName(const DialogBlock& block, std::size_t line, const std::string& name);
Refusal problemWithText(const std::string& text);
Refusal problemWithItems(const std::string& items);  // with tabs between them

// What the macro around the dialog has to say after a change, for the user to read. Empty: nothing new.
std::string neededInMacro(const DialogBlock& changed, const DialogBlock& before);
