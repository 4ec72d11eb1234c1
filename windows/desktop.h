#pragma once

#include <orx.h>

// What macros do to the desktop without a window of their own: the clipboard, the windows of other programs.
extern const ORX_DESKTOP macroDesktop;
