/*
 * Creates, links and deletes the threads of an instance, answers questions about the running
 * procedure and turns stored errors into exceptions. Create puts a thread at the head of the
 * instance's list, and Kill halts it, unlinks it and then deletes it. The list changes under
 * `threadListLock`. When the instance halts, all threads are halted first and deleted only if none
 * is still running.
 */
#include "core/threads/thread.h"

#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "interp/interpreter.h"
#include "interp/modules/module.h"

static constexpr uint32_t threadMagic = 0x147ad036;
static constexpr int16_t reservedLongs = 3;

orxThread::orxThread(orxInstance& instance, int32_t hostLongs)
    : HandleObject(int16_t(hostLongs), reservedLongs),
      instance(instance),
      interpreter(std::make_unique<Interpreter>(*this)),
      magic(threadMagic) {
    SetLong(instanceLong, reinterpret_cast<ORX_LONG>(&instance));
}

orxThread::~orxThread() {
    // Unlinks this thread both as the function of a dialog and as the owner of one, so that
    // neither partner keeps a pointer to it.
    ServeDialogOf(nullptr);
    if (dialogFunction) dialogFunction->ServeDialogOf(nullptr);
    magic = 0;
}

void orxThread::ServeDialogOf(orxThread* owner) {
    // The link is kept on both sides, so the former owner has to forget this thread before the new
    // one is noted. With null the thread is only unlinked.
    if (dialogOwner) dialogOwner->dialogFunction = nullptr;
    dialogOwner = owner;
    if (dialogOwner) dialogOwner->dialogFunction = this;
}

bool orxThread::KeepsObject(void* object, uint16_t classHandle) {
    return interpreter && interpreter->kept.Keep({object, classHandle});
}

bool orxThread::IsValid(const orxThread* thread) {
    // The size is compared first, so that `magic` is read only in a block that is large enough to
    // have it.
    return orxHeap::SizeOf(thread) >= sizeof(orxThread) && thread->magic == threadMagic;
}

orxThread* orxThread::Create(orxInstance& instance, int32_t hostLongs) {
    orxThread* thread = new (instance.Heap()) orxThread(instance, hostLongs);
    {
        // The lock ends before the callbacks, which find the thread already in the list.
        LockGuard guard(instance.threadListLock);
        thread->next = instance.firstThread;
        instance.firstThread = thread;
    }
    runHostCallbacks(ORX_CALLBACK_THREAD_CREATED, *thread);
    return thread;
}

ORX_ERROR orxThread::Kill(orxThread* thread) {
    if (!IsValid(thread)) return Message::BadThread;
    if (ORX_ERROR error = thread->Halt()) return error;
    // A running thread has only been asked to halt. It stays in the list, and the caller has to
    // try again after the run.
    if (thread->state == ORX_THREAD_RUNNING) return ORX_ACTIVE_THREAD;
    {
        LockGuard guard(thread->instance.threadListLock);
        orxThread** link = &thread->instance.firstThread;
        while (*link && *link != thread) link = &(*link)->next;
        if (!*link) return Message::BadThread;  // another thread has deleted it
        *link = thread->next;
    }
    delete thread;
    return 0;
}

// Also halts the thread of a dialog's function that it waits for. A routine that is running returns first.
static ORX_ERROR haltAll(orxInstance& instance) {
    LockGuard guard(instance.threadListLock);
    ORX_ERROR result = 0;
    // Halting a thread that stood still releases its variables, after which `next` may be out of
    // date, so the walk begins again at the head. It comes to an end because that thread is idle
    // by then. One running thread doesn't keep the others from being halted.
    for (orxThread* thread = instance.firstThread; thread;) {
        bool stoodStill = thread->state != ORX_THREAD_IDLE && thread->state != ORX_THREAD_RUNNING;
        if (ORX_ERROR error = thread->Halt()) return error;
        if (thread->state == ORX_THREAD_RUNNING) result = ORX_ACTIVE_THREAD;
        thread = stoodStill ? instance.firstThread : thread->next;
    }
    return result;
}

static ORX_ERROR killAll(orxInstance& instance) {
    if (ORX_ERROR error = haltAll(instance)) return error;
    while (instance.firstThread) {
        // Each success removes the head of the list, so the loop ends.
        if (ORX_ERROR error = orxThread::Kill(instance.firstThread)) return error;
    }
    return 0;
}
static const InstanceStep haltStep(InstanceMoment::Halt, killAll);

// ---- What the running procedure has to tell

orxHeap& orxThread::Heap() {
    return instance.Heap();
}

ORX_ERROR orxThread::GetStatementOffset(uint16_t& offset) {
    if (interpreter->Depth() == 0) return Message::RequestNotApplicable;
    offset = interpreter->StatementOffset();
    return 0;
}

ORX_ERROR orxThread::SetStatementOffset(uint16_t offset) {
    return interpreter->Depth() == 0 ? Message::RequestNotApplicable
                                     : interpreter->SetStatementOffset(offset);
}

ORX_ERROR orxThread::GetObjectData(void*& data) {
    data = interpreter->activation->object;
    return 0;
}

ORX_ERROR orxThread::GetModule(ORX_MODULE& module) {
    // A module set in `dataModule` goes before that of the running procedure, and is also given
    // when no procedure runs.
    module = dataModule;
    if (module != ORX_NO_MODULE) return 0;
    if (interpreter->Depth() == 0) return Message::RequestNotApplicable;
    module = interpreter->activation->code->module.handle;
    return 0;
}

ORX_ERROR orxThread::GetClassOfMe(ORX_DATATYPE& type) {
    if (!classOfMe) return Message::RequestNotApplicable;
    type = makeType(TypeCode::Class, classOfMe);
    return 0;
}

ORX_ERROR orxThread::GetClassName(const char*& name) {
    const HostClass* type = classFromType(instance, makeType(TypeCode::Class, classOfMe));
    name = type ? type->name.c_str() : nullptr;
    return type ? ORX_ERROR{0} : Message::RequestNotApplicable;
}

// ---- Errors

void orxThread::RaiseStoredError() {
    // Without an error or a request to halt, this costs no lock.
    if (!HasError() && !haltRequested) return;
    StoredError stored;
    {
        LockGuard guard(lock);
        // Such an error stays stored while the trap is active. Setting `attention` again below
        // makes sure that it is looked at later.
        bool waits = Error().extra & StoredError::waitForHandler && interpreter->activation->trap.isActive;
        if (!waits) stored = TakeError();
    }
    if (haltRequested) throw orxError(ORX_HALTED);  // also after a clean-up that has cleared the error
    if (stored.code) throw orxError(stored.code, stored.text);
    interpreter->attention = true;
}

void orxThread::RaiseCode(int16_t code, int16_t flag) {
    orxError raised(code);
    // Only the lowest bit counts: flags 1 and 3 make an error that can't be trapped, 0 and 2 one
    // that can.
    raised.trappable = !(flag & 1);
    throw raised;
}

void orxThread::RaiseText(int16_t code, const char* text) {
    throw orxError(code, text ? text : "");
}
