#pragma once

#include <cstdint>
#include <span>

#include "orx.h"

// A named constant of type Long.
struct ScriptConstant {
    const char* name;
    std::int32_t value;
};

// Scripts can declare the same names themselves.
ORX_ERROR registerConstants(orxInstance* engine, std::span<const ScriptConstant> constants);
