#pragma once

#include <vector>

#include "core/orx.h"

class Module;

// The breakpoints of an instance, by the numbers that the host gives them.
class InstanceBreakpoints {
public:
    static constexpr int capacity = 100;

    struct Entry {
        Module* module = nullptr;  // null: not in use
        uint16_t procedure = 0;
        uint16_t statement = 0;  // offset in the procedure's p-code
        ORX_BREAKPOINT place{};
    };

    std::vector<Entry> entries;  // up to the highest number in use
};

// Sets the breakpoints of a procedure whose code has just been read.
void applyBreakPoints(orxInstance& instance, Module& module, uint16_t procedure);
bool moduleHasBreakPoints(orxInstance& instance, const Module& module);
// Removes the breakpoints of a module that is unloaded.
void removeModuleBreakPoints(orxInstance& instance, const Module& module);
