#pragma once

#include <atomic>
#include <memory>
#include <vector>

#include "core/orx.h"

class Interpreter;
class Module;

// Delays the release of objects and array elements that running code may still use, as working stacks have no
// counted references. Before a value is released, the stacks of all runs are searched for it, and a run that
// has it keeps it until its statement has ended. A run that is working on another thread can't be searched,
// so it keeps every array. It has counted references to objects, except those that it read while there was no
// other thread.
struct KeptValue {
    bool IsArray() const { return !object; }
    bool IsIn(uint32_t cell) const;  // its address, or that of one of an array's elements

    void* object = nullptr;  // null: an array
    uint16_t classHandle = 0;
    ORX_DESCR elements{};
    const ORX_DESCR* variable = nullptr;  // that had them, by which routines of a host know the array
};

// The values that one run may still use.
class KeptValues {
public:
    explicit KeptValues(Interpreter& user) : run(user) {}
    KeptValues(const KeptValues&) = delete;

    // Whether there are other runs than the calling one.
    static bool HasSeveralRuns() { return runCount.load(std::memory_order_relaxed) > 1; }

    void BeginRun();
    // Called by the run that drops the value. False: no run uses it.
    bool Keep(const KeptValue& value);
    // Called when a statement begins: releases all values except those of the callers' statements.
    void PassStatement() {
        if (!isEmpty.load(std::memory_order_relaxed)) ReleaseUnused();
    }
    void EndRun();

    // Called when the module is unloaded that declares the types of arrays, which no run can use any more.
    static void ReleaseOf(orxInstance& instance, const Module& module);

private:
    void ReleaseUnused();

    static inline constinit std::atomic<int> runCount{0};

    Interpreter& run;
    std::vector<std::shared_ptr<const KeptValue>> values;  // the last run that has one releases it
    std::atomic<bool> isEmpty{true};
};
