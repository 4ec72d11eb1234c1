#pragma once

// Makes this program open macros (*.orx) on the user's desktop, unless it is installed for all users.
void associateMacroFiles();
