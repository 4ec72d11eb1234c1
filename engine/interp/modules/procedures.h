#pragma once

#include <string_view>

#include "core/orx.h"

class orxModule;

inline constexpr int orxNoProcedure = -1;

// The number of a module's procedure by its name, in the instance's letter case.
int orxFindProcedure(const orxInstance& instance, const orxModule& module, std::string_view name);
