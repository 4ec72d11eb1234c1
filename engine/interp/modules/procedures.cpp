/*
 * Lets hosts look up, describe and list modules and their procedures. Functions that read a module
 * hold the instance's moduleLock from the search for it until the results are copied out, and no
 * pointer to a module outlives the lock. Enumerators therefore keep a handle or a position. An
 * enumeration gives one entry per call until EnumerationCompleted, and the host ends it with the
 * matching function, which deletes the enumerator.
 */
#include "interp/modules/procedures.h"

#include <algorithm>
#include <cstring>

#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "interp/modules/module.h"
#include "interp/modules/module_manager.h"
#include "platform/letter_case.h"

// Functions for hosts about modules and their procedures.

int findProcedure(const orxInstance& instance, const Module& module, std::string_view name) {
    // Takes no lock itself; OrxFindProc holds moduleLock around it. If several names match, the
    // first one counts.
    bool isExact = instance.HasFlag(ORX_INSTANCE_CASE);
    auto found = std::ranges::find_if(module.procedures, [&](const ModuleProcedure& procedure) {
        return isExact ? procedure.name == name : platform::equalNoCase(procedure.name, name);
    });
    return found == module.procedures.end() ? noProcedure : int(found - module.procedures.begin());
}

// Holds moduleLock while work runs. Loading and unloading take the same lock, so the procedure
// stays valid until work returns. Work has to copy what the host gets, not refer to it.
template <typename Work>
static ORX_ERROR withProcedure(orxInstance* instance, ORX_MODULE handle, uint16_t number, Work&& work,
                               ORX_ERROR moduleError = Message::ModuleNotFound) {
    LockGuard guard(instance->moduleLock);
    const Module* module = findModule(*instance, handle);
    if (!module) return moduleError;
    if (number >= module->procedures.size()) return Message::ProcedureNotFound;
    return work(module->procedures[number]);
}

static void describe(ORX_PROC_INFO& info, ORX_MODULE module, uint16_t number,
                     const ModuleProcedure& procedure) {
    info.module = module;
    info.index = number;
    info.flags = procedure.flags;
    copyText(procedure.name, info.name, sizeof info.name);
    info.firstLine = procedure.firstLine;
    info.lastLine = procedure.lastLine;
}

// ---- Procedures

ORX_ERROR OrxFindProc(orxInstance* instance, ORX_MODULE handle, const char* name, uint16_t* procedure) {
    LockGuard guard(instance->moduleLock);
    const Module* module = findModule(*instance, handle);
    if (!module) return Message::ModuleNotFound;
    int found = findProcedure(*instance, *module, name);
    // Tested before the cast, which would turn -1 into 65535, a number that looks valid.
    if (found == noProcedure) return Message::ProcedureNotFound;
    *procedure = uint16_t(found);
    return 0;
}

ORX_ERROR OrxGetProcName(orxInstance* instance, ORX_MODULE module, uint16_t procedure, char name[141]) {
    return withProcedure(instance, module, procedure, [&](const ModuleProcedure& found) {
        copyText(found.name, name, 141);
        return ORX_ERROR{0};
    });
}

ORX_ERROR OrxGetProcLine(orxInstance* instance, ORX_MODULE module, uint16_t procedure, uint16_t* line) {
    return withProcedure(instance, module, procedure, [&](const ModuleProcedure& found) {
        *line = found.firstLine;
        return ORX_ERROR{0};
    });
}

ORX_ERROR OrxGetProcInfo(orxInstance* instance, ORX_MODULE module, uint16_t procedure, ORX_PROC_INFO* info,
                         uint16_t size) {
    if (size != sizeof *info) return Message::BadProcedureInfoSize;
    return withProcedure(instance, module, procedure, [&](const ModuleProcedure& found) {
        describe(*info, module, procedure, found);
        return ORX_ERROR{0};
    });
}

ORX_ERROR OrxGetParameterNames(orxInstance* instance, ORX_MODULE module, uint16_t procedure, char* buffer,
                               uint16_t size) {
    auto copyNames = [&](const ModuleProcedure& found) {
        // Without parameters nothing is written, not even the final zero.
        if (found.parameterNames.empty()) return ORX_ERROR{0};
        std::string packed;
        for (const std::string& name : found.parameterNames) packed.append(name).push_back('\0');
        // The second zero ends the list: x and count take 2 + 6 + 1 = 9 bytes. The size is tested
        // for the whole list, so the buffer is never filled in part.
        packed.push_back('\0');
        if (packed.size() > size) return Message::BufferTooSmall;
        std::memcpy(buffer, packed.data(), packed.size());
        return ORX_ERROR{0};
    };
    return withProcedure(instance, module, procedure, copyNames, Message::InvalidModuleHandle);
}

int16_t OrxGetProcPrototype(orxInstance* instance, ORX_MODULE handle, uint16_t procedure, ORX_DATATYPE* types,
                            uint16_t count) {
    // withProcedure takes this lock a second time, so it must be reentrant. Holding it throughout
    // makes both searches find the same module. The captured pointer may be null, but then
    // withProcedure fails for the same handle, and copyTypes doesn't run.
    LockGuard guard(instance->moduleLock);
    auto copyTypes = [&, module = findModule(*instance, handle)](const ModuleProcedure& found) {
        // The result type comes before those of the parameters, so 3 parameters need a count of at
        // least 4.
        if (count <= found.parameterTypes.size()) return Message::TypeArrayTooSmall;
        *types++ = module->TypeForHost(found.resultType);
        for (ORX_DATATYPE type : found.parameterTypes) *types++ = module->TypeForHost(type);
        return ORX_ERROR(found.parameterTypes.size());
    };
    return withProcedure(instance, handle, procedure, copyTypes, Message::InvalidModuleHandle);
}

// ---- Enumerations

class orxProcEnumerator {
public:
    orxInstance* instance;
    ORX_MODULE handle;
    uint16_t next = 0;
};

ORX_ERROR OrxBeginEnumProc(orxInstance* instance, ORX_MODULE module, orxProcEnumerator** enumerator) {
    LockGuard guard(instance->moduleLock);
    if (!findModule(*instance, module)) return Message::InvalidModuleHandle;
    *enumerator = new orxProcEnumerator{instance, module};
    return 0;
}

ORX_ERROR OrxGetNextProc(orxProcEnumerator* enumerator, ORX_PROC_INFO* info, uint16_t size) {
    if (size != sizeof *info) return Message::BadProcedureInfoSize;
    LockGuard guard(enumerator->instance->moduleLock);
    const Module* module = findModule(*enumerator->instance, enumerator->handle);
    if (!module) return Message::InvalidModuleHandle;
    // The position stays at the end, so a further call reports the end again.
    if (enumerator->next >= module->procedures.size()) return Message::EnumerationCompleted;
    describe(*info, enumerator->handle, enumerator->next, module->procedures[enumerator->next]);
    enumerator->next++;
    return 0;
}

ORX_ERROR OrxEndEnumProc(orxProcEnumerator* enumerator) {
    delete enumerator;
    return 0;
}

class orxModuleEnumerator {
public:
    orxInstance* instance;
    // A position in the instance's table of modules, not a handle.
    size_t next = 0;
};

ORX_ERROR OrxBeginEnumModule(orxInstance* instance, orxModuleEnumerator** enumerator) {
    *enumerator = new orxModuleEnumerator{instance};
    return 0;
}

ORX_ERROR OrxGetNextModule(orxModuleEnumerator* enumerator, ORX_MODULE_INFO* info, uint16_t size) {
    if (size != sizeof *info) return Message::BadModuleInfoSize;
    LockGuard guard(enumerator->instance->moduleLock);
    // The table may have empty places, which are passed over. A module that enters a place already
    // passed isn't reported.
    const auto& modules = enumerator->instance->modules;
    while (enumerator->next < modules.size() && !modules[enumerator->next]) enumerator->next++;
    if (enumerator->next == modules.size()) return Message::EnumerationCompleted;
    const Module& module = *modules[enumerator->next++];
    copyText(module.name, info->name, sizeof info->name);
    // Set while a module has variables but no memory for them yet. With a dataSize of 0, nothing
    // is pending.
    info->dataPending = module.dataSize && !module.dataBlock;
    info->module = module.handle;
    return 0;
}

ORX_ERROR OrxEndEnumModule(orxModuleEnumerator* enumerator) {
    delete enumerator;
    return 0;
}
