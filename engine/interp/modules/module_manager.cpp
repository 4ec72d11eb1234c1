#include "interp/modules/module_manager.h"

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "interp/code/prepared_code.h"
#include "interp/debug/breakpoints.h"
#include "interp/modules/module.h"

static constexpr ORX_ERROR cannotReloadCode = -1085;

orxModule* orxFindModule(orxInstance& instance, ORX_MODULE handle) {
    uint32_t slot = uint32_t(handle) >> 16;
    orxModule* module = slot < instance.modules.size() ? instance.modules[slot] : nullptr;
    return module && module->handle == handle ? module : nullptr;
}

ORX_ERROR orxGetProcCode(orxInstance& instance, orxModule& module, uint16_t procedure) {
    if (procedure >= module.procedures.size()) return -1017;
    orxLockGuard guard(instance.moduleLock);
    orxModuleProcedure& entry = module.procedures[procedure];
    if (entry.prepared) return 0;
    if (entry.code.empty()) return cannotReloadCode;
    return orxResultOf([&] {
        entry.prepared = std::make_shared<orxPreparedCode>(instance, module, procedure);
        orxApplyBreakPoints(instance, module, procedure);
        return ORX_ERROR{0};
    });
}
