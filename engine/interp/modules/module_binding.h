#pragma once

#include "core/orx.h"

class Module;

// Binds a module to the routines, classes and libraries of its instance. Errors are thrown. The text of an
// error with the name of a library is stored in the instance.

void bindModuleLibraries(orxInstance& instance, Module& module);
void unbindModuleLibraries(orxInstance& instance, Module& module);

// Also stores the instance's handle of the class that the module implements.
void bindModuleClasses(orxInstance& instance, Module& module);
void unbindModuleClasses(orxInstance& instance, Module& module);

// Finds the routines and members that the host registered, by name and identical prototype.
void bindModuleMembers(orxInstance& instance, Module& module);
