#pragma once

#include <atomic>
#include <memory>
#include <vector>

#include "core/orx.h"

class Interpreter;
class Module;

// Delays the release of what running code may still use, as references and addresses on working stacks aren't
// counted. Whoever takes an object or an array's elements out of a variable asks all runs first, and what one
// of them may have lasts until its statement has ended. A run that stands still is searched. One that is at
// work on another thread is taken to have every array, but has references of its own to objects: all but
// those that it read while it was alone.
struct KeptValue {
    bool IsArray() const { return !object; }
    bool IsIn(uint32_t cell) const;  // its address, or that of one of an array's elements

    void* object = nullptr;  // null: an array
    uint16_t classHandle = 0;
    ORX_DESCR elements{};
    const ORX_DESCR* variable = nullptr;  // that had them, by which routines of a host know the array
};

// What one run may still have.
class KeptValues {
public:
    explicit KeptValues(Interpreter& user) : run(user) {}
    KeptValues(const KeptValues&) = delete;

    // Whether others than the run that asks may have something.
    static bool HasSeveralRuns() { return runCount.load(std::memory_order_relaxed) > 1; }

    void BeginRun();
    // Called by the run that drops the value. False when nobody needs it any more.
    bool Keep(const KeptValue& value);
    // A statement has begun: the run only needs what its callers' statements have.
    void PassStatement() {
        if (!isEmpty.load(std::memory_order_relaxed)) ReleaseUnused();
    }
    void EndRun();

    // The module that declares the types of arrays goes, and no run can have them any more.
    static void ReleaseOf(orxInstance& instance, const Module& module);

private:
    void ReleaseUnused();

    static inline constinit std::atomic<int> runCount{0};

    Interpreter& run;
    std::vector<std::shared_ptr<const KeptValue>> values;  // the last run that has one releases it
    std::atomic<bool> isEmpty{true};
};
