#pragma once

#include "reporting/application/application.h"
#include "reporting/application/command_table.h"

namespace reporting {

// Runs a command on the active document: refresh, close, print and save by itself, all others through the
// application's onCommand. Returns false, with a line in the log, when the command wasn't done.
bool executeCommand(Application& application, int id);

}  // namespace reporting
