#pragma once

#include "orx.h"

// Makes an engine look for sources and modules as the application does, and lets sources include procedure
// files of version 3.1: these are converted when they are opened. One engine at a time has these hooks.
ORX_ERROR installFileHooks(orxInstance* engine);
