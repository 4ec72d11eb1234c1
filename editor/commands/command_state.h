#pragma once

#include "editor/commands/command.h"
#include "runner/run_state.h"

enum class WindowKind { none, editor, console, variables };

// What else decides whether a command makes sense now.
struct CommandFacts {
    bool canUndo = false;  // all of these in the active window
    bool canRedo = false;
    bool hasSelection = false;
    bool isEditable = false;

    bool hasMacro = false;  // in front, perhaps beside the active window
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

// From the console and the variables too, these are for the macro in front.
bool isForMacroInFront(RunState runState, Command command);

CommandState commandState(RunState runState, WindowKind window, Command command, const CommandFacts& facts);
