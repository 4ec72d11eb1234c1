#pragma once

#include "core/orx_windows.h"

class orxInstance;

// The hooks that show the windows of an instance's macros, on this thread. Throws the InternalError that says
// what is missing when there can't be any.
const ORX_WINDOWS& windowsOf(orxInstance& instance);

// Null when the instance has shown none yet, or can't on this thread.
const ORX_WINDOWS* loadedWindows(orxInstance& instance);

// Whether the host said anything about windows.
bool mayHaveWindows(const orxInstance& instance);
