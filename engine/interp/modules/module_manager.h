#pragma once

#include "core/orx.h"

class orxModule;

// The module that a handle names; null when it isn't loaded.
orxModule* orxFindModule(orxInstance& instance, ORX_MODULE handle);

// Makes a procedure's code ready to run.
ORX_ERROR orxGetProcCode(orxInstance& instance, orxModule& module, uint16_t procedure);
