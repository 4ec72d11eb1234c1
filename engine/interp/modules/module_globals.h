#pragma once

#include "core/orx.h"

class Module;

// Binds the Globals of a module to their shared storage. Its types and classes have to be bound.
ORX_ERROR bindModuleGlobals(orxInstance& instance, Module& module);
void unbindModuleGlobals(orxInstance& instance, Module& module);
