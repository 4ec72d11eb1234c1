#pragma once

#include <orx.h>

// The clipboard, the windows of other programs and the beep, as macros use them.
extern const ORX_DESKTOP macroDesktop;
