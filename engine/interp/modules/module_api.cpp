#include "core/errors/error.h"
#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "interp/modules/module.h"
#include "interp/modules/module_manager.h"

// The functions of the public header that load, find and unload modules.

ORX_ERROR OrxLoad(orxInstance* instance, const char* file, ORX_MODULE* module) {
    return orxResultOf([&] {
        std::string name = orxModuleNameOf(file);
        orxLoadGuard guard(*instance);
        orxModule& loaded = orxLoadModule(*instance, file, name);
        loaded.loadedByHost = true;
        *module = loaded.handle;
        return 0;
    });
}

ORX_ERROR OrxUnload(orxInstance* instance, ORX_MODULE module) {
    return orxResultOf([&] {
        orxLoadGuard guard(*instance);
        orxModule* loaded = orxFindModule(*instance, module);
        return loaded ? orxUnloadModule(*instance, *loaded) : Message::ModuleNotFound;
    });
}

ORX_ERROR OrxUnloadByName(orxInstance* instance, const char* file) {
    return orxResultOf([&] {
        std::string name = orxModuleNameOf(file);
        orxLoadGuard guard(*instance);
        orxModule* loaded = orxFindModule(*instance, name);
        return loaded ? orxUnloadModule(*instance, *loaded) : ORX_ERROR{0};
    });
}

ORX_ERROR OrxFindModule(orxInstance* instance, const char* name, ORX_MODULE* module) {
    orxLockGuard guard(instance->moduleLock);
    const orxModule* found = name ? orxFindModule(*instance, std::string_view(name)) : nullptr;
    if (!found) return Message::ModuleNotFound;
    *module = found->handle;
    return 0;
}

ORX_ERROR OrxGetModuleName(orxInstance* instance, ORX_MODULE module, char name[141]) {
    orxLockGuard guard(instance->moduleLock);
    const orxModule* found = orxFindModule(*instance, module);
    if (!found) return Message::ModuleNotFound;
    orxCopyText(found->name, name, 141);
    return 0;
}
