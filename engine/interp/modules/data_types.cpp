#include "interp/modules/data_types.h"

#include "core/instance/instance.h"
#include "core/symbols/shared_globals.h"
#include "interp/modules/module_manager.h"

orxDataTypes orxTypesOf(orxInstance& instance, const ORX_ARRAY_BLOCK& array) {
    if (array.module == ORX_NO_MODULE) return instance.globals->Types();
    const orxModule* module = orxFindModule(instance, array.module);
    return module ? orxTypesOf(*module) : orxDataTypes{};
}
