#pragma once

#include "core/orx.h"

class orxModule;

// Gives the Globals that the module declares their shared storage. Its types and classes are bound already.
ORX_ERROR BindModuleGlobals(orxInstance& instance, orxModule& module);
void UnbindModuleGlobals(orxInstance& instance, orxModule& module);
