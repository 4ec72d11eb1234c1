#include "core/errors/error.h"
#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "interp/modules/module.h"
#include "interp/modules/module_manager.h"

// The functions of the public header that load, find and unload modules.

ORX_ERROR OrxLoad(orxInstance* instance, const char* file, ORX_MODULE* module) {
    return resultOf([&] {
        std::string name = moduleNameOf(file);
        LoadGuard guard(*instance);
        Module& loaded = loadModule(*instance, file, name);
        loaded.loadedByHost = true;
        *module = loaded.handle;
        return 0;
    });
}

ORX_ERROR OrxUnload(orxInstance* instance, ORX_MODULE module) {
    return resultOf([&] {
        LoadGuard guard(*instance);
        Module* loaded = findModule(*instance, module);
        return loaded ? unloadModule(*instance, *loaded) : Message::ModuleNotFound;
    });
}

ORX_ERROR OrxUnloadByName(orxInstance* instance, const char* file) {
    return resultOf([&] {
        std::string name = moduleNameOf(file);
        LoadGuard guard(*instance);
        Module* loaded = findModule(*instance, name);
        return loaded ? unloadModule(*instance, *loaded) : ORX_ERROR{0};
    });
}

ORX_ERROR OrxFindModule(orxInstance* instance, const char* name, ORX_MODULE* module) {
    LockGuard guard(instance->moduleLock);
    const Module* found = name ? findModule(*instance, std::string_view(name)) : nullptr;
    if (!found) return Message::ModuleNotFound;
    *module = found->handle;
    return 0;
}

ORX_ERROR OrxGetModuleName(orxInstance* instance, ORX_MODULE module, char name[141]) {
    LockGuard guard(instance->moduleLock);
    const Module* found = findModule(*instance, module);
    if (!found) return Message::ModuleNotFound;
    copyText(found->name, name, 141);
    return 0;
}
