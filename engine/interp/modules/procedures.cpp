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

// What hosts ask about modules and their procedures.

int orxFindProcedure(const orxInstance& instance, const orxModule& module, std::string_view name) {
    bool isExact = instance.HasFlag(ORX_INSTANCE_CASE);
    auto found = std::ranges::find_if(module.procedures, [&](const orxModuleProcedure& procedure) {
        return isExact ? procedure.name == name : platform::equalNoCase(procedure.name, name);
    });
    return found == module.procedures.end() ? orxNoProcedure : int(found - module.procedures.begin());
}

template <typename Work>
static ORX_ERROR withProcedure(orxInstance* instance, ORX_MODULE handle, uint16_t number, Work&& work,
                               ORX_ERROR moduleError = Message::ModuleNotFound) {
    orxLockGuard guard(instance->moduleLock);
    const orxModule* module = orxFindModule(*instance, handle);
    if (!module) return moduleError;
    if (number >= module->procedures.size()) return Message::ProcedureNotFound;
    return work(module->procedures[number]);
}

static void describe(ORX_PROC_INFO& info, ORX_MODULE module, uint16_t number,
                     const orxModuleProcedure& procedure) {
    info.module = module;
    info.index = number;
    info.flags = procedure.flags;
    orxCopyText(procedure.name, info.name, sizeof info.name);
    info.firstLine = procedure.firstLine;
    info.lastLine = procedure.lastLine;
}

// ---- Procedures

ORX_ERROR OrxFindProc(orxInstance* instance, ORX_MODULE handle, const char* name, uint16_t* procedure) {
    orxLockGuard guard(instance->moduleLock);
    const orxModule* module = orxFindModule(*instance, handle);
    if (!module) return Message::ModuleNotFound;
    int found = orxFindProcedure(*instance, *module, name);
    if (found == orxNoProcedure) return Message::ProcedureNotFound;
    *procedure = uint16_t(found);
    return 0;
}

ORX_ERROR OrxGetProcName(orxInstance* instance, ORX_MODULE module, uint16_t procedure, char name[141]) {
    return withProcedure(instance, module, procedure, [&](const orxModuleProcedure& found) {
        orxCopyText(found.name, name, 141);
        return ORX_ERROR{0};
    });
}

ORX_ERROR OrxGetProcLine(orxInstance* instance, ORX_MODULE module, uint16_t procedure, uint16_t* line) {
    return withProcedure(instance, module, procedure, [&](const orxModuleProcedure& found) {
        *line = found.firstLine;
        return ORX_ERROR{0};
    });
}

ORX_ERROR OrxGetProcInfo(orxInstance* instance, ORX_MODULE module, uint16_t procedure, ORX_PROC_INFO* info,
                         uint16_t size) {
    if (size != sizeof *info) return Message::BadProcedureInfoSize;
    return withProcedure(instance, module, procedure, [&](const orxModuleProcedure& found) {
        describe(*info, module, procedure, found);
        return ORX_ERROR{0};
    });
}

ORX_ERROR OrxGetParameterNames(orxInstance* instance, ORX_MODULE module, uint16_t procedure, char* buffer,
                               uint16_t size) {
    auto copyNames = [&](const orxModuleProcedure& found) {
        if (found.parameterNames.empty()) return ORX_ERROR{0};
        std::string packed;
        for (const std::string& name : found.parameterNames) packed.append(name).push_back('\0');
        packed.push_back('\0');
        if (packed.size() > size) return Message::BufferTooSmall;
        std::memcpy(buffer, packed.data(), packed.size());
        return ORX_ERROR{0};
    };
    return withProcedure(instance, module, procedure, copyNames, Message::InvalidModuleHandle);
}

int16_t OrxGetProcPrototype(orxInstance* instance, ORX_MODULE handle, uint16_t procedure, ORX_DATATYPE* types,
                            uint16_t count) {
    orxLockGuard guard(instance->moduleLock);
    auto copyTypes = [&, module = orxFindModule(*instance, handle)](const orxModuleProcedure& found) {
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
    orxLockGuard guard(instance->moduleLock);
    if (!orxFindModule(*instance, module)) return Message::InvalidModuleHandle;
    *enumerator = new orxProcEnumerator{instance, module};
    return 0;
}

ORX_ERROR OrxGetNextProc(orxProcEnumerator* enumerator, ORX_PROC_INFO* info, uint16_t size) {
    if (size != sizeof *info) return Message::BadProcedureInfoSize;
    orxLockGuard guard(enumerator->instance->moduleLock);
    const orxModule* module = orxFindModule(*enumerator->instance, enumerator->handle);
    if (!module) return Message::InvalidModuleHandle;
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
    size_t next = 0;
};

ORX_ERROR OrxBeginEnumModule(orxInstance* instance, orxModuleEnumerator** enumerator) {
    *enumerator = new orxModuleEnumerator{instance};
    return 0;
}

ORX_ERROR OrxGetNextModule(orxModuleEnumerator* enumerator, ORX_MODULE_INFO* info, uint16_t size) {
    if (size != sizeof *info) return Message::BadModuleInfoSize;
    orxLockGuard guard(enumerator->instance->moduleLock);
    const auto& modules = enumerator->instance->modules;
    while (enumerator->next < modules.size() && !modules[enumerator->next]) enumerator->next++;
    if (enumerator->next == modules.size()) return Message::EnumerationCompleted;
    const orxModule& module = *modules[enumerator->next++];
    orxCopyText(module.name, info->name, sizeof info->name);
    info->dataPending = module.dataSize && !module.dataBlock;
    info->module = module.handle;
    return 0;
}

ORX_ERROR OrxEndEnumModule(orxModuleEnumerator* enumerator) {
    delete enumerator;
    return 0;
}
