#include "interp/interpreter.h"

#include "core/codes/builtins.h"
#include "core/codes/opcodes.h"
#include "core/codes/types.h"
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
#include "platform/threads.h"

orxInterpreter::orxInterpreter(orxThread& thread)
    : thread(thread),
      instance(thread.instance),
      activations(std::make_unique<orxActivation[]>(orxEvaluationStackSize / orxFrameStart + 2)),
      activation(activations.get()),
      stackStart(static_cast<uint8_t*>(orxScriptMemory::Get().Take(orxEvaluationStackSize))),
      stackEnd(stackStart + orxEvaluationStackSize) {
    if (!stackStart) throw orxError(Message::OutOfMemory);
    activation->frame = stackStart;
    orxThreadBlock::Current();
}

orxInterpreter::~orxInterpreter() {
    orxScriptMemory::Get().Release(stackStart, orxEvaluationStackSize);
}

// ---- Procedures

orxPreparedCode* orxInterpreter::PrepareCall(uint16_t procedure, const uint8_t* stackTop) {
    orxPreparedCode& code = orxGetProcCode(instance, activation->code->module, procedure);
    CheckStack(code, stackTop);
    return &code;
}

const orxInstruction* orxInterpreter::Call(orxModuleUse module, uint16_t procedure, void* object,
                                           uint8_t* stackTop) {
    orxPreparedCode& code = orxGetProcCode(instance, *module, procedure);
    CheckStack(code, stackTop);
    uint8_t* moduleData = nullptr;
    if (ORX_ERROR error = GetModuleDataBlock(thread, *module, object, moduleData)) throw orxError(error);
    orxActivation& called = activation[1];
    called.moduleData = moduleData;
    called.object = object;
    called.enteredModule = true;
    orxUseData(*module, moduleData);
    module.HandOver();
    if (Depth() == 0) {
        hasReferences = HasCompany();
        readAlone.clear();
        kept.BeginRun();
    }
    return Begin(called, code, stackTop);
}

// An error ends the procedure, so its caller won't take over the object that it was to return.
void orxInterpreter::DropResult() {
    const orxModule& module = activation->code->module;
    const orxModuleProcedure& procedure = module.procedures[activation->code->procedure];
    bool calledByHost = activation == activations.get() + 1;  // which has the object in a variable
    if (calledByHost || !orxIsObjectType(procedure.resultType)) return;
    int parameters = int(procedure.parameterTypes.size());
    void* variable = orxReadAddress(activation->frame + orxResultOffset(parameters, orxCellSize));
    void* object = variable ? orxReadAddress(variable) : nullptr;
    if (!object) return;
    orxWriteAddress(variable, nullptr);
    AddTemporary(orxTemporary::Object, object, module.ClassHandle(orxTypeHandleOf(procedure.resultType)));
}

bool orxInterpreter::ReturnFromProc(ReturnMode mode) {
    if (mode == ReturnMode::Unwinding) DropResult();
    orxActivation& ended = *activation;
    // What the routine that failed had stored must not look like an error of this clean-up.
    orxStoredError stored = thread.TakeError();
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
        orxEndUseOfData(ended.code->module, ended.moduleData);
        ended.code->module.useCount--;  // it may go now
    }
    activation--;
    attention = true;  // for the caller's temporaries and what may be stored
    if (isOutermost) {
        kept.EndRun();
        return false;
    }

    if (int16_t left = thread.TakeError().code; !releaseError) releaseError = left;
    if (stored.code) thread.SetErrorInfo(std::move(stored));
    if (releaseError && mode == ReturnMode::Normal) throw orxError(releaseError);
    return true;
}

const orxInstruction* orxInterpreter::Leave(const orxInstruction* instruction) {
    uint8_t* frame = activation->frame;
    int parameters =
        int(activation->code->module.procedures[activation->code->procedure].parameterTypes.size());
    bool returnsVariant = instruction->a;  // the module may go now
    result = 0;
    if (!ReturnFromProc(ReturnMode::Normal)) return nullptr;
    // The caller clears a Variant that it gets as a result.
    if (returnsVariant) {
        void* variant = orxReadAddress(frame + orxResultOffset(parameters, orxCellSize));
        if (variant) AddTemporary(orxTemporary::Variant, variant);
    }
    return activation->next;
}

// ---- Running

orxInterpreter::Work::Work(orxInterpreter& run)
    : worker(run), outer(std::exchange(orxThreadBlock::Current().run, &run)) {
    if (outer && outer->callOuts++ == 0) outer->StandStill();
    worker.callOuts = 0;
    worker.GoToWork();
}

orxInterpreter::Work::~Work() {
    worker.StandStill();
    worker.callOuts = 1;
    orxThreadBlock::Current().run = outer;
    if (outer && --outer->callOuts == 0) outer->GoToWork();
}

int16_t orxInterpreter::Execute(int16_t resumeMode) {
    platform::findStackReserve();
    orxRoundingGuard guard;
    rounding = &guard;
    isSilent = resumeMode == ORX_RESUME_SILENT;
    checksObjects = instance.HasFlag(ORX_INSTANCE_CHECK_OBJECTS);
    TakeCountdown();
    bool hasEnded = std::exchange(stoppedBehind, false);
    stoppedAs = ORX_THREAD_IDLE;
    orxThreadBlock::Current();
    int16_t outcome = Interpret(resumeMode == ORX_RESUME_NEXT_STATEMENT && !hasEnded);
    rounding = nullptr;
    instance.callbacks.cadence.KeepCountdown(countdown);
    return outcome;
}

int16_t orxInterpreter::Interpret(bool skipsStatement) {
    for (;;) {
        orxError error(0);
        try {
            if (std::exchange(skipsStatement, false)) {
                activation->EndPending(thread);
                if (!SkipStatement(StatementOffset())) return 0;
            }
            thread.RaiseStoredError();
            return orxRunLoop(*this);
        } catch (const orxError& raised) {
            error = raised;
        } catch (...) {
            error = orxCaughtError();
        }
        int16_t outcome;
        try {
            outcome = DispatchError(error);
        } catch (...) {
            // It came while the procedures in between were ending, and ends the run.
            orxError second = orxCaughtError();
            second.trappable = false;
            outcome = StopOrGoOn(second, false);
        }
        if (outcome == Message::NoMoreCode) return 0;
        if (outcome) return outcome > 0 ? ORX_NOT_HANDLED : outcome;
    }
}

const orxInstruction* orxInterpreter::BeginStatement(const orxInstruction* statement, bool hasBreakpoint) {
    activation->next = statement + 1;
    attention.store(false, std::memory_order_relaxed);  // first: whoever halts the run sets it last
    std::atomic_signal_fence(std::memory_order_seq_cst);
    ReleaseTemporaries();
    if (!hasReferences && HasCompany()) NoteReadAlone();
    kept.PassStatement();
    betweenStatements = true;
    thread.RaiseStoredError();
    betweenStatements = false;
    if (hasBreakpoint) {
        if (!std::exchange(isSilent, false)) Yield(ORX_AT_BREAKPOINT);
    } else if (countdown < 0) {
        AskHost();
    }
    if (requestedOffset >= 0) {
        activation->next = activation->code->At(uint32_t(std::exchange(requestedOffset, -1)));
    }
    return activation->next;
}

void orxInterpreter::AskHost() {
    orxStatementCadence& cadence = instance.callbacks.cadence;
    bool isDue = cadence.IsDue();
    countdown = cadence.Countdown();
    if (!isDue) return;
    if (!std::exchange(isSilent, false)) Yield(0);
    cadence.Asked();
}

void orxInterpreter::Yield(int16_t reason) {
    if (int16_t answer = CallStatementCallback(reason)) {
        // An interruption by the host comes back in the middle of the statement's beginning.
        bool isInterruption = answer == ORX_INTERRUPTED && reason != ORX_INTERRUPTED;
        orxError error(isInterruption ? Message::Suspended : answer);
        error.trappable = false;
        throw error;
    }
    thread.RaiseStoredError();
}

// The host can look at the context meanwhile, but store nothing in it.
static int16_t askWithContext(ORX_STATEMENT_CALLBACK_EX callback, int16_t reason, orxContext& context) {
    struct Guard {
        bool& readOnly;
        ~Guard() { readOnly = false; }
    } guard{context.readOnly};
    guard.readOnly = true;
    return callback(reason, &context);
}

namespace {

// A host that is asked about the function of a dialog may need its own window for that.
class FreeDialogOwner {
public:
    explicit FreeDialogOwner(orxThread& thread) {
        if (!thread.dialogOwner) return;
        dialog = thread.dialogOwner->dialogWindow;
        windows = &orxWindowsOf(thread.instance);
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

int16_t orxInterpreter::CallStatementCallback(int16_t reason) {
    if (thread.haltRequested) return ORX_HALTED;
    if (reason == Message::DialogEnded) return reason;
    const auto callback = instance.callbacks.statement;  // the host may take it back meanwhile
    if (!callback) return reason;
    bool isTimed = !instance.callbacks.cadence.CountsStatements();
    if (reason == 0 && thread.dialogOwner && isTimed && !instance.HasFlag(ORX_INSTANCE_TIMED_IN_DIALOGS))
        return 0;

    LeaveInterpreter();
    FreeDialogOwner ownerIsFree(thread);
    int16_t answer = callback.TakesContext() ? askWithContext(callback.WithContext(), reason, thread)
                                             : callback.Plain()(reason);
    EnterInterpreter();
    // Suspending the thread from here interrupts it between two statements: no call is to be repeated.
    if (thread.suspendState & orxThread::Suspended) {
        thread.suspendState = 0;
        if (!answer) answer = ORX_INTERRUPTED;
    }
    return answer;
}

// The instance keeps the countdown while something else runs, so that it goes on in other threads.
void orxInterpreter::LeaveInterpreter() {
    if (callOuts++ > 0) return;
    instance.callbacks.cadence.KeepCountdown(countdown);
    StandStill();
}
void orxInterpreter::EnterInterpreter() {
    if (--callOuts > 0) return;
    GoToWork();
    TakeCountdown();
}
// What came between may have taken long: a timed callback may be due.
void orxInterpreter::TakeCountdown() {
    const orxStatementCadence& cadence = instance.callbacks.cadence;
    countdown = cadence.IsTimed() ? 0 : cadence.Countdown();
    routineCost = cadence.RoutineCost();
}
void orxInterpreter::MakeCurrent() {
    orxInstance::MakeCurrent(&instance, &thread);
}

const orxInstruction* orxInterpreter::EndRoutine(const orxInstruction* call) {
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

// Notes where the error belongs: to the running statement of the running procedure.
void orxInterpreter::NoteError(const orxError& error) {
    const orxModuleProcedure& procedure = activation->code->module.procedures[activation->code->procedure];
    thread.error.module = activation->code->module.handle;
    thread.error.procedure = activation->code->procedure;
    thread.error.line = uint16_t(procedure.firstLine + activation->Line());
    thread.error.code = error.code;
    thread.error.text[error.text.copy(thread.error.text, sizeof thread.error.text - 1)] = 0;
}

int16_t orxInterpreter::DispatchError(const orxError& error) {
    uint32_t failedBuiltin = orxTakeFailedBuiltin();
    bool cameBehind = std::exchange(betweenStatements, false);
    if (std::exchange(callOuts, 0)) {
        GoToWork();
        TakeCountdown();
    }
    rounding->ForEngine();
    MakeCurrent();
    thread.classOfMe = 0;
    pendingLocks.reset();
    orxThreadBlock::Current().ReleaseStatementLocks();
    if (error.trappable && error.code >= 0) {
        for (orxActivation* target = activation; target > activations.get(); target--) {
            bool traps = target->trap.mode == orxErrorTrap::ResumeNext ||
                         (target->trap.mode == orxErrorTrap::GoTo && !target->trap.isActive);
            if (traps) return EnterHandler(*target, error, cameBehind && target == activation);
        }
    }
    return StopOrGoOn(explainedError(instance, error, failedBuiltin), cameBehind);
}

int16_t orxInterpreter::EnterHandler(orxActivation& target, const orxError& error, bool cameBehind) {
    while (activation != &target) {
        DropResult();
        ReturnFromProc(ReturnMode::Normal);
    }
    NoteError(error);
    if (instance.callbacks.errorHandler) instance.callbacks.errorHandler();
    target.EndPending(thread);
    if (target.trap.mode == orxErrorTrap::ResumeNext) return GoOn(cameBehind);
    target.trap.isActive = true;
    target.trap.failedStatement = StatementOffset();
    target.trap.resumesBehind = cameBehind;
    target.needsCleanUp = true;
    target.next = target.code->At(target.trap.handler);
    return 0;
}

// With the statement behind the failed one. 0, or that there is none.
int16_t orxInterpreter::GoOn(bool hasEnded) {
    activation->next = GoOnBehind(StatementOffset(), hasEnded);
    return activation->next ? 0 : Message::NoMoreCode;
}

// No handler takes the error: the host decides.
int16_t orxInterpreter::StopOrGoOn(const orxError& error, bool cameBehind) {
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
            // A running handler goes on as if this error had not been.
            if (activation->trap.isActive) thread.error = earlier;
            activation->EndPending(thread);
            return GoOn(cameBehind);
        }
    }
    if (!stoppedAs) stoppedAs = isInterruption ? ORX_THREAD_SUSPENDED : ORX_THREAD_STOPPED;
    // A debugger's stop changes nothing for the macro, and a running handler keeps its error.
    bool isOver = error.code > 0 && !activation->trap.isActive;
    thread.errorAfterStop = isOver ? orxThread::ErrorState{} : earlier;
    return code;
}

const orxInstruction* orxInterpreter::GoOnBehind(uint16_t statementOffset, bool hasEnded) {
    result = 0;
    if (hasEnded) return activation->code->At(statementOffset);
    return SkipStatement(statementOffset) ? activation->next : nullptr;
}

// False when that was the last one of the run.
bool orxInterpreter::SkipStatement(uint16_t statementOffset) {
    const orxPreparedCode& code = *activation->code;
    uint32_t offset = statementOffset;
    offset += orxInstructionLength(code.pcode + offset, code.size - offset);
    uint32_t statement = code.StatementFrom(offset);
    if (statement == code.size) return ReturnFromProc(ReturnMode::Normal);
    activation->next = activation->code->At(statement);
    return true;
}

uint16_t orxInterpreter::StatementOffset() const {
    return activation->code->OffsetOf(activation->statement);
}

// Takes effect when the running statement has ended.
ORX_ERROR orxInterpreter::SetStatementOffset(uint16_t offset) {
    requestedOffset = offset;
    attention = true;
    return 0;
}
