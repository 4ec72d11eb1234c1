#pragma once

// The state of the debugger, which commands and the running macro change.
enum class RunState {
    editing,  // no macro runs
    error,    // the same after a failed compile, while its errors are listed
    running,
    steppingInto,
    steppingOver,
    steppingOut,
    paused,
    animating,
    haltRequested,   // the macro ends at its next statement
    pauseRequested,  // the macro pauses at its next statement
};

constexpr bool isIdleState(RunState state) {
    return state == RunState::editing || state == RunState::error;
}
