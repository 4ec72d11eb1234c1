#pragma once

#include <cstdint>
#include <set>
#include <utility>

#include "orx.h"
#include "runner/run_state.h"

class EngineHost;

// The debugger's commands, and the pause inside the running macro that waits for them.
class Debugger {
public:
    explicit Debugger(EngineHost& engineHost) : host(engineHost) {}

    // They start the macro in the window in front, or tell a paused one how to go on.
    void RunCommand();
    void StepIntoCommand();
    void StepOverCommand();
    void StepOutCommand();
    void AnimateCommand();
    void PauseOrHalt();  // pauses a running macro, ends a paused one
    void Halt();

    static constexpr int animateStep = 100;  // milliseconds
    void ChangeAnimateDelay(int milliseconds);
    int AnimateDelay() const { return animateDelay; }  // at each statement

    // How often the engine calls DebugStatementCallback. 0: at the host's interval, n: every n ms, -1: at
    // every statement.
    void SetStatementCallback(int16_t interval);
    static ORX_ERROR DebugStatementCallback(ORX_ERROR reason, orxContext* context);

    bool asksWhileRunning = true;  // false: the host is called for breakpoints, errors and steps alone

private:
    void Start(RunState state, int16_t interval);
    void GoOn(RunState state, int16_t interval);
    void StepBehind(RunState state, int callDepth);

    ORX_ERROR Answer(ORX_ERROR reason, orxContext* context, orxThread* thread, const ORX_THREAD_INFO& info);
    bool StopsAtStatement(orxThread* thread, const ORX_THREAD_INFO& info) const;
    bool HasEditor(orxThread* thread, const ORX_THREAD_INFO& info);
    ORX_ERROR Pause(ORX_ERROR reason, orxThread* thread, const ORX_THREAD_INFO& info);
    ORX_ERROR WaitForCommand();
    void WaitWhileAnimating();

    EngineHost& host;
    int animateDelay = 0;
    orxThread* stepThread = nullptr;  // of a step over or out, which ends at this call depth or above
    int stepDepth = 0;
    std::set<std::pair<ORX_MODULE, int>> hiddenProcedures;  // without an editor; since the last command
};
