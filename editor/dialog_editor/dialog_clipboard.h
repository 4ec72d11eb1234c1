#pragma once

#include <string>
#include <vector>

#include "editor/dialog_editor/dialog_history.h"

// Controls are copied as their lines in a macro, so that they can be pasted there as well.

// An option group goes with its options when all of them are chosen.
std::string copiedControls(const DialogState& state);

// Puts them in front of `place`, but buttons behind everything, and chooses them. Names that are taken, and
// places, change. False: the text has no controls.
bool pasteControls(DialogState& state, const std::string& text, std::size_t place);

// What isn't pasted of a text, but for the lines that begin and end a dialog.
std::vector<std::string> linesWithoutControls(const std::string& text);
