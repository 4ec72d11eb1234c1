#pragma once

#include <string>
#include <utility>

#include "core/instance/instance.h"

class Module;
class ModuleUse;
class PreparedCode;

// The modules that an instance has loaded. A module is known by the base name of its file, in any letter
// case; a second file of that name gives the module that is there.

// Whoever loads or unloads modules has both locks: what the host does meanwhile may need them in this order.
class LoadGuard {
public:
    explicit LoadGuard(orxInstance& instance) : names(instance.namesLock), modules(instance.moduleLock) {}

private:
    LockGuard names, modules;
};

// The module that a handle names; null when it isn't loaded.
Module* findModule(orxInstance& instance, ORX_MODULE handle);
Module* findModule(orxInstance& instance, std::string_view name);

// The base name of a file. Throws BadFileName for what is no file name.
std::string moduleNameOf(const char* file);

// These give the module of that name, or throw what prevents it. A module that is only bound has no data yet,
// and the host doesn't know of it.
Module& loadModule(orxInstance& instance, const char* file, const std::string& name,
                   const Module* caller = nullptr);
Module& findOrBindModule(orxInstance& instance, const char* file, const std::string& name,
                         const Module* caller = nullptr);
// One whose procedures another module calls, by its number there. It goes when nothing needs it any more.
ModuleUse useExternalModule(orxInstance& instance, Module& caller, uint16_t number);

// Then also unloads what no module of the host can reach any more. ModuleIsRunning while one of its
// procedures runs.
ORX_ERROR unloadModule(orxInstance& instance, Module& module);

// Gives the variables of a module back while nothing runs in it; the next load makes them again.
ORX_ERROR clearModuleData(orxInstance& instance, Module& module);

// Keeps what a module declares, but not the module loaded. It begins while the caller has the instance's
// moduleLock.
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

// A procedure's code, which is made ready on first use. Throws BadModuleFormat when no compiler wrote it.
PreparedCode& getProcCode(orxInstance& instance, Module& module, uint16_t procedure);
