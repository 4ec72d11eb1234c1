/*
 * Keeps the table of an instance's modules and takes a module from its file to its removal.
 * Loading goes from loadModule through findOrBindModule to bindModule, which reads, checks and
 * binds, and then the variables are created and the host is told. Unloading runs the other way and
 * goes on to modules that nothing needs any more. Handles rather than pointers are compared after
 * host callbacks, as a callback can unload the module. Code is prepared later, when getProcCode is
 * first asked for a procedure.
 */
#include "interp/modules/module_manager.h"

#include <algorithm>
#include <vector>

#include "core/errors/error.h"
#include "core/files/file_name.h"
#include "core/files/paths.h"
#include "core/instance/current_guard.h"
#include "core/instance/instance_step.h"
#include "core/orx_file_search.h"
#include "interp/code/prepared_code.h"
#include "interp/debug/breakpoints.h"
#include "interp/kept_values.h"
#include "interp/modules/module.h"
#include "interp/modules/module_binding.h"
#include "interp/modules/module_checks.h"
#include "interp/modules/module_data.h"
#include "interp/modules/module_globals.h"
#include "interp/modules/module_reader.h"
#include "platform/files.h"
#include "platform/letter_case.h"

static constexpr ORX_ERROR noProcedure = Message::ProcedureNotFound;

// ---- Finding modules

Module* findModule(orxInstance& instance, ORX_MODULE handle) {
    // The upper half of a handle is the slot and the lower half a generation. The whole handle is
    // compared below, so an old one is refused after its slot has gone to another module.
    uint32_t slot = uint32_t(handle) >> 16;
    Module* module = slot < instance.modules.size() ? instance.modules[slot] : nullptr;
    return module && module->handle == handle ? module : nullptr;
}

Module* findModule(orxInstance& instance, std::string_view name) {
    auto found = std::find_if(instance.modules.begin(), instance.modules.end(), [name](Module* module) {
        return module && platform::equalNoCase(module->name, name);
    });
    return found == instance.modules.end() ? nullptr : *found;
}

std::string moduleNameOf(const char* file) {
    FileName parts;
    // A result other than 0 from splitPath is an error, so a missing name and one that can't be
    // split end the same way.
    if (!file || splitPath(file, parts)) throw orxError(Message::BadFileName);
    return parts.baseName;
}

// ---- Making and freeing them

static void unbind(orxInstance& instance, Module& module) {
    // This reverses the order of binding in bindModule. The Globals go first, as they depend on
    // the module's types and classes.
    unbindModuleGlobals(instance, module);
    unbindModuleClasses(instance, module);
    unbindModuleLibraries(instance, module);
}

static ORX_ERROR freeModule(orxInstance& instance, std::unique_ptr<Module> module) {
    CurrentGuard current(instance);
    // Values are released while types and classes are still bound, as releasing them needs the
    // descriptions. The pointer is cleared first, so the module no longer refers to the block.
    ORX_ERROR error = freeModuleData(instance, *module, std::exchange(module->dataBlock, nullptr));
    KeptValues::ReleaseOf(instance, *module);
    module->isUnloaded = true;
    // If something still uses the types, ownership is given up here, and the last ModuleTypesUse
    // unbinds and deletes the module.
    if (module->typeUsers)
        module.release();
    else
        unbind(instance, *module);
    return error;
}

ModuleTypesUse::ModuleTypesUse(orxInstance& owner, Module& used) : instance(owner), module(&used) {
    module->typeUsers++;
}

ModuleTypesUse::~ModuleTypesUse() {
    if (!module) return;
    LoadGuard guard(instance);
    // Both conditions are needed: other uses may remain, and a module that is still loaded belongs
    // to the instance's table.
    if (--module->typeUsers || !module->isUnloaded) return;
    unbind(instance, *module);
    delete module;
}

static std::string findFile(orxInstance& instance, const char* file, std::span<const std::string> folders) {
    const std::string extension = instance.Text(Message::ModuleExtension);
    std::string found;
    if (FileSearch{extension.c_str(), folders, instance.binaryPath}.Find(&instance, file, found)) {
        constexpr size_t longestTold = 140;  // hosts are told as much of a module's name
        // For a name without a folder, 140 characters still give FileNotFound with the name as
        // text, while 141 give BadFileName. The folder isn't counted.
        if (std::string_view(file).size() > folderOf(file).size() + longestTold)
            throw orxError(Message::BadFileName);
        instance.SetErrorText(Message::FileNotFound, file);
        throw orxError(Message::FileNotFound);
    }
    return found;
}

// The slot is not compared with the handle, so this is for handles that findModule has confirmed
// or newHandle has just made.
static Module*& slotOf(orxInstance& instance, ORX_MODULE handle) {
    return instance.modules[uint32_t(handle) >> 16];
}

static ORX_MODULE newHandle(orxInstance& instance) {
    auto slot = std::find(instance.modules.begin(), instance.modules.end(), nullptr);
    // The table is not enlarged here, so its size limits the number of loaded modules.
    if (slot == instance.modules.end()) throw orxError(Message::TooManyModules);
    // Zero is left out when the generation wraps, so that a handle in slot 0 isn't 0 as a whole.
    // Slot 2 with generation 5 gives 0x00020005. The slot isn't reserved by this; bindModule fills
    // it at its end.
    if (++instance.moduleGeneration == 0) instance.moduleGeneration = 1;
    return ORX_MODULE((slot - instance.modules.begin()) << 16 | instance.moduleGeneration);
}

// Stores a text with the name of the file and advice, as hosts often show only the number.
static orxError errorInFile(orxInstance& instance, const std::string& file, orxError error) {
    // Other errors pass unchanged. For these two, a text that is already there is kept, and the
    // extension decides between the advice for a damaged module and that for a wrong kind of file.
    if (error.code != Message::FileSystemError && error.code != Message::BadModuleFormat) return error;
    FileName parts;
    splitPath(file, parts);
    const bool isModule = platform::equalNoCase(parts.extension, instance.Text(Message::ModuleExtension));
    if (error.text.empty())
        error.text = file + (isModule ? " is damaged. Compile its source, or copy it here again"
                                      : " is no compiled macro. BasicLib names one, which ends in .orb");
    instance.SetLastError(error.code, error.text.c_str());
    return error;
}

static Module& bindModule(orxInstance& instance, const char* file, const std::string& name,
                          const Module* caller) {
    CurrentGuard current(instance);
    auto module = std::make_unique<Module>();
    module->name = name;
    module->handle = newHandle(instance);
    if (caller) module->folders = caller->folders;
    try {
        module->file = findFile(instance, file, module->folders);
        const std::string folder = folderOf(module->file);
        // The module's own folder moves to the front without appearing twice: folders A, B become
        // B, A for a module found in B. Its calls are then searched there first, and
        // requireSameFile relies on the first folder being that of the module.
        std::erase(module->folders, folder);
        module->folders.insert(module->folders.begin(), folder);
        ModuleReader(instance, *module, module->file.c_str()).ReadAll();
        // This has to precede binding, which works with the indexes and sizes that are tested and
        // resolved here.
        checkModule(*module);
        bindModuleLibraries(instance, *module);
        bindModuleClasses(instance, *module);
        bindModuleMembers(instance, *module);
        // The host may have loaded another module during the search.
        if (slotOf(instance, module->handle)) module->handle = newHandle(instance);
        if (ORX_ERROR error = bindModuleGlobals(instance, *module)) throw orxError(error);
    } catch (...) {
        // The error is completed before freeModule, which takes the module and with it the file
        // name that the text needs.
        const orxError error = errorInFile(instance, module->file, caughtError());
        freeModule(instance, std::move(module));
        throw error;
    }
    // checkModule compares call references with the size of memberReferences, so it can't be
    // repeated after this.
    module->classReferences.clear();
    module->memberReferences.clear();
    // The module enters the table only when it is completely bound, so findModule doesn't return
    // one that is half made. From here on the table owns it.
    Module*& slot = slotOf(instance, module->handle);
    return *(slot = module.release());
}

// ---- Loading and unloading

static void tellHost(orxInstance& instance, ORX_CALLBACK_KIND event, ORX_MODULE module) {
    struct Guard {
        orxInstance& instance;
        ORX_MODULE previous;
        // The destructor restores the former module even if a callback throws, and so also allows
        // callbacks that load further modules.
        ~Guard() { instance.callbackModule = previous; }
    } guard{instance, std::exchange(instance.callbackModule, module)};
    runHostCallbacks(event, instance);
}

Module& findOrBindModule(orxInstance& instance, const char* file, const std::string& name,
                         const Module* caller) {
    // The search and the binding are under one guard, so that two threads asking for the same name
    // don't both bind it.
    LoadGuard guard(instance);
    Module* module = findModule(instance, name);
    return module ? *module : bindModule(instance, file, name, caller);
}

Module& loadModule(orxInstance& instance, const char* file, const std::string& name, const Module* caller) {
    LoadGuard guard(instance);
    Module& module = findOrBindModule(instance, file, name, caller);
    if (module.dataBlock) return module;
    if (!module.IsClassModule()) {
        if (ORX_ERROR error = newModuleData(instance, module, module.dataBlock)) {
            // The slot is emptied before the module is freed, so its handle finds nothing from
            // then on.
            slotOf(instance, module.handle) = nullptr;
            freeModule(instance, std::unique_ptr<Module>(&module));
            throw orxError(error);
        }
    }
    // The handle is copied because the callback may unload and free the module. The reference may
    // be used again only after findModule has confirmed the handle.
    ORX_MODULE handle = module.handle;
    tellHost(instance, ORX_CALLBACK_MODULE_LOADED, handle);
    if (!findModule(instance, handle)) throw orxError(Message::ModuleNotFound);  // unloaded by its callback
    return module;
}

// Whether a loaded module is the one that the caller finds by this name. A module that the host has loaded is
// used by all callers.
static void requireSameFile(orxInstance& instance, const char* file, const Module& caller,
                            const Module& known) {
    std::string found;
    const std::string extension = instance.Text(Message::ModuleExtension);
    // A name without a folder accepts the host's module wherever it came from. The caller itself
    // is excepted, so a module that calls another file of its own name is still compared.
    if (known.loadedByHost && &known != &caller && folderOf(file).empty()) return;
    // If no file is found, there is nothing to compare, and the loaded module is accepted.
    if (FileSearch{extension.c_str(), caller.folders, instance.binaryPath}.Find(&instance, file, found))
        return;
    auto realFolder = [](const std::string& folder) {
        return platform::realPath(nativePath(folder).value_or(folder));
    };
    const std::string wanted = folderOf(found), loaded = known.folders.front();
    // The plain comparison avoids asking the file system in the usual case. Otherwise the real
    // paths decide, so two ways of writing one folder count as the same.
    if (wanted == loaded || realFolder(wanted) == realFolder(loaded)) return;
    throw orxError(Message::FileNotFound, found + " can't be called, as another module " + known.name +
                                              " is in use. Give one of them another name");
}

ModuleUse useExternalModule(orxInstance& instance, Module& caller, uint16_t number) {
    if (number >= caller.externalModules.size()) throw orxError(Message::BadModuleFormat);
    ExternalModule& external = caller.externalModules[number];
    {
        LockGuard guard(instance.moduleLock);
        // This is the short way for repeated calls. A handle whose module has been unloaded isn't
        // found, and the module is then searched by name again.
        if (Module* known = findModule(instance, external.handle)) return ModuleUse(*known);
    }
    LoadGuard guard(instance);
    // Procedures that were found in the former module are searched again.
    for (ExternalFunction& function : caller.externalFunctions)
        if (function.externalModule == number) function.procedure = ExternalFunction::unresolved;
    const char* file = external.name.c_str();
    const std::string name = moduleNameOf(file);
    // The comparison has to come before loadModule, which takes a loaded module by its name alone
    // and wouldn't notice that the caller means another file.
    if (const Module* known = findModule(instance, name)) requireSameFile(instance, file, caller, *known);
    Module& module = loadModule(instance, file, name, &caller);
    external.handle = module.handle;
    return ModuleUse(module);
}

ORX_ERROR clearModuleData(orxInstance& instance, Module& module) {
    LoadGuard guard(instance);
    // A running module keeps its variables, and the result is still 0. After they are freed, the
    // next run gets new ones from getModuleDataBlock.
    if (module.useCount) return 0;
    return freeModuleData(instance, module, std::exchange(module.dataBlock, nullptr));
}

static ORX_ERROR unload(orxInstance& instance, Module& module) {
    // The handle is copied for the test after the callback, when the module may no longer exist.
    ORX_MODULE handle = module.handle;
    // The module is unloaded even if the host throws.
    ORX_ERROR refusal = resultOf([&] {
        tellHost(instance, ORX_CALLBACK_MODULE_UNLOADING, handle);
        return 0;
    });
    if (!findModule(instance, handle)) return refusal;  // its callback has unloaded it
    // From here the module can't be found, but it still exists for the steps below. Its callers
    // lose their handle, so their next call goes through the search by name in useExternalModule.
    slotOf(instance, handle) = nullptr;
    for (Module* other : instance.modules) {
        if (!other) continue;
        for (ExternalModule& external : other->externalModules)
            if (external.handle == handle) external.handle = ORX_NO_MODULE;
    }
    removeModuleBreakPoints(instance, module);
    ORX_ERROR error = freeModule(instance, std::unique_ptr<Module>(&module));
    // An error from the host's callback takes precedence over one from releasing the variables.
    return refusal ? refusal : error;
}

// Whether a module can be unloaded: neither the host has loaded it, nor is it running, nor can such a module
// call it.
static Module* findUnneeded(orxInstance& instance) {
    std::vector<Module*> needed;
    auto isNeeded = [&needed](Module* module) {
        return std::find(needed.begin(), needed.end(), module) != needed.end();
    };
    for (Module* module : instance.modules)
        if (module && (module->loadedByHost || module->useCount)) needed.push_back(module);
    // The list grows during the loop, hence the index instead of iterators. If the host loaded A,
    // A calls B and B calls C, the list becomes A, B, C, and another module D is returned. Two
    // idle modules that only call each other are not kept by that.
    for (size_t i = 0; i < needed.size(); i++) {
        for (const ExternalModule& external : needed[i]->externalModules) {
            Module* called = findModule(instance, external.handle);
            if (called && !isNeeded(called)) needed.push_back(called);
        }
    }
    auto found = std::find_if(instance.modules.begin(), instance.modules.end(),
                              [&](Module* module) { return module && !isNeeded(module); });
    return found == instance.modules.end() ? nullptr : *found;
}

ORX_ERROR unloadModule(orxInstance& instance, Module& module) {
    LoadGuard guard(instance);
    if (module.useCount) return Message::ModuleIsRunning;
    // The search below starts anew after each unloading, as that changes the table and a callback
    // may change it further. Errors of those modules are dropped; the caller gets the one of the
    // module it named.
    ORX_ERROR error = unload(instance, module);
    while (Module* unneeded = findUnneeded(instance)) unload(instance, *unneeded);
    return error;
}

static ORX_ERROR freeAllModules(orxInstance& instance) {
    // At the end of the instance, modules are freed without telling the host and whatever their
    // count of uses. The slot is cleared before its module is freed.
    for (Module*& module : instance.modules)
        if (module) freeModule(instance, std::unique_ptr<Module>(std::exchange(module, nullptr)));
    return 0;
}
static const InstanceStep stopModules(InstanceMoment::StopModules, freeAllModules);

// ---- Code

PreparedCode& getProcCode(orxInstance& instance, Module& module, uint16_t procedure) {
    if (procedure >= module.procedures.size()) throw orxError(noProcedure);
    LockGuard guard(instance.moduleLock);
    ModuleProcedure& entry = module.procedures[procedure];
    // Code is prepared on the first request, under the lock, so that threads share one result.
    // After an error the entry stays empty, and the next request tries again.
    if (!entry.prepared) {
        try {
            // The frame has to be checked before the code is prepared, as checkModule passed over
            // the variables in it.
            checkFrame(module, procedure);
            entry.prepared = std::make_shared<PreparedCode>(instance, module, procedure);
        } catch (const orxError& error) {
            throw errorInFile(instance, module.file, error);
        }
        // This is done once for newly prepared code, so that breakpoints set before the first
        // request take effect in it too.
        applyBreakPoints(instance, module, procedure);
    }
    return *entry.prepared;
}
