/*
 * Suspends a run on behalf of a routine that a macro called, and reports suspension, halts and
 * stored errors to the host's callback. A routine leaves its data on a stack in the thread and
 * pops the latest first; ReleaseSuspendData empties the same stack from the other end. The
 * exported functions check the thread with IsValid or reach it through a context inside resultOf.
 */
#include <algorithm>

#include "core/errors/error.h"
#include "core/threads/thread.h"

// Kinds of the thread-state callback.
static constexpr int16_t errorWasStored = 1;
static constexpr int16_t wasSuspended = 2;
static constexpr int16_t wasHalted = 3;

ORX_ERROR orxThread::Suspend(ORX_ERROR reason) {
    // Adds the bit, so Resuming stays as it was. Without a callback the result is 0, otherwise the
    // callback decides what the routine gets.
    suspendState |= Suspended;
    suspendReason = reason;
    return stateCallback ? stateCallback(wasSuspended, this, stateCallbackData) : ORX_ERROR{0};
}

void orxThread::ErrorStored() {
    if (!stateCallback) return;
    stateCallback(Error().code == ORX_HALTED ? wasHalted : errorWasStored, this, stateCallbackData);
}

ORX_ERROR orxThread::PushSuspendData(void* data, ORX_SUSPEND_RELEASE release) {
    suspendData.push_back({data, release});
    return 0;
}

// With an empty stack `data` keeps its old value.
ORX_ERROR orxThread::PopSuspendData(void*& data) {
    if (suspendData.empty()) return Message::SuspendStackEmpty;
    data = suspendData.back().data;
    suspendData.pop_back();
    return 0;
}

// The oldest first. What a routine refuses to release stays, with everything pushed after it.
ORX_ERROR orxThread::ReleaseSuspendData() {
    while (!suspendData.empty()) {
        // A copy, since the release routine gets the thread and may change the vector.
        SuspendData oldest = suspendData.front();
        if (oldest.release) {
            if (ORX_ERROR refusal = oldest.release(this, oldest.data)) return refusal;
        }
        // Erased after the routine agreed, so a refused entry is the first again at the next
        // attempt.
        suspendData.erase(suspendData.begin());
    }
    return 0;
}

// ---- Exported functions

static orxThread& threadOf(orxContext* context) {
    // Throws instead of returning a code, so callers use it inside resultOf.
    orxThread* thread = context ? context->Thread() : nullptr;
    if (!thread) throw orxError(context ? Message::RequestNotApplicable : Message::BadContext);
    return *thread;
}

ORX_ERROR OrxThreadSuspend(orxThread* thread) {
    return orxThread::IsValid(thread) ? thread->Suspend() : Message::BadThread;
}

ORX_ERROR OrxGetSuspend(orxContext* context, uint16_t* state) {
    return resultOf([&] {
        *state = threadOf(context).suspendState;
        return 0;
    });
}

ORX_ERROR OrxClrResuming(orxContext* context) {
    return resultOf([&] {
        threadOf(context).suspendState &= uint16_t(~orxThread::Resuming);
        return 0;
    });
}

ORX_ERROR OrxPushSuspendData(orxContext* context, void* data, ORX_SUSPEND_RELEASE release) {
    return resultOf([&] { return threadOf(context).PushSuspendData(data, release); });
}

ORX_ERROR OrxPopSuspendData(orxContext* context, void** data) {
    return resultOf([&] { return threadOf(context).PopSuspendData(*data); });
}

ORX_ERROR OrxSetThreadStateCallBack(orxThread* thread, ORX_THREADSTATE_CALLBACK callback, void* data,
                                    ORX_ERROR* stored) {
    if (!orxThread::IsValid(thread)) return Message::BadThread;
    // The lock keeps callback and data a matching pair for OrxGetThreadStateCallBack.
    thread->Lock();
    thread->stateCallback = callback;
    thread->stateCallbackData = data;
    // Tells a host that registers late about an error stored before.
    if (stored) *stored = thread->Error().code;
    thread->Unlock();
    return 0;
}

ORX_ERROR OrxGetThreadStateCallBack(orxThread* thread, ORX_THREADSTATE_CALLBACK* callback, void** data) {
    if (!orxThread::IsValid(thread)) return Message::BadThread;
    thread->Lock();
    *callback = thread->stateCallback;
    *data = thread->stateCallbackData;
    thread->Unlock();
    return 0;
}
