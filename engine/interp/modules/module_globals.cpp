/*
 * Connects the Globals that a module declares with the storage that modules of an instance share
 * by name. Binding first checks every declaration and then creates or joins them; storing the
 * address in the module marks a global as held. Unbinding goes by that mark, so it also serves to
 * undo a binding that failed halfway.
 */
#include "interp/modules/module_globals.h"

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/symbols/shared_globals.h"
#include "interp/modules/data_types.h"

static std::string_view constantOf(const Module& module, const ModuleGlobal& global) {
    constexpr uint16_t isConstant = 0x20;
    if (!(global.variable.flags & isConstant) || global.size == 0) return {};
    // The size was not compared with the constant data by checkModule, so the range is tested
    // here. An empty text needs no place there.
    const uint8_t* bytes = module.constantData.At(global.variable.constantOffset, global.size);
    if (!bytes) throw orxError(Message::BadModuleFormat);
    return {reinterpret_cast<const char*>(bytes), global.size};
}

ORX_ERROR bindModuleGlobals(orxInstance& instance, Module& module) {
    LockGuard guard(instance.globalTableLock);
    DataTypes types = typesOf(module);
    auto declarationOf = [&](const ModuleGlobal& global) {
        return GlobalDeclaration{global.name, global.variable, global.signature,
                                 global.size, types,           constantOf(module, global)};
    };
    try {
        // All are checked before the first one is created.
        for (const ModuleGlobal& global : module.globals) instance.globals->Check(declarationOf(global));
        for (ModuleGlobal& global : module.globals)
            global.storage = instance.globals->Declare(declarationOf(global)).value;
        return 0;
    } catch (const orxError& error) {
        // The guard above is still held, and unbindModuleGlobals takes globalTableLock once more,
        // so the lock has to allow this within one thread.
        unbindModuleGlobals(instance, module);
        if (!error.text.empty()) instance.SetLastError(error.code, error.text.c_str());
        return error.code;
    }
}

void unbindModuleGlobals(orxInstance& instance, Module& module) {
    LockGuard guard(instance.globalTableLock);
    for (ModuleGlobal& global : module.globals) {
        // Null means that this module holds no share in the global. Clearing the address after the
        // release keeps a second unbinding from releasing it twice.
        if (!global.storage) continue;
        instance.globals->Release(global.name);
        global.storage = nullptr;
    }
}
