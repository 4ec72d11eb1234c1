#pragma once

#include "core/orx.h"

class Module;

// The variables of modules: one block, zero-filled and initialised, with the descriptors behind the other
// values. An ordinary module has one; a class module has one for each object, which the object keeps.

// Null and 0 when the module has no variables.
ORX_ERROR newModuleData(orxContext& context, const Module& module, uint8_t*& data);
// Frees the block in any case; the error is the first one of what it held.
ORX_ERROR freeModuleData(orxContext& context, const Module& module, uint8_t* data);

// An object can't give back its variables while a procedure has them.
void useData(const Module& module, uint8_t* data);
void endUseOfData(const Module& module, uint8_t* data);

// The module's variables for a run. An object gets its own when it runs the module for the first time.
ORX_ERROR getModuleDataBlock(orxThread& thread, Module& module, void* object, uint8_t*& data);
