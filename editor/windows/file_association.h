#pragma once

// Tells the desktop of this user that macros (*.orx) are opened with this program. Files that say so already
// are left alone.
void associateMacroFiles();
