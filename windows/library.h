#pragma once

#include <orx_windows.h>

// The engine finds this function by its name when a macro first needs a window.
extern "C" const ORX_WINDOW_LIBRARY* OrxWindowLibrary();
