#pragma once

#include "core/orx.h"

// The hooks of an instance whose host has no windows: nothing ever waits, and the clipboard is empty.
extern const ORX_DESKTOP noDesktop;
