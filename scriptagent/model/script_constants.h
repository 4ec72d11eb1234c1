#pragma once

#include <cstdint>
#include <span>

#include "orx.h"

// A Long that scripts know by name.
struct ScriptConstant {
    const char* name;
    std::int32_t value;
};

// Scripts may still declare names of their own like them.
ORX_ERROR registerConstants(orxInstance* engine, std::span<const ScriptConstant> constants);
