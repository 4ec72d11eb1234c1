#pragma once

#include <string>

#include "editor/dialog_editor/dialog_history.h"

// Controls are copied as lines of a macro, so that they can be pasted there as well.

// Includes an option group if all its options are chosen.
std::string copiedControls(const DialogBlock& block, const DialogSelection& chosen);

// Inserts the controls before the line `place`, and buttons at the end, and chooses them. Names and places
// that are taken change. False: the text has no controls.
bool pasteControls(DialogState& state, const std::string& text, std::size_t place);
