#pragma once

#include <span>
#include <vector>

#include "orx_class.h"

// A type of script object. Compiled scripts refer to members by their places in this list, so new ones are
// appended, and none is moved.
struct ScriptType {
    const char* name;
    std::vector<OrxRow> (*members)();
    ORX_DATATYPE (*registerObjects)(orxInstance*);
};

std::span<const ScriptType> scriptTypes();

// Registers the types with their members, the global objects and the constants.
ORX_ERROR registerScriptTypes(orxInstance* engine);
// Adds and removes the global objects alone.
ORX_ERROR shareObjects(orxInstance* engine);
void withdrawObjects(orxInstance* engine);
