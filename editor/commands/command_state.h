#pragma once

#include "editor/commands/command.h"
#include "runner/run_state.h"

enum class WindowKind { none, editor, console, variables };

// What the state of some commands depends on.
struct CommandFacts {
    bool canUndo = false;  // this and the next three: in the active window
    bool canRedo = false;
    bool hasSelection = false;
    bool isEditable = false;

    bool hasMacro = false;  // an editor is shown, even if another window is active
    bool hasSearchText = false;
    bool isConsoleShown = false;
    bool areVariablesShown = false;
    bool dumpsAfterCompile = false;
    bool logsToFile = false;
    bool usesWordUnits = false;
    bool asksWhileRunning = false;
};

struct CommandState {
    bool isEnabled = false;
    bool isChecked = false;

    bool operator==(const CommandState&) const = default;
};

// Whether the command is for the macro in front, even if the console or the variables are active.
bool isForMacroInFront(RunState runState, Command command);

CommandState commandState(RunState runState, WindowKind window, Command command, const CommandFacts& facts);
