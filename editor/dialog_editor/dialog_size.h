#pragma once

#include "editor/dialog_editor/dialog_places.h"

// Whether it is one of the buttons below everything else. They go along when the dialog gets another size.
bool isAtFoot(const DialogBlock& block, const DialogLine& line);

// False: its size is an expression.
bool resizeDialog(DialogBlock& block, int width, int height);
