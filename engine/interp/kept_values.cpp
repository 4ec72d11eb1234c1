/*
 * Parks values that a statement has dropped but that working stacks may still use, and releases
 * them once those stacks are done with them. Keep gives one shared copy to the runs of the same
 * instance that may use the value, and ReleaseUnused takes out, when a statement begins, what its
 * own run no longer has. The holder of the last pointer does the release. Values are taken out
 * under runsLock but released after it is unlocked, because a release may run code of a host.
 */
#include "interp/kept_values.h"

#include <algorithm>
#include <mutex>
#include <utility>

#include "core/instance/instance.h"
#include "core/threads/short_lock.h"
#include "core/threads/thread.h"
#include "core/values/array.h"
#include "core/values/object_reference.h"
#include "core/values/typed_data.h"
#include "interp/interpreter.h"
#include "interp/modules/data_types.h"
#include "interp/modules/module_manager.h"

// Guards the runs and their values. No code of a host is called while it is held.
static constinit ShortLock runsLock;
static constinit std::vector<KeptValues*> runs;  // that have begun and not ended

using KeptPointer = std::shared_ptr<const KeptValue>;

// The types matter only for an array. Its elements are released before their block is freed, as
// they lie in that block.
static void release(orxContext& context, const DataTypes& types, const KeptValue& value) {
    if (!value.IsArray()) return dropReference(context, value.object, value.classHandle);
    ORX_DESCR elements = value.elements;
    applyDataOpToArray(context, types, elements, DataOperation::Release);
    orxHeap::Free(elements.data);
}

// Removes the values for which `isOver` is true, and returns those that no other run has.
template <typename Predicate>
static std::vector<KeptPointer> takeOut(std::vector<KeptPointer>& values, Predicate&& isOver) {
    std::vector<KeptPointer> unused;
    std::erase_if(values, [&](KeptPointer& value) {
        if (!isOver(*value)) return false;
        // A count of 1 means that no other list has the value. With two runs, the first one taken
        // out sees 2 and just drops its pointer, and the second sees 1 and returns it.
        if (value.use_count() == 1) unused.push_back(std::move(value));
        return true;
    });
    return unused;
}

bool KeptValue::IsIn(uint32_t cell) const {
    if (!IsArray()) return cell == orxCellOf(object);
    ORX_ARRAY_BLOCK& block = *arrayBlock(elements);
    // The unsigned difference tests both ends at once. With 10 elements of 4 bytes at cell 1000,
    // cell 1036 gives 36 < 40, while cell 996 wraps to a huge number and fails.
    return (variable && cell == orxCellOf(variable)) ||
           cell - orxCellOf(block.Elements()) < uint32_t{elements.length} * block.elementSize;
}

void KeptValues::BeginRun() {
    std::lock_guard guard(runsLock);
    runs.push_back(this);
    runCount = int(runs.size());
}

bool KeptValues::Keep(const KeptValue& value) {
    // A statement doesn't use an object after dropping it, but may use old elements of an array that it has
    // resized.
    bool isOwn = value.IsArray() ? run.HasInStatement(value) : run.HasAfterStatement(value);
    // With a single run whose own stack lacks the value there is nobody to ask, so the lock is not
    // taken.
    if (!isOwn && !HasSeveralRuns()) return false;
    std::lock_guard guard(runsLock);
    KeptPointer kept;
    for (KeptValues* user : runs) {
        if (&user->run.instance != &run.instance) continue;
        if (user == this ? !isOwn : !user->run.MayHave(value)) continue;
        if (!kept) kept = std::make_shared<KeptValue>(value);
        user->values.push_back(kept);
        user->isEmpty = false;
        // Makes the interpreter loop call BeginStatement at the next statement, even if its
        // countdown hasn't run out.
        user->run.attention = true;
    }
    return kept != nullptr;
}

void KeptValues::ReleaseUnused() {
    struct Unused {
        KeptPointer value;
        DataTypes types;
    };
    std::vector<ModuleTypesUse> modules;
    std::vector<Unused> unused;
    {
        // The module lock comes before runsLock. Both are held while the types are looked up, and
        // `modules` keeps its uses until the releases below are done.
        LockGuard moduleGuard(run.instance.moduleLock);
        std::lock_guard guard(runsLock);
        for (KeptPointer& value :
             takeOut(values, [&](const KeptValue& kept) { return !run.HasAfterStatement(kept); })) {
            DataTypes types;
            if (value->IsArray()) {
                ORX_ARRAY_BLOCK& block = *arrayBlock(value->elements);
                types = typesOf(run.instance, block);
                if (Module* module = findModule(run.instance, block.module))
                    modules.emplace_back(run.instance, *module);
            }
            unused.push_back({std::move(value), types});
        }
        isEmpty = values.empty();
        // What is left belongs to statements of callers, so the next statement has to look again.
        if (!isEmpty) run.attention = true;
    }
    for (const Unused& each : unused) run.CallOut([&] { release(run.thread, each.types, *each.value); });
}

void KeptValues::EndRun() {
    for (;;) {
        PassStatement();
        std::lock_guard guard(runsLock);
        // The test and the removal from `runs` share one lock, so that Keep can't add a value to a
        // run that has already left.
        if (!values.empty()) continue;  // another run has added one
        std::erase(runs, this);
        runCount = int(runs.size());
        return;
    }
}

void KeptValues::ReleaseOf(orxInstance& instance, const Module& module) {
    std::vector<KeptPointer> unused;
    {
        std::lock_guard guard(runsLock);
        for (KeptValues* user : runs) {
            if (&user->run.instance != &instance) continue;
            auto left = takeOut(user->values, [&](const KeptValue& value) {
                return value.IsArray() && arrayBlock(value.elements)->module == module.handle;
            });
            unused.insert(unused.end(), left.begin(), left.end());
        }
    }
    for (const KeptPointer& value : unused) release(instance, typesOf(module), *value);
}
