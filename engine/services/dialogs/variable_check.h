#pragma once

#include "services/dialogs/dialog_record.h"

// Modules tell by offsets where the variable of a dialog has the value of each control. Raises
// BadModuleFormat where something else stands there, which no compiler wrote.
void checkDialogVariable(orxThread& thread, const DialogRecord& dialog, const void* variable);
