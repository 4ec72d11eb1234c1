#pragma once

#include <cstdint>

#include "editor/host/run_state.h"
#include "orx.h"

class CEngineHost;

// The commands of a debugger's user, and the pause that waits for them inside the running macro.
class Debugger {
public:
    explicit Debugger(CEngineHost& engineHost) : host(engineHost) {}

    // They start the active document's macro, or tell a paused one how to go on.
    void RunCommand();
    void StepIntoCommand();
    void StepOverCommand();
    void StepOutCommand();
    void AnimateCommand();
    void PauseOrHalt();  // pauses a running macro, ends a paused one
    void Halt();
    void ChangeAnimateDelay(int steps);

    // How often the engine asks. 0: the host's interval while a macro runs freely, n: every n ms, -1: at
    // every statement.
    void SetStatementCallback(int16_t interval);
    static ORX_ERROR DebugStatementCallback(ORX_ERROR reason, orxContext* context);

    bool asksWhileRunning = true;  // else only breakpoints, errors and steps reach the host

private:
    CEngineHost& host;
};
