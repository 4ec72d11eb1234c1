/*
 * Host calls that create, read and free the Globals of an instance. Those that change the table
 * hold four locks through GlobalsGuard, while reading one takes the table's lock alone. Freeing
 * one Global or all of them is refused with 1 while they are in use; OrxFreeMacroGlobals makes no
 * such check here and leaves the choice to FreeAll(false).
 */
#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "core/symbols/registration.h"
#include "core/symbols/shared_globals.h"

static constexpr ORX_ERROR isInUse = 1;

namespace {

// An object that goes with a Global may load modules.
class GlobalsGuard {
public:
    explicit GlobalsGuard(orxInstance& instance)
        : values(instance.globalsLock),
          names(instance.namesLock),
          modules(instance.moduleLock),
          table(instance.globalTableLock) {}

private:
    // The order of this line, not that of the initialiser list, is the order of locking; release
    // runs backwards. Code that takes several of these locks has to keep to it, or two threads can
    // block each other.
    LockGuard values, names, modules, table;
};

}  // namespace

ORX_ERROR OrxCreateGlobalEx(orxInstance* instance, const char* name, ORX_DATATYPE type, void* value,
                            uint16_t flags) {
    try {
        checkName(name);
        GlobalsGuard guard(*instance);
        instance->globals->SetFromHost(name, type, value, flags);
        return 0;
    } catch (const orxError& error) {
        // The guard is already gone here, so the locks are free. An error without text comes back
        // as its code alone.
        if (!error.text.empty()) instance->SetLastError(error.code, error.text.c_str());
        return error.code;
    }
}

ORX_ERROR OrxCreateGlobal(orxInstance* instance, const char* name, ORX_DATATYPE type, void* value,
                          int16_t constant) {
    // Any non-zero `constant`, such as -1, becomes the flag 1.
    return OrxCreateGlobalEx(instance, name, type, value, constant != 0);
}

ORX_ERROR OrxGetGlobal(orxInstance* instance, const char* name, ORX_VAR_INFO* info, uint16_t size) {
    // Checked before anything is written, as a caller with another layout of the structure would
    // get wrong fields.
    if (size != sizeof *info) return Message::BadVariableInfoSize;
    LockGuard guard(instance->globalTableLock);
    const SharedGlobal* global = name ? instance->globals->Find(name) : nullptr;
    if (!global) return Message::VariableNotFound;
    *info = {};
    copyText(global->name, info->name, sizeof info->name);
    info->value = global->value;
    info->type = global->type;
    info->scope = ORX_SCOPE_GLOBAL;
    return 0;
}

ORX_ERROR OrxFreeGlobal(orxInstance* instance, const char* name) {
    GlobalsGuard guard(*instance);
    SharedGlobal* global = name ? instance->globals->Find(name) : nullptr;
    if (!global) return Message::VariableNotFound;
    if (global->users) return isInUse;
    instance->globals->Free(*global);
    return 0;
}

ORX_ERROR OrxFreeAllGlobals(orxInstance* instance) {
    GlobalsGuard guard(*instance);
    SharedGlobals& globals = *instance->globals;
    if (globals.AreInUse()) return isInUse;
    globals.FreeAll();
    return 0;
}

ORX_ERROR OrxFreeMacroGlobals(orxInstance* instance) {
    GlobalsGuard guard(*instance);
    instance->globals->FreeAll(false);
    return 0;
}
