#pragma once

#include "core/orx.h"

class orxModule;

// The module that a handle names; null when it isn't loaded.
orxModule* orxFindModule(orxInstance& instance, ORX_MODULE handle);

// Makes a procedure's code ready to run.
ORX_ERROR orxGetProcCode(orxInstance& instance, orxModule& module, uint16_t procedure);

// The module's variables for a run: its own, or those that the object of a class module keeps.
ORX_ERROR GetModuleDataBlock(orxThread& thread, orxModule& module, void* object, uint8_t*& data);
