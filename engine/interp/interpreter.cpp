#include "interp/interpreter.h"

#include "core/codes/builtins.h"
#include "core/codes/opcodes.h"
#include "core/codes/types.h"
#include "core/files/held_files.h"
#include "core/host/windows.h"
#include "core/instance/instance.h"
#include "core/memory/script_memory.h"
#include "core/threads/rounding_guard.h"
#include "core/threads/thread.h"
#include "core/threads/thread_block.h"
#include "interp/loop.h"
#include "interp/modules/module_data.h"
#include "interp/modules/module_manager.h"
#include "interp/untrapped_error.h"
#include "platform/clock.h"
#include "platform/threads.h"

Interpreter::Interpreter(orxThread& thread)
    : thread(thread),
      instance(thread.instance),
      activations(std::make_unique<Activation[]>(evaluationStackSize / frameStart + 2)),
      activation(activations.get()),
      stackStart(static_cast<uint8_t*>(ScriptMemory::Get().Take(evaluationStackSize))),
      stackEnd(stackStart + evaluationStackSize) {
    if (!stackStart) throw orxError(Message::OutOfMemory);
    activation->frame = stackStart;
    ThreadBlock::Current();
}

Interpreter::~Interpreter() {
    ScriptMemory::Get().Release(stackStart, evaluationStackSize);
}

// ---- Procedures

PreparedCode* Interpreter::PrepareCall(uint16_t procedure, const uint8_t* stackTop) {
    PreparedCode& code = getProcCode(instance, activation->code->module, procedure);
    CheckStack(code, stackTop);
    return &code;
}

const Instruction* Interpreter::Call(ModuleUse module, uint16_t procedure, void* object, uint8_t* stackTop) {
    PreparedCode& code = getProcCode(instance, *module, procedure);
    CheckStack(code, stackTop);
    uint8_t* moduleData = nullptr;
    if (ORX_ERROR error = getModuleDataBlock(thread, *module, object, moduleData)) throw orxError(error);
    Activation& called = activation[1];
    called.moduleData = moduleData;
    called.object = object;
    called.enteredModule = true;
    useData(*module, moduleData);
    module.HandOver();
    if (Depth() == 0) {
        hasReferences = HasOtherThreads();
        readAlone.clear();
        kept.BeginRun();
    }
    return Begin(called, code, stackTop);
}

// Releases the object that a procedure would have returned, when an error ends it.
void Interpreter::DropResult() {
    const Module& module = activation->code->module;
    const ModuleProcedure& procedure = module.procedures[activation->code->procedure];
    bool calledByHost = activation == activations.get() + 1;  // which has the object in a variable
    if (calledByHost || !isObjectType(procedure.resultType)) return;
    int parameters = int(procedure.parameterTypes.size());
    void* variable = readAddress(activation->frame + resultOffset(parameters, cellSize));
    void* object = variable ? readAddress(variable) : nullptr;
    if (!object) return;
    writeAddress(variable, nullptr);
    AddTemporary(Temporary::Object, object, module.ClassHandle(typeHandleOf(procedure.resultType)));
}

bool Interpreter::ReturnFromProc(ReturnMode mode) {
    if (mode == ReturnMode::Unwinding) DropResult();
    Activation& ended = *activation;
    // The error that the failed routine has stored isn't one of this clean-up.
    StoredError stored = thread.TakeError();
    ended.EndPending(thread);
    ReleaseTemporaries();
    ORX_ERROR releaseError = ReleaseLocals();
    ended.locks.reset();
    if (ended.outerCommandLine)
        thread.commandLine = std::move(*std::exchange(ended.outerCommandLine, nullptr));
    if (mode == ReturnMode::Normal && ended.trap.isActive) thread.ForgetError();
    bool isOutermost = activation == activations.get() + 1;
    if (isOutermost) {
        std::lock_guard guard(stackLock);
        thread.NotePosition();
    }
    if (ended.enteredModule) {
        endUseOfData(ended.code->module, ended.moduleData);
        ended.code->module.useCount--;  // which allows unloading it
    }
    activation--;
    attention = true;  // for the caller's temporaries and what may be stored
    if (isOutermost) {
        kept.EndRun();
        return false;
    }

    if (int16_t left = thread.TakeError().code; !releaseError) releaseError = left;
    if (stored.code) thread.SetErrorInfo(std::move(stored));
    // A halt takes effect at the next statement, as the running one still owns the object that was returned.
    if (releaseError && releaseError != ORX_HALTED && mode == ReturnMode::Normal)
        throw orxError(releaseError);
    return true;
}

const Instruction* Interpreter::Leave(const Instruction* instruction) {
    uint8_t* frame = activation->frame;
    int parameters =
        int(activation->code->module.procedures[activation->code->procedure].parameterTypes.size());
    bool returnsVariant = instruction->a;  // read first, as the module may be unloaded
    result = 0;
    if (!ReturnFromProc(ReturnMode::Normal)) return nullptr;
    // The caller clears a Variant that is returned.
    if (returnsVariant) {
        void* variant = readAddress(frame + resultOffset(parameters, cellSize));
        if (variant) AddTemporary(Temporary::Variant, variant);
    }
    return activation->next;
}

// ---- Running

Interpreter::Work::Work(Interpreter& run)
    : worker(run), outer(std::exchange(ThreadBlock::Current().run, &run)) {
    if (outer && outer->callOuts++ == 0) outer->StandStill();
    worker.callOuts = 0;
    worker.GoToWork();
}

Interpreter::Work::~Work() {
    worker.StandStill();
    worker.callOuts = 1;
    ThreadBlock::Current().run = outer;
    if (outer && --outer->callOuts == 0) outer->GoToWork();
}

int16_t Interpreter::Execute(int16_t resumeMode) {
    platform::findStackReserve();
    RoundingGuard guard;
    rounding = &guard;
    // The next statement, as a repeated STOP would stop again.
    if (std::exchange(stoppedByStop, false) && resumeMode == ORX_RESUME_SILENT)
        resumeMode = ORX_RESUME_NEXT_STATEMENT;
    // After a timed callback that has interrupted the run, the same statement makes no other one.
    bool wasAsked = stoppedAs == ORX_THREAD_SUSPENDED && instance.callbacks.cadence.IsTimed();
    bool repeatsStatement = activation->next == activation->statement;
    isSilent = repeatsStatement && (resumeMode == ORX_RESUME_SILENT || wasAsked);
    if (isSilent) attention = true;
    checksObjects = instance.HasFlag(ORX_INSTANCE_CHECK_OBJECTS);
    TakeCountdown();
    bool hasEnded = std::exchange(stoppedBehind, false);
    stoppedAs = ORX_THREAD_IDLE;
    ThreadBlock::Current();
    int16_t outcome = Interpret(resumeMode == ORX_RESUME_NEXT_STATEMENT && !hasEnded);
    rounding = nullptr;
    flushFiles(instance);
    instance.callbacks.cadence.KeepCountdown(countdown);
    return outcome;
}

int16_t Interpreter::Interpret(bool skipsStatement) {
    for (;;) {
        orxError error(0);
        failed = nullptr;
        try {
            if (std::exchange(skipsStatement, false)) {
                activation->EndPending(thread);
                if (!SkipStatement(StatementOffset())) return 0;
            }
            thread.RaiseStoredError();
            return runLoop(*this);
        } catch (const orxError& raised) {
            error = raised;
        } catch (...) {
            error = caughtError();
        }
        int16_t outcome;
        try {
            outcome = DispatchError(error);
        } catch (...) {
            // An error while the procedures in between were ending, which ends the run.
            orxError second = caughtError();
            second.trappable = false;
            outcome = StopOrGoOn(second, false);
        }
        if (outcome == Message::NoMoreCode) return 0;
        if (outcome) return outcome > 0 ? ORX_NOT_HANDLED : outcome;
    }
}

const Instruction* Interpreter::BeginStatement(const Instruction* statement, bool hasBreakpoint) {
    bool asksHost = !std::exchange(isSilent, false);
    activation->next = statement + 1;
    attention.store(false, std::memory_order_relaxed);  // before the checks, as a halt sets it last
    std::atomic_signal_fence(std::memory_order_seq_cst);
    ReleaseTemporaries();
    if (!hasReferences && HasOtherThreads()) NoteReadAlone();
    kept.PassStatement();
    if (int64_t since = instance.heldTextSince) {
        if (since == platform::currentTick())
            attention = true;  // to look again
        else
            flushFiles(instance);
    }
    betweenStatements = true;
    thread.RaiseStoredError();
    betweenStatements = false;
    if (hasBreakpoint) {
        if (asksHost) Yield(ORX_AT_BREAKPOINT);
    } else if (countdown < 0) {
        AskHost(asksHost);
    }
    if (requestedOffset >= 0) {
        activation->next = activation->code->At(uint32_t(std::exchange(requestedOffset, -1)));
    }
    return activation->next;
}

void Interpreter::AskHost(bool asksNow) {
    StatementCadence& cadence = instance.callbacks.cadence;
    bool isDue = cadence.IsDue();
    countdown = cadence.Countdown();
    if (!isDue) return;
    if (asksNow) Yield(0);
    cadence.Asked();
}

void Interpreter::Yield(int16_t reason) {
    if (int16_t answer = CallStatementCallback(reason)) {
        // An interruption by the host is resumed between the callback and the statement.
        bool isInterruption = answer == ORX_INTERRUPTED && reason != ORX_INTERRUPTED;
        orxError error(isInterruption ? Message::Suspended : answer);
        error.trappable = false;
        throw error;
    }
    thread.RaiseStoredError();
}

// Hosts can read the context during the callback. What they store in it is discarded.
static int16_t askWithContext(ORX_STATEMENT_CALLBACK_EX callback, int16_t reason, orxContext& context) {
    struct Guard {
        bool& readOnly;
        ~Guard() { readOnly = false; }
    } guard{context.readOnly};
    guard.readOnly = true;
    return callback(reason, &context);
}

namespace {

// Lets the host use its windows while it debugs the function of a dialog.
class FreeDialogOwner {
public:
    explicit FreeDialogOwner(orxThread& thread) {
        if (!thread.dialogOwner) return;
        dialog = thread.dialogOwner->dialogWindow;
        windows = &windowsOf(thread.instance);
        windows->blockOwner(dialog, 0);
    }
    ~FreeDialogOwner() {
        if (windows) windows->blockOwner(dialog, 1);
    }
    FreeDialogOwner(const FreeDialogOwner&) = delete;

private:
    const ORX_WINDOWS* windows = nullptr;
    ORX_WINDOW dialog = 0;
};

}  // namespace

int16_t Interpreter::CallStatementCallback(int16_t reason) {
    if (thread.haltRequested) return ORX_HALTED;
    if (reason == Message::DialogEnded) return reason;
    const auto callback = instance.callbacks.statement;  // a copy, as the host may remove it
    if (!callback) return reason;
    bool isTimed = !instance.callbacks.cadence.CountsStatements();
    if (reason == 0 && thread.dialogOwner && isTimed && !instance.HasFlag(ORX_INSTANCE_TIMED_IN_DIALOGS))
        return 0;

    LeaveInterpreter();
    FreeDialogOwner ownerIsFree(thread);
    int16_t answer = callback.TakesContext() ? askWithContext(callback.WithContext(), reason, thread)
                                             : callback.Plain()(reason);
    EnterInterpreter();
    // A thread that is suspended here is between two statements, so that no call has to be repeated.
    if (thread.suspendState & orxThread::Suspended) {
        thread.suspendState = 0;
        if (!answer) answer = ORX_INTERRUPTED;
    }
    return answer;
}

// Stores the countdown to the next callback in the instance, for other threads.
void Interpreter::LeaveInterpreter() {
    if (callOuts++ > 0) return;
    flushFiles(instance);
    instance.callbacks.cadence.KeepCountdown(countdown);
    StandStill();
}
void Interpreter::EnterInterpreter() {
    if (--callOuts > 0) return;
    GoToWork();
    TakeCountdown();
}
// Checks for a timed callback at the next statement, as the call may have taken long.
void Interpreter::TakeCountdown() {
    const StatementCadence& cadence = instance.callbacks.cadence;
    countdown = cadence.IsTimed() ? 0 : cadence.Countdown();
    routineCost = cadence.RoutineCost();
}
void Interpreter::MakeCurrent() {
    orxInstance::MakeCurrent(&instance, &thread);
}

const Instruction* Interpreter::EndRoutine(const Instruction* call) {
    if (thread.suspendState & orxThread::Suspended) {
        // Resuming makes the same call again; its arguments are still on the stack.
        activation->next = call;
        stoppedAs = ORX_THREAD_SUSPENDED;
        thread.error.text[0] = 0;
        instance.SetLastError(Message::Suspended);
        result = ORX_INTERRUPTED;
        return nullptr;
    }
    thread.suspendState = 0;
    thread.RaiseStoredError();
    return call + 1;
}

// ---- Errors

// Stores the position of the error, which is the running statement.
void Interpreter::NoteError(const orxError& error) {
    const ModuleProcedure& procedure = activation->code->module.procedures[activation->code->procedure];
    thread.error.module = activation->code->module.handle;
    thread.error.procedure = activation->code->procedure;
    thread.error.line = uint16_t(procedure.firstLine + activation->Line());
    thread.error.code = error.code;
    thread.error.text[error.text.copy(thread.error.text, sizeof thread.error.text - 1)] = 0;
}

const Instruction* Interpreter::Raise(int16_t error) {
    const ErrorTrap& trap = activation->trap;
    bool isTrapped = trap.mode == ErrorTrap::ResumeNext || (trap.mode == ErrorTrap::GoTo && !trap.isActive);
    if (!isTrapped) throw orxError(error);
    if (DispatchError(orxError(error))) return nullptr;  // the run ends here
    thread.RaiseStoredError();
    return activation->next;
}

int16_t Interpreter::DispatchError(const orxError& error) {
    bool cameBehind = std::exchange(betweenStatements, false);
    if (std::exchange(callOuts, 0)) {
        GoToWork();
        TakeCountdown();
    }
    rounding->ForEngine();
    MakeCurrent();
    thread.classOfMe = 0;
    pendingLocks.reset();
    ThreadBlock::Current().ReleaseStatementLocks();
    if (error.trappable && error.code >= 0) {
        for (Activation* target = activation; target > activations.get(); target--) {
            bool traps = target->trap.mode == ErrorTrap::ResumeNext ||
                         (target->trap.mode == ErrorTrap::GoTo && !target->trap.isActive);
            if (traps) return EnterHandler(*target, error, cameBehind && target == activation);
        }
    }
    return StopOrGoOn(explainedError(*this, error), cameBehind);
}

int16_t Interpreter::EnterHandler(Activation& target, const orxError& error, bool cameBehind) {
    while (activation != &target) {
        DropResult();
        ReturnFromProc(ReturnMode::Normal);
    }
    NoteError(error);
    if (instance.callbacks.errorHandler) instance.callbacks.errorHandler();
    target.EndPending(thread);
    if (target.trap.mode == ErrorTrap::ResumeNext) return GoOn(cameBehind);
    target.trap.isActive = true;
    target.trap.failedStatement = StatementOffset();
    target.trap.resumesBehind = cameBehind;
    target.needsCleanUp = true;
    target.next = target.code->At(target.trap.handler);
    return 0;
}

// Continues after the failed statement. Returns 0 or an error.
int16_t Interpreter::GoOn(bool hasEnded) {
    activation->next = GoOnBehind(StatementOffset(), hasEnded);
    return activation->next ? 0 : Message::NoMoreCode;
}

// Asks the host whether the run stops at an error without a handler.
int16_t Interpreter::StopOrGoOn(const orxError& error, bool cameBehind) {
    orxThread::ErrorState earlier = thread.error;
    int16_t code = error.code;
    bool isInterruption = code == Message::Suspended;
    if (isInterruption)
        code = ORX_INTERRUPTED;
    else
        NoteError(error);
    activation->next = activation->statement;
    stoppedBehind = cameBehind;
    if (error.trappable) {
        code = CallStatementCallback(code);
        if (code == 0) {
            // A running handler continues with its own error.
            if (activation->trap.isActive) thread.error = earlier;
            activation->EndPending(thread);
            return GoOn(cameBehind);
        }
    }
    stoppedByStop = error.code == ORX_INTERRUPTED;
    if (!stoppedAs) stoppedAs = isInterruption ? ORX_THREAD_SUSPENDED : ORX_THREAD_STOPPED;
    // A pause in the debugger leaves the error of a running handler as it is.
    bool isOver = error.code > 0 && !activation->trap.isActive;
    thread.errorAfterStop = isOver ? orxThread::ErrorState{} : earlier;
    return code;
}

const Instruction* Interpreter::GoOnBehind(uint16_t statementOffset, bool hasEnded) {
    result = 0;
    if (hasEnded) return activation->code->At(statementOffset);
    return SkipStatement(statementOffset) ? activation->next : nullptr;
}

// False: it was the last procedure of the run.
bool Interpreter::SkipStatement(uint16_t statementOffset) {
    const PreparedCode& code = *activation->code;
    uint32_t offset = statementOffset;
    offset += instructionLength(code.pcode + offset, code.size - offset);
    uint32_t statement = code.StatementFrom(offset);
    if (statement == code.size) return ReturnFromProc(ReturnMode::Normal);
    activation->next = activation->code->At(statement);
    return true;
}

uint16_t Interpreter::StatementOffset() const {
    return activation->code->OffsetOf(activation->statement);
}

// Takes effect at the next statement.
ORX_ERROR Interpreter::SetStatementOffset(uint16_t offset) {
    requestedOffset = offset;
    attention = true;
    return 0;
}
