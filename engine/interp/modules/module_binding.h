#pragma once

#include "core/orx.h"

class Module;

// Connects a module that was read with what its instance offers. Errors are thrown; the texts of those that
// name a library stand in the instance.

void bindModuleLibraries(orxInstance& instance, Module& module);
void unbindModuleLibraries(orxInstance& instance, Module& module);

// Also gives the module the instance's handle of the class that it implements.
void bindModuleClasses(orxInstance& instance, Module& module);
void unbindModuleClasses(orxInstance& instance, Module& module);

// Finds the routines and members that the host registered, by name and identical prototype.
void bindModuleMembers(orxInstance& instance, Module& module);
