#pragma once

#include "editor/dialog_editor/dialog_block.h"

// By which the macro reads the control, as somebody would choose it: after its caption, its label, or the
// frame around its options.
std::string nameForControl(const DialogBlock& block, std::size_t line);

// Gives that name to new controls that the text in this line has been written for.
void renameAfterText(DialogBlock& block, std::size_t textLine);
