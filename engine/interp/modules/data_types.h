#pragma once

#include "core/values/typed_data.h"
#include "interp/modules/module.h"

// For the walks over data that this module declares.
inline orxDataTypes orxTypesOf(const orxModule& module) {
    return {module.handle, &module.userTypes, &module.typeHandleMap};
}
