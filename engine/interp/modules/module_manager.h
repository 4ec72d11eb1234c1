#pragma once

#include <string>
#include <utility>

#include "core/instance/instance.h"

class Module;
class ModuleUse;
class PreparedCode;

// The loaded modules of an instance. They are found by the base names of their files, regardless of letter
// case.

// Loading and unloading hold both locks, in this order, as the host's callbacks may take them too.
class LoadGuard {
public:
    explicit LoadGuard(orxInstance& instance) : names(instance.namesLock), modules(instance.moduleLock) {}

private:
    LockGuard names, modules;
};

// Null: the handle is that of no loaded module.
Module* findModule(orxInstance& instance, ORX_MODULE handle);
Module* findModule(orxInstance& instance, std::string_view name);

// The base name of a file. Throws BadFileName.
std::string moduleNameOf(const char* file);

// They return the module of that name, or throw an error. A module that is only bound has no variables, and
// wasn't reported to the host.
Module& loadModule(orxInstance& instance, const char* file, const std::string& name,
                   const Module* caller = nullptr);
Module& findOrBindModule(orxInstance& instance, const char* file, const std::string& name,
                         const Module* caller = nullptr);
// Loads a module that another one calls, by its number there. It is unloaded when no module needs it.
ModuleUse useExternalModule(orxInstance& instance, Module& caller, uint16_t number);

// Also unloads the modules that were needed by this one alone. Returns ModuleIsRunning while one of its
// procedures runs.
ORX_ERROR unloadModule(orxInstance& instance, Module& module);

// Releases the variables of a module that isn't running. The next load creates them again.
ORX_ERROR clearModuleData(orxInstance& instance, Module& module);

// Keeps the declarations of a module in memory, also after it is unloaded. Constructed while the instance's
// moduleLock is held.
class ModuleTypesUse {
public:
    ModuleTypesUse(orxInstance& owner, Module& used);
    ModuleTypesUse(ModuleTypesUse&& other) noexcept
        : instance(other.instance), module(std::exchange(other.module, nullptr)) {}
    ~ModuleTypesUse();

private:
    orxInstance& instance;
    Module* module;
};

// A procedure's code, which is prepared on first use. Throws BadModuleFormat for damaged code.
PreparedCode& getProcCode(orxInstance& instance, Module& module, uint16_t procedure);
