/*
 * Runs the debugger's commands and decides, each time the engine calls back, whether the macro
 * goes on, pauses or ends. Commands don't touch the macro directly: they set the host's run state
 * and the callback interval, and the callback reads the state. A pause is a loop inside the
 * callback, in WaitForCommand, which handles events until a command changes the state; its return
 * value then tells the engine how to go on. So commands run nested in the callback of the macro
 * that they control.
 */
#include "runner/debugger.h"

#include <algorithm>

#include "runner/engine_host.h"

static constexpr ORX_ERROR atStatement = 0;
// Run-time errors are positive, but a failed assertion is negative and needs a test of its own.
static constexpr ORX_ERROR atFailedAssertion = -1098;
static constexpr ORX_ERROR cannotAnswer = 1;
static constexpr int16_t everyStatement = -1;

// ---- Commands

void Debugger::Start(RunState state, int16_t interval) {
    if (host.runs.Depth() > 0) return;  // one is still being prepared
    RunRequest request;
    request.state = state;
    request.callbackInterval = interval;
    request.commandLine = "";
    request.stopsAtBreakpoints = true;
    // Global variables of the last run, whose declarations may have changed.
    if (orxInstance* instance = host.Instance()) OrxFreeMacroGlobals(instance);
    hiddenProcedures.clear();
    host.RunMacro(host.GetActiveDocument(), request);
}

void Debugger::GoOn(RunState state, int16_t interval) {
    // An editor may have been opened during the pause, so what was found out about procedures
    // holds for one command only.
    hiddenProcedures.clear();
    SetStatementCallback(interval);
    host.SetRunState(state);
}

void Debugger::RunCommand() {
    RunState state = host.GetRunState();
    if (isIdleState(state)) return Start(RunState::running, 0);
    if (state == RunState::paused || state == RunState::animating) GoOn(RunState::running, 0);
}

void Debugger::StepIntoCommand() {
    if (isIdleState(host.GetRunState())) return Start(RunState::steppingInto, everyStatement);
    if (host.GetRunState() == RunState::paused) GoOn(RunState::steppingInto, everyStatement);
}

void Debugger::AnimateCommand() {
    if (isIdleState(host.GetRunState())) return Start(RunState::animating, everyStatement);
    if (host.GetRunState() == RunState::paused) GoOn(RunState::animating, everyStatement);
}

void Debugger::StepOverCommand() {
    if (host.GetRunState() == RunState::paused) StepBehind(RunState::steppingOver, 0);
}

void Debugger::StepOutCommand() {
    if (isIdleState(host.GetRunState())) return RunCommand();
    if (host.GetRunState() == RunState::paused) StepBehind(RunState::steppingOut, 1);
}

// Stops at the next statement with a call depth of at most the present one, less the calls that have to end.
void Debugger::StepBehind(RunState state, int endingCalls) {
    ORX_THREAD_INFO info{};
    stepThread = host.calls.CurrentThread();
    // If the engine can't tell the depth, the macro stays paused.
    if (OrxGetThreadInfo(stepThread, &info, sizeof info)) return;
    // Paused at depth 3, a step over ends at a statement of depth 3 or less, a step out at one of
    // depth 2 or less. Statements of deeper calls are passed.
    stepDepth = info.callDepth - endingCalls;
    GoOn(state, everyStatement);
}

void Debugger::PauseOrHalt() {
    switch (host.GetRunState()) {
        case RunState::editing:
        case RunState::haltRequested: break;
        case RunState::error:
        case RunState::paused:
        // A second request, made before the macro has answered the first, ends it.
        case RunState::pauseRequested: Halt(); break;
        default: host.SetRunState(RunState::pauseRequested);
    }
}

void Debugger::Halt() {
    if (isIdleState(host.GetRunState())) return host.SetRunState(RunState::editing);
    // The state is set before the engine is told, so that a callback that still comes is answered
    // with ORX_HALTED.
    host.SetRunState(RunState::haltRequested);
    // Ends also a call that waits for a database or another program.
    if (orxThread* thread = host.runs.InnermostThread()) OrxThreadHalt(thread);
}

void Debugger::ChangeAnimateDelay(int milliseconds) {
    animateDelay = std::max(0, animateDelay + milliseconds);
}

// ---- Inside the running macro

void Debugger::SetStatementCallback(int16_t interval) {
    // If asksWhileRunning is false, the 0 goes to the engine as it is.
    if (interval == 0 && asksWhileRunning) interval = host.GetCallbackInterval();
    OrxSetCallBackEx(host.Instance(), DebugStatementCallback, interval, 1);
}

ORX_ERROR Debugger::DebugStatementCallback(ORX_ERROR reason, orxContext* context) {
    EngineHost* host = EngineHost::HostFromContext(context);
    orxThread* thread = nullptr;
    ORX_THREAD_INFO info{};
    if (!host || OrxContext(context, ORX_CONTEXT_THREAD, &thread)) return cannotAnswer;
    if (OrxGetThreadInfo(thread, &info, sizeof info)) return cannotAnswer;
    return host->debugger.Answer(reason, context, thread, info);
}

// Whether the program that made the thread wants OrxCallProcObject to return at each callback.
static bool isWantedBack(orxThread* thread) {
    constexpr ORX_LONG interrupted = 1234567890;
    ORX_LONG value = 0;
    return OrxGetClientThreadData(thread, &value) == 0 && value == interrupted;
}

ORX_ERROR Debugger::Answer(ORX_ERROR reason, orxContext* context, orxThread* thread,
                           const ORX_THREAD_INFO& info) {
    // Dialogs and message boxes don't handle Ctrl+Break.
    bool servesDialog = info.dialogOwner;
    // The key is taken before the state is read below, so that a pause or halt it asks for counts
    // at this very callback.
    bool breakKey = host.TakeBreakKey();
    if (breakKey) PauseOrHalt();

    bool isError = reason > 0 || reason == atFailedAssertion;
    HostNotice notice{.event = isError ? HostEvent::runTimeError : HostEvent::statement,
                      .code = reason,
                      .thread = thread,
                      .context = context};
    // The host's listeners come first and can settle the answer, in which case neither events are
    // handled nor a pause is made.
    switch (host.Notify(notice)) {
        case haltMacro: return ORX_HALTED;
        case runOn: host.SetRunState(RunState::running); return 0;
        case answerWithCode: return notice.code;
        default: break;
    }
    // Handling events can run commands that change the run state, which is why it is read only
    // afterwards. While a dialog is served, this happens only after Ctrl+Break.
    if (reason == atStatement && (!servesDialog || breakKey)) host.HandleEvents();
    RunState state = host.GetRunState();
    if (isIdleState(state) || state == RunState::haltRequested) return ORX_HALTED;
    if (isError) {
        host.runs.ReportRunError(thread);
        return Pause(reason, thread, info);
    }
    if (state == RunState::running && reason == atStatement)
        return isWantedBack(thread) ? ORX_INTERRUPTED : 0;
    ThreadRunRecord* run = host.runs.RecordOf(thread);
    bool stops = reason == ORX_INTERRUPTED;
    if (reason == atStatement) stops = StopsAtStatement(thread, info);
    // A thread without a run record passes its breakpoints.
    if (reason == ORX_AT_BREAKPOINT) stops = run && run->stopsAtBreakpoints;
    if (stops) return Pause(reason, thread, info);
    // A breakpoint that doesn't stop is answered with 0, so that the macro runs on; other reasons
    // go back unchanged.
    return reason == ORX_AT_BREAKPOINT ? ORX_ERROR{0} : reason;
}

bool Debugger::StopsAtStatement(orxThread* thread, const ORX_THREAD_INFO& info) const {
    switch (host.GetRunState()) {
        case RunState::steppingOver:
        // Statements of other threads don't end the step, whatever their depth.
        case RunState::steppingOut: return thread == stepThread && info.callDepth <= stepDepth;
        default: return true;
    }
}

// Remembers procedures without an editor, as stepping asks at each statement, and searching files is slow.
bool Debugger::HasEditor(orxThread* thread, const ORX_THREAD_INFO& info) {
    const std::pair procedure(info.module, info.procedure);
    if (hiddenProcedures.contains(procedure)) return false;
    const bool hasEditor = host.calls.HasEditor(thread);
    if (!hasEditor) hiddenProcedures.insert(procedure);
    return hasEditor;
}

// In a procedure without an editor, a macro doesn't pause: it goes on, and an error ends it. A pause that the
// user asked for shows the nearest call with an editor.
ORX_ERROR Debugger::Pause(ORX_ERROR reason, orxThread* thread, const ORX_THREAD_INFO& info) {
    bool isError = reason > 0 || reason == atFailedAssertion;
    RunState before = host.GetRunState();
    const bool isWished = before == RunState::pauseRequested;
    // If no call can be shown, the macro has to run on; putting back pauseRequested would make it
    // try again at each callback.
    if (isWished) before = RunState::running;
    bool isShown = isWished || HasEditor(thread, info);
    if (isShown) {
        // While animating, a plain statement keeps its state, so that WaitForCommand goes on by
        // itself after the delay. A breakpoint or an error turns the animation into a real pause.
        if (before != RunState::animating || reason != atStatement) host.SetRunState(RunState::paused);
        isShown = isWished ? host.calls.ShowNearestCall(thread) : host.calls.ShowCallFrame(thread, 1);
        // The paused state was set too early if no editor could be shown, so the earlier one is
        // put back.
        if (!isShown) host.SetRunState(before);
    }
    if (!isShown) {
        if (ThreadRunRecord* run = host.runs.RecordOf(thread)) run->isErrorReported = isError;
        return isError ? reason : ORX_ERROR{0};
    }
    host.calls.ShowCallStack(thread);
    ORX_ERROR answer = WaitForCommand();
    if (isError) host.StatusPrintf("%s", "");  // so that the next pause doesn't show it
    host.calls.Forget();
    return answer;
}

ORX_ERROR Debugger::WaitForCommand() {
    ORX_ERROR answer = 0;
    for (bool waits = true; waits;) {
        host.HandleEvents();
        switch (host.GetRunState()) {
            case RunState::paused:
                host.TakeBreakKey();  // in the windows of the debugger it is a command
                host.breakpoints.ClearTemporaryStop();
                host.WaitForEvent();
                break;
            // Comes from Ctrl+Break or the command during an animation; the next round waits as
            // for any pause.
            case RunState::pauseRequested: host.SetRunState(RunState::paused); break;
            case RunState::animating:
                WaitWhileAnimating();
                // If the state is still animating, the delay is over and the macro goes on.
                // Otherwise a command came, and the next round looks at the new state.
                waits = host.GetRunState() != RunState::animating;
                break;
            case RunState::running:
            case RunState::steppingInto:
            case RunState::steppingOver:
            case RunState::steppingOut: waits = false; break;
            // A halt request or an idle state ends the macro.
            default: answer = ORX_HALTED; waits = false;
        }
    }
    return answer;
}

void Debugger::WaitWhileAnimating() {
    using namespace std::chrono;
    auto end = steady_clock::now() + milliseconds(animateDelay);
    while (host.GetRunState() == RunState::animating && steady_clock::now() < end) {
        // An event can end the wait early, so the rest is worked out anew: with a delay of 300 ms
        // and an event after 120, 180 remain. Rounding up avoids waits of 0 ms for the last
        // fraction.
        host.WaitForEvent(static_cast<int>(ceil<milliseconds>(end - steady_clock::now()).count()));
        host.HandleEvents();
    }
}
