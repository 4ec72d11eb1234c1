#pragma once

#include <span>
#include <vector>

#include "orx_class.h"

// A type of object that scripts can use. Compiled scripts know a member by its place in this list, so new
// ones go to the end and none is ever moved.
struct ScriptType {
    const char* name;
    std::vector<OrxRow> (*members)();
    ORX_DATATYPE (*registerObjects)(orxInstance*);
};

std::span<const ScriptType> scriptTypes();

// Registers everything that scripts see of the application: the types with their members, the global objects
// and the constants.
ORX_ERROR registerScriptTypes(orxInstance* engine);
// The global objects alone, which an engine can be without for a while.
ORX_ERROR shareObjects(orxInstance* engine);
void withdrawObjects(orxInstance* engine);
