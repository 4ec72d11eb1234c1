#include "interp/modules/module_manager.h"

#include <algorithm>
#include <vector>

#include "core/errors/error.h"
#include "core/files/file_name.h"
#include "core/instance/current_guard.h"
#include "core/instance/instance_step.h"
#include "interp/code/prepared_code.h"
#include "interp/debug/breakpoints.h"
#include "interp/kept_values.h"
#include "interp/modules/module.h"
#include "interp/modules/module_binding.h"
#include "interp/modules/module_checks.h"
#include "interp/modules/module_data.h"
#include "interp/modules/module_globals.h"
#include "interp/modules/module_reader.h"
#include "platform/letter_case.h"

static constexpr ORX_ERROR noProcedure = Message::ProcedureNotFound;

// ---- Finding modules

orxModule* orxFindModule(orxInstance& instance, ORX_MODULE handle) {
    uint32_t slot = uint32_t(handle) >> 16;
    orxModule* module = slot < instance.modules.size() ? instance.modules[slot] : nullptr;
    return module && module->handle == handle ? module : nullptr;
}

orxModule* orxFindModule(orxInstance& instance, std::string_view name) {
    auto found = std::find_if(instance.modules.begin(), instance.modules.end(), [name](orxModule* module) {
        return module && platform::equalNoCase(module->name, name);
    });
    return found == instance.modules.end() ? nullptr : *found;
}

std::string orxModuleNameOf(const char* file) {
    orxFileName parts;
    if (!file || SplitPath(file, parts)) throw orxError(Message::BadFileName);
    return parts.baseName;
}

// ---- Making and freeing them

static void unbind(orxInstance& instance, orxModule& module) {
    UnbindModuleGlobals(instance, module);
    UnbindModuleClasses(instance, module);
    UnbindModuleLibraries(instance, module);
}

static ORX_ERROR freeModule(orxInstance& instance, std::unique_ptr<orxModule> module) {
    orxCurrentGuard current(instance);
    ORX_ERROR error = orxFreeModuleData(instance, *module, std::exchange(module->dataBlock, nullptr));
    KeptValues::ReleaseOf(instance, *module);
    module->isUnloaded = true;
    if (module->typeUsers)
        module.release();
    else
        unbind(instance, *module);
    return error;
}

ModuleTypesUse::ModuleTypesUse(orxInstance& owner, orxModule& used) : instance(owner), module(&used) {
    module->typeUsers++;
}

ModuleTypesUse::~ModuleTypesUse() {
    if (!module) return;
    orxLoadGuard guard(instance);
    if (--module->typeUsers || !module->isUnloaded) return;
    unbind(instance, *module);
    delete module;
}

static std::string findFile(orxInstance& instance, const char* file) {
    constexpr int16_t currentDirectory = 1, searchPath = 2;
    char found[4096];
    std::string extension = instance.Text(Message::ModuleExtension);
    const char* extensions[] = {extension.c_str()};
    int16_t places = instance.binaryPath.empty() ? currentDirectory : currentDirectory | searchPath;
    if (OrxFSSearchPath(&instance, places, instance.binaryPath.c_str(), file, 1, extensions, found,
                        sizeof found)) {
        instance.SetErrorText(Message::FileNotFound, file);
        throw orxError(Message::FileNotFound);
    }
    return found;
}

static orxModule*& slotOf(orxInstance& instance, ORX_MODULE handle) {
    return instance.modules[uint32_t(handle) >> 16];
}

static ORX_MODULE newHandle(orxInstance& instance) {
    auto slot = std::find(instance.modules.begin(), instance.modules.end(), nullptr);
    if (slot == instance.modules.end()) throw orxError(Message::TooManyModules);
    if (++instance.moduleGeneration == 0) instance.moduleGeneration = 1;
    return ORX_MODULE((slot - instance.modules.begin()) << 16 | instance.moduleGeneration);
}

static orxModule& bindModule(orxInstance& instance, const char* file, const std::string& name) {
    constexpr size_t longestName = 140;
    if (name.size() > longestName) throw orxError(Message::BadFileName);
    orxCurrentGuard current(instance);
    auto module = std::make_unique<orxModule>();
    module->name = name;
    module->handle = newHandle(instance);
    try {
        orxModuleReader(instance, *module, findFile(instance, file).c_str()).ReadAll();
        orxCheckModule(*module);
        BindModuleLibraries(instance, *module);
        BindModuleClasses(instance, *module);
        BindModuleMembers(instance, *module);
        // The host may have loaded another module while it was asked.
        if (slotOf(instance, module->handle)) module->handle = newHandle(instance);
        if (ORX_ERROR error = BindModuleGlobals(instance, *module)) throw orxError(error);
    } catch (...) {
        freeModule(instance, std::move(module));
        throw;
    }
    module->classReferences.clear();
    module->memberReferences.clear();
    orxModule*& slot = slotOf(instance, module->handle);
    return *(slot = module.release());
}

// ---- Loading and unloading

static void tellHost(orxInstance& instance, ORX_CALLBACK_KIND event, ORX_MODULE module) {
    ORX_MODULE previous = std::exchange(instance.callbackModule, module);
    RunHostCallbacks(event, instance);
    instance.callbackModule = previous;
}

orxModule& orxFindOrBindModule(orxInstance& instance, const char* file, const std::string& name) {
    orxLoadGuard guard(instance);
    orxModule* module = orxFindModule(instance, name);
    return module ? *module : bindModule(instance, file, name);
}

orxModule& orxLoadModule(orxInstance& instance, const char* file, const std::string& name) {
    orxLoadGuard guard(instance);
    orxModule& module = orxFindOrBindModule(instance, file, name);
    if (module.dataBlock) return module;
    if (!module.IsClassModule()) {
        if (ORX_ERROR error = orxNewModuleData(instance, module, module.dataBlock)) {
            slotOf(instance, module.handle) = nullptr;
            freeModule(instance, std::unique_ptr<orxModule>(&module));
            throw orxError(error);
        }
    }
    ORX_MODULE handle = module.handle;
    tellHost(instance, ORX_CALLBACK_MODULE_LOADED, handle);
    if (!orxFindModule(instance, handle))
        throw orxError(Message::ModuleNotFound);  // the host did away with it
    return module;
}

orxModuleUse orxUseExternalModule(orxInstance& instance, orxModule& caller, uint16_t number) {
    if (number >= caller.externalModules.size()) throw orxError(Message::BadModuleFormat);
    orxExternalModule& external = caller.externalModules[number];
    {
        orxLockGuard guard(instance.moduleLock);
        if (orxModule* known = orxFindModule(instance, external.handle)) return orxModuleUse(*known);
    }
    orxLoadGuard guard(instance);
    // What was found in the module that stood there before has to be found again.
    for (orxExternalFunction& function : caller.externalFunctions)
        if (function.externalModule == number) function.procedure = orxExternalFunction::unresolved;
    const char* file = external.name.c_str();
    orxModule& module = orxLoadModule(instance, file, orxModuleNameOf(file));
    external.handle = module.handle;
    return orxModuleUse(module);
}

ORX_ERROR orxClearModuleData(orxInstance& instance, orxModule& module) {
    orxLoadGuard guard(instance);
    if (module.useCount) return 0;
    return orxFreeModuleData(instance, module, std::exchange(module.dataBlock, nullptr));
}

static ORX_ERROR unload(orxInstance& instance, orxModule& module) {
    ORX_MODULE handle = module.handle;
    tellHost(instance, ORX_CALLBACK_MODULE_UNLOADING, handle);
    if (!orxFindModule(instance, handle)) return 0;  // the host did it
    slotOf(instance, handle) = nullptr;
    for (orxModule* other : instance.modules) {
        if (!other) continue;
        for (orxExternalModule& external : other->externalModules)
            if (external.handle == handle) external.handle = ORX_NO_MODULE;
    }
    orxRemoveModuleBreakPoints(instance, module);
    return freeModule(instance, std::unique_ptr<orxModule>(&module));
}

// One that neither the host loaded, nor runs, nor was called by such a module or by others on its behalf.
static orxModule* findUnneeded(orxInstance& instance) {
    std::vector<orxModule*> needed;
    auto isNeeded = [&needed](orxModule* module) {
        return std::find(needed.begin(), needed.end(), module) != needed.end();
    };
    for (orxModule* module : instance.modules)
        if (module && (module->loadedByHost || module->useCount)) needed.push_back(module);
    for (size_t i = 0; i < needed.size(); i++) {
        for (const orxExternalModule& external : needed[i]->externalModules) {
            orxModule* called = orxFindModule(instance, external.handle);
            if (called && !isNeeded(called)) needed.push_back(called);
        }
    }
    auto found = std::find_if(instance.modules.begin(), instance.modules.end(),
                              [&](orxModule* module) { return module && !isNeeded(module); });
    return found == instance.modules.end() ? nullptr : *found;
}

ORX_ERROR orxUnloadModule(orxInstance& instance, orxModule& module) {
    orxLoadGuard guard(instance);
    if (module.useCount) return Message::ModuleIsRunning;
    ORX_ERROR error = unload(instance, module);
    while (orxModule* unneeded = findUnneeded(instance)) unload(instance, *unneeded);
    return error;
}

static ORX_ERROR freeAllModules(orxInstance& instance) {
    for (orxModule*& module : instance.modules)
        if (module) freeModule(instance, std::unique_ptr<orxModule>(std::exchange(module, nullptr)));
    return 0;
}
static const orxInstanceStep stopModules(orxInstanceMoment::StopModules, freeAllModules);

// ---- Code

orxPreparedCode& orxGetProcCode(orxInstance& instance, orxModule& module, uint16_t procedure) {
    if (procedure >= module.procedures.size()) throw orxError(noProcedure);
    orxLockGuard guard(instance.moduleLock);
    orxModuleProcedure& entry = module.procedures[procedure];
    if (!entry.prepared) {
        orxCheckFrame(module, procedure);
        entry.prepared = std::make_shared<orxPreparedCode>(instance, module, procedure);
        orxApplyBreakPoints(instance, module, procedure);
    }
    return *entry.prepared;
}
