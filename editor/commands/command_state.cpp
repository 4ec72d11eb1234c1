/*
 * Decides whether a command is enabled and checked, from the run state, the kind of the active
 * window and a set of facts. commandState first settles the cases that depend on the window, then
 * searches the tables that tablesOf picks for the run state, and hostTable last. The first row
 * found for a command wins, so an earlier table overrides a later one. A row either gives the
 * answer itself or passes the command on to stateByFacts. A command without a row in the searched
 * tables is disabled. Nothing is stored between calls.
 */
#include "editor/commands/command_state.h"

#include <algorithm>
#include <optional>
#include <span>

namespace {

using enum Command;

enum class Rule { enabled, disabled, byFacts };

struct Row {
    Command command;
    Rule rule;
};

// Commands missing here fall through to hostTable, so stepOver and stop, which are missing there
// too, are off while editing.
constexpr Row editingTable[] = {
    {close, Rule::enabled},      {save, Rule::enabled},        {saveAs, Rule::enabled},
    {print, Rule::enabled},      {selectAll, Rule::enabled},   {setFont, Rule::enabled},
    {editDialog, Rule::enabled}, {changeValue, Rule::enabled}, {undo, Rule::byFacts},
    {redo, Rule::byFacts},       {replace, Rule::byFacts},     {cut, Rule::byFacts},
    {copy, Rule::byFacts},       {paste, Rule::byFacts},       {clear, Rule::byFacts},
    {compile, Rule::enabled},    {run, Rule::enabled},         {animate, Rule::enabled},
    {stepInto, Rule::enabled},
};
// Searched before editingTable and only adds to it, as the two share no command. No other table
// has these two, so they are off in the other states.
constexpr Row errorTable[] = {{nextError, Rule::enabled}, {previousError, Rule::enabled}};
// The disabled rows are needed: without them the search would go on to hostTable, which enables
// toggleBreakpoint and lets the facts enable find and runToCursor.
constexpr Row runningTable[] = {
    {exit, Rule::enabled},  {stop, Rule::enabled},
    {pause, Rule::enabled}, {toggleBreakpoint, Rule::disabled},
    {find, Rule::disabled}, {runToCursor, Rule::disabled},
};
// Undo, cut, paste and replace are missing here and in hostTable, which keeps them off while a
// macro is paused.
constexpr Row debuggingTable[] = {
    {exit, Rule::enabled},        {print, Rule::enabled},   {selectAll, Rule::enabled},
    {setFont, Rule::enabled},     {run, Rule::enabled},     {stepInto, Rule::enabled},
    {stepOver, Rule::enabled},    {stop, Rule::enabled},    {pause, Rule::enabled},
    {stepOut, Rule::enabled},     {animate, Rule::enabled}, {toggleBreakpoint, Rule::enabled},
    {changeValue, Rule::enabled}, {copy, Rule::byFacts},
};
// Laid over debuggingTable: its disabled rows hide the enabled ones there. So stepInto is off,
// while copy, which has no row here, still gets its rule from debuggingTable.
constexpr Row animatingTable[] = {
    {animateFaster, Rule::enabled}, {animateSlower, Rule::enabled}, {pause, Rule::enabled},
    {stepInto, Rule::disabled},     {stepOver, Rule::disabled},     {stepOut, Rule::disabled},
    {animate, Rule::disabled},      {runToCursor, Rule::disabled},
};
// The fallback for each state. A command that must be off during a run although it has a row here
// needs a disabled row in a table that is searched earlier.
constexpr Row hostTable[] = {
    {escape, Rule::enabled},
    {helpContents, Rule::enabled},
    {about, Rule::enabled},
    {languageReference, Rule::enabled},
    {help, Rule::enabled},
    {newMacro, Rule::enabled},
    {open, Rule::enabled},
    {exit, Rule::enabled},
    {tile, Rule::enabled},
    {cascade, Rule::enabled},
    {closeAll, Rule::enabled},
    {arrangeIcons, Rule::enabled},
    {arrange, Rule::enabled},
    {toggleBreakpoint, Rule::enabled},
    {variables, Rule::byFacts},
    {console, Rule::byFacts},
    {dumpAfterCompile, Rule::byFacts},
    {wordUnits, Rule::byFacts},
    {runTimeCallback, Rule::byFacts},
    {runToCursor, Rule::byFacts},
    {find, Rule::byFacts},
    {findNext, Rule::byFacts},
    {findPrevious, Rule::byFacts},
    {logToFile, Rule::byFacts},
};

using Tables = std::span<const std::span<const Row>>;

// The tables of a run state, in the order in which they are searched.
Tables tablesOf(RunState state, WindowKind window) {
    // Static, because the returned span only points to these arrays and is read after the function
    // has returned.
    static constexpr std::span<const Row> editing[] = {editingTable};
    static constexpr std::span<const Row> error[] = {errorTable, editingTable};
    static constexpr std::span<const Row> running[] = {runningTable};
    static constexpr std::span<const Row> animating[] = {animatingTable, debuggingTable};
    static constexpr std::span<const Row> debugging[] = {debuggingTable};
    // A run hides the editors, but can still be stopped.
    if (window == WindowKind::none) return isIdleState(state) ? Tables() : Tables(running);
    switch (state) {
        case RunState::editing: return editing;
        // Only an active editor gets the error commands. With the console or the variables active,
        // an error counts as plain editing.
        case RunState::error: return window == WindowKind::editor ? Tables(error) : Tables(editing);
        case RunState::animating: return animating;
        case RunState::paused:
        case RunState::steppingInto: return debugging;
        default: return running;
    }
}

// Empty means that the table says nothing about the command, which differs from Rule::disabled:
// the search then goes on in the next table.
std::optional<Rule> findRule(std::span<const Row> table, Command command) {
    auto found = std::ranges::find(table, command, &Row::command);
    return found == table.end() ? std::nullopt : std::optional(found->rule);
}

// The tables are the same for all windows, but these commands need an editor with a macro.
bool needsEditor(Command command) {
    switch (command) {
        case saveAs:
        case print:
        case editDialog:
        case toggleBreakpoint:
        case runToCursor: return true;
        default: return false;
    }
}

// A single value in the braces sets isEnabled and leaves isChecked false. The switches from
// console to runTimeCallback are always enabled here, and their fact only sets the check mark. A
// row with Rule::byFacts needs a case here, or its command stays disabled.
CommandState stateByFacts(WindowKind window, Command command, const CommandFacts& facts) {
    bool hasWindow = window != WindowKind::none;
    switch (command) {
        case undo: return {facts.canUndo};
        case redo: return {facts.canRedo};
        case cut:
        case clear: return {facts.hasSelection && facts.isEditable};
        case copy: return {facts.hasSelection};
        case paste:
        case replace: return {facts.isEditable};
        case find:
        case runToCursor: return {hasWindow};
        case findNext:
        case findPrevious: return {hasWindow && facts.hasSearchText};
        case console: return {true, facts.isConsoleShown};
        case variables: return {true, facts.areVariablesShown};
        case dumpAfterCompile: return {true, facts.dumpsAfterCompile};
        case logToFile: return {true, facts.logsToFile};
        case wordUnits: return {true, facts.usesWordUnits};
        case runTimeCallback: return {true, facts.asksWhileRunning};
        default: return {};
    }
}

}  // namespace

// Holds only while idle. During a run the same commands go through the tables, so stepInto then
// acts on the running macro from a pane as well.
bool isForMacroInFront(RunState runState, Command command) {
    switch (command) {
        case save:
        case compile:
        case run:
        case animate:
        case stepInto: return isIdleState(runState);
        default: return false;
    }
}

CommandState commandState(RunState runState, WindowKind window, Command command, const CommandFacts& facts) {
    if (window != WindowKind::editor && needsEditor(command)) return {};
    const bool isPane = window == WindowKind::console || window == WindowKind::variables;
    // Must come before the tables, which would enable save or compile from a pane even without a
    // macro. With the console active while editing, compile is enabled exactly if hasMacro is set.
    if (isPane && isForMacroInFront(runState, command)) return {facts.hasMacro};
    if (command == changeValue && window == WindowKind::console) return {};
    std::optional<Rule> rule;
    for (std::span<const Row> table : tablesOf(runState, window)) {
        // Keeps the first rule found; later tables are no longer asked.
        if (!rule) rule = findRule(table, command);
    }
    if (!rule) rule = findRule(hostTable, command);
    if (rule == Rule::byFacts) return stateByFacts(window, command, facts);
    // An empty rule equals neither value, so an unlisted command ends up disabled here.
    return {rule == Rule::enabled};
}
