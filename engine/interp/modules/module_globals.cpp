#include "interp/modules/module_globals.h"

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/symbols/shared_globals.h"
#include "interp/modules/data_types.h"

static std::string_view constantOf(const orxModule& module, const orxModuleGlobal& global) {
    constexpr uint16_t isConstant = 0x20;
    if (!(global.variable.flags & isConstant) || global.size == 0) return {};
    const uint8_t* bytes = module.constantData.At(global.variable.constantOffset, global.size);
    if (!bytes) throw orxError(Message::BadModuleFormat);
    return {reinterpret_cast<const char*>(bytes), global.size};
}

ORX_ERROR BindModuleGlobals(orxInstance& instance, orxModule& module) {
    orxLockGuard guard(instance.globalTableLock);
    orxDataTypes types = orxTypesOf(module);
    auto declarationOf = [&](const orxModuleGlobal& global) {
        return orxGlobalDeclaration{global.name, global.variable, global.signature,
                                    global.size, types,           constantOf(module, global)};
    };
    try {
        // None is made unless all fit.
        for (const orxModuleGlobal& global : module.globals) instance.globals->Check(declarationOf(global));
        for (orxModuleGlobal& global : module.globals)
            global.storage = instance.globals->Declare(declarationOf(global)).value;
        return 0;
    } catch (const orxError& error) {
        UnbindModuleGlobals(instance, module);
        if (!error.text.empty()) instance.SetLastError(error.code, error.text.c_str());
        return error.code;
    }
}

void UnbindModuleGlobals(orxInstance& instance, orxModule& module) {
    orxLockGuard guard(instance.globalTableLock);
    for (orxModuleGlobal& global : module.globals) {
        if (!global.storage) continue;
        instance.globals->Release(global.name);
        global.storage = nullptr;
    }
}
