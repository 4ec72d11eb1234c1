#pragma once

#include <span>
#include <vector>

#include "orx_class.h"

// A type of object that scripts can use.
struct ScriptType {
    const char* name;
    std::vector<OrxRow> (*members)();
    ORX_DATATYPE (*registerObjects)(orxInstance*);
};

std::span<const ScriptType> scriptTypes();

// Registers everything that scripts see of the application: the types with their members, the global objects
// and the constants.
ORX_ERROR registerScriptTypes(orxInstance* engine);
