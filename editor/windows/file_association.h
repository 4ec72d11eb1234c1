#pragma once

// Tells the desktop of this user that macros (*.orx) are opened with this program, unless it is installed for
// all.
void associateMacroFiles();
