#pragma once

#include <string_view>

#include "core/orx.h"

class Module;

inline constexpr int noProcedure = -1;

// The number of a module's procedure by its name, in the instance's letter case.
int findProcedure(const orxInstance& instance, const Module& module, std::string_view name);
