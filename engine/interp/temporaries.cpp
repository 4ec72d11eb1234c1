/*
 * Collects what a statement leaves behind, releases it later, and searches the stacks for values
 * that are still in use. The activations share one list of temporaries, in which each has its part
 * from `firstTemporary` on. Working stacks hold values without references, so a search is the way
 * to find them there. StandStill and GoToWork mark when another thread may search, and `stackLock`
 * keeps this thread from going on meanwhile.
 */
#include <algorithm>
#include <mutex>
#include <utility>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "core/values/object_reference.h"
#include "core/values/string.h"
#include "core/values/typed_data.h"
#include "core/values/variant.h"
#include "interp/interpreter.h"
#include "interp/modules/data_types.h"

// Releases the temporaries of a statement, and the variables of a procedure at its end.

void Interpreter::AddTemporary(Temporary::Kind kind, void* value, uint16_t classHandle) {
    temporaries.push_back({value, kind, classHandle});
    // Has to follow the size of the vector at each change, as ReleaseTemporaries counts with it.
    temporaryCount = uint32_t(temporaries.size());
    attention = true;
}

void Interpreter::ReleaseTemporaries() {
    // The count is read anew in each round, so a temporary that a release adds is released as
    // well. Release takes its entry by value, as the vector may move when it grows.
    for (uint32_t i = activation->firstTemporary; i < temporaryCount; i++) Release(temporaries[i]);
    temporaries.resize(activation->firstTemporary);
    temporaryCount = activation->firstTemporary;
}

void Interpreter::Release(Temporary temporary) {
    switch (temporary.kind) {
        case Temporary::Object:
            LeaveInterpreter();
            callClassDecRef(thread, temporary.value, temporary.classHandle);
            EnterInterpreter();
            break;
        case Temporary::Variant: {
            ORX_ERROR error = clearVariant(thread, *static_cast<ORX_VARIANT*>(temporary.value));
            // Storing the error instead of throwing it lets the remaining temporaries be released.
            if (error) thread.SetError(error);
            break;
        }
        case Temporary::String: OrxFreeString(static_cast<char*>(temporary.value)); break;
    }
}

// ---- What may still be used

static bool hasAny(const KeptValue& value, const uint8_t* cell, const uint8_t* end) {
    for (; cell < end; cell += cellSize)
        if (value.IsIn(readAt<uint32_t>(cell))) return true;
    return false;
}

bool Interpreter::HasOnStack(const KeptValue& value, const uint8_t* top) const {
    // An array is searched for in the variables too, from the start of the stack. For an object
    // they are left out, and each activation's own object is compared as well.
    if (value.IsArray()) return hasAny(value, stackStart, top);
    for (const Activation* run = activations.get() + 1; run <= activation; run++) {
        const uint8_t* values = run->frame + run->code->localBytes;  // variables have references
        if (run->object == value.object) return true;
        if (hasAny(value, values, run < activation ? run[1].frame - frameStart : top)) return true;
    }
    return false;
}

bool Interpreter::HasAfterStatement(const KeptValue& value) const {
    // The top is where the working stack of the current procedure begins, so only those of its
    // callers are searched.
    return Depth() > 0 && HasOnStack(value, activation->frame + activation->code->localBytes);
}

bool Interpreter::HasInStatement(const KeptValue& value) const {
    return Depth() > 0 && HasOnStack(value, activation->frame - frameStart + activation->code->stackNeed);
}

bool Interpreter::MayHave(const KeptValue& value) const {
    std::lock_guard guard(stackLock);
    // The acquire pairs with the release in StandStill, so the cells are read as the other thread
    // left them. While that thread works, its stack can't be read, and the answer is yes unless
    // the noted values rule it out.
    if (isStill.load(std::memory_order_acquire)) return HasInStatement(value);
    return value.IsArray() || !hasReferences ||
           std::ranges::any_of(readAlone, [&](uint32_t cell) { return value.IsIn(cell); });
}

// Notes the values on the working stacks that were read while there was no other thread, as they have no
// references.
void Interpreter::NoteReadAlone() {
    std::lock_guard guard(stackLock);
    for (const Activation* run = activations.get() + 1; run <= activation; run++) {
        if (orxInScriptMemory(run->object)) readAlone.push_back(orxCellOf(run->object));
        const uint8_t* cell = run->frame + run->code->localBytes;
        // The current activation adds its object but no cells: with a depth of 2, the working
        // stack of the first procedure is noted and that of the second isn't.
        for (; run < activation && cell < run[1].frame - frameStart; cell += cellSize)
            if (auto value = readAt<uint32_t>(cell)) readAlone.push_back(value);
    }
    hasReferences = true;
}

// ---- Standing still

void Interpreter::StandStill() {
    isStill.store(true, std::memory_order_release);
}

// Waits for a thread that is searching the stack. Others begin only when this thread knows of them.
void Interpreter::GoToWork() {
    isStill.store(false, std::memory_order_relaxed);
    std::atomic_signal_fence(std::memory_order_seq_cst);
    // The lock is released again at once. Taking it is enough to wait for the end of a search.
    if (HasOtherThreads()) std::lock_guard waits(stackLock);
}

// ---- Variables of a procedure

void Interpreter::InitialiseLocals() {
    const PreparedCode& code = *activation->code;
    uint8_t* frame = activation->frame;
    ORX_ERROR error = applyDataOpToBlock(thread, typesOf(code.module), code.frameVariables, frame,
                                         frame + code.descriptorsStart, DataOperation::Initialise);
    if (error) throw orxError(error);
}

ORX_ERROR Interpreter::ReleaseLocals() {
    const PreparedCode& code = *activation->code;
    // Without variables to release, the descriptors needn't be gone through.
    if (!code.releasesLocals) return 0;
    uint8_t* frame = activation->frame;
    return applyDataOpToBlock(thread, typesOf(code.module), code.frameVariables, frame,
                              frame + code.descriptorsStart, DataOperation::Release);
}
