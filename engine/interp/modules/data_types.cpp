#include "interp/modules/data_types.h"

#include "core/instance/instance.h"
#include "core/symbols/shared_globals.h"
#include "interp/modules/module_manager.h"

DataTypes typesOf(orxInstance& instance, const ORX_ARRAY_BLOCK& array) {
    if (array.module == ORX_NO_MODULE) return instance.globals->Types();
    const Module* module = findModule(instance, array.module);
    return module ? typesOf(*module) : DataTypes{};
}
