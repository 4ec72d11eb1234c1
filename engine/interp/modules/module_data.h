#pragma once

#include "core/orx.h"

class Module;

// The variables of modules: one block, zero-filled and initialised, with the descriptors behind the other
// values. An ordinary module has one; a class module has one for each object, which the object keeps.

// Null and 0 when the module has no variables.
ORX_ERROR newModuleData(orxContext& context, const Module& module, uint8_t*& data);
// Frees the block also after an error. The result is the first error of releasing its values.
ORX_ERROR freeModuleData(orxContext& context, const Module& module, uint8_t* data);

// Fails while a procedure uses the object's variables.
void useData(const Module& module, uint8_t* data);
void endUseOfData(const Module& module, uint8_t* data);

// The module's variables for a run. Those of an object are created by its first run.
ORX_ERROR getModuleDataBlock(orxThread& thread, Module& module, void* object, uint8_t*& data);
