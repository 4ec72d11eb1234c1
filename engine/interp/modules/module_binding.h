#pragma once

#include "core/orx.h"

class orxModule;

// Connects a module that was read with what its instance offers. Errors are thrown; the texts of those that
// name a library stand in the instance.

void BindModuleLibraries(orxInstance& instance, orxModule& module);
void UnbindModuleLibraries(orxInstance& instance, orxModule& module);

// Also gives the module the instance's handle of the class that it implements.
void BindModuleClasses(orxInstance& instance, orxModule& module);
void UnbindModuleClasses(orxInstance& instance, orxModule& module);

// Finds the routines and members that the host registered, by name and identical prototype.
void BindModuleMembers(orxInstance& instance, orxModule& module);
