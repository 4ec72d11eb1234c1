#pragma once

#include "core/values/typed_data.h"
#include "interp/modules/module.h"

// The types for data that this module declares.
inline DataTypes typesOf(const Module& module) {
    return {module.handle, &module.userTypes, &module.typeHandleMap};
}

// The types for the elements of an array.
DataTypes typesOf(orxInstance& instance, const ORX_ARRAY_BLOCK& array);
