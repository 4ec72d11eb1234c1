#include "core/errors/error.h"
#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "interp/modules/module.h"
#include "interp/modules/module_manager.h"

// The functions of the public header that load, find and unload modules, and list them.

static constexpr ORX_ERROR noModule = -1016;
static constexpr ORX_ERROR badInfoSize = -1054;

ORX_ERROR OrxLoad(orxInstance* instance, const char* file, ORX_MODULE* module) {
    return orxResultOf([&] {
        std::string name = orxModuleNameOf(file);
        orxLockGuard guard(instance->moduleLock);
        orxModule& loaded = orxLoadModule(*instance, file, name);
        loaded.loadedByHost = true;
        *module = loaded.handle;
        return 0;
    });
}

ORX_ERROR OrxUnload(orxInstance* instance, ORX_MODULE module) {
    return orxResultOf([&] {
        orxLockGuard guard(instance->moduleLock);
        orxModule* loaded = orxFindModule(*instance, module);
        return loaded ? orxUnloadModule(*instance, *loaded) : noModule;
    });
}

ORX_ERROR OrxUnloadByName(orxInstance* instance, const char* file) {
    return orxResultOf([&] {
        std::string name = orxModuleNameOf(file);
        orxLockGuard guard(instance->moduleLock);
        orxModule* loaded = orxFindModule(*instance, name);
        return loaded ? orxUnloadModule(*instance, *loaded) : ORX_ERROR{0};
    });
}

ORX_ERROR OrxFindModule(orxInstance* instance, const char* name, ORX_MODULE* module) {
    const orxModule* found = name ? orxFindModule(*instance, std::string_view(name)) : nullptr;
    if (!found) return noModule;
    *module = found->handle;
    return 0;
}

ORX_ERROR OrxGetModuleName(orxInstance* instance, ORX_MODULE module, char name[141]) {
    const orxModule* found = orxFindModule(*instance, module);
    if (!found) return noModule;
    orxCopyText(found->name, name, 141);
    return 0;
}

// ---- Listing the modules

class orxModuleEnumerator {
public:
    explicit orxModuleEnumerator(orxInstance& owner) : instance(owner) {}

    ORX_ERROR Next(ORX_MODULE_INFO& info) {
        while (slot < instance.modules.size()) {
            const orxModule* module = instance.modules[slot++];
            if (!module) continue;
            orxCopyText(module->name, info.name, sizeof info.name);
            info.dataPending = module->dataSize && !module->dataBlock;
            info.module = module->handle;
            return 0;
        }
        return ORX_ENUM_END;
    }

private:
    orxInstance& instance;
    size_t slot = 0;
};

ORX_ERROR OrxBeginEnumModule(orxInstance* instance, orxModuleEnumerator** enumerator) {
    return orxResultOf([&] {
        *enumerator = new orxModuleEnumerator(*instance);
        return 0;
    });
}

ORX_ERROR OrxGetNextModule(orxModuleEnumerator* enumerator, ORX_MODULE_INFO* info, uint16_t size) {
    return size == sizeof *info ? enumerator->Next(*info) : badInfoSize;
}

ORX_ERROR OrxEndEnumModule(orxModuleEnumerator* enumerator) {
    delete enumerator;
    return 0;
}
