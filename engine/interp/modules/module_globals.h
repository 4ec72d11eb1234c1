#pragma once

#include "core/orx.h"

class Module;

// Gives the Globals that the module declares their shared storage. Its types and classes are bound already.
ORX_ERROR bindModuleGlobals(orxInstance& instance, Module& module);
void unbindModuleGlobals(orxInstance& instance, Module& module);
