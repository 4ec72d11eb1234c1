#pragma once

// What the user sees of the macro's progress, and what a command asked for.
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
