/*
 * Holds the fixed tables that describe the commands of a macro editor: their texts and keys, the
 * layout of the menus and that of the tool bar. Three functions give read-only views of them.
 * Menus and tool bar name a command by its enum value alone, so its label and keys stand in one
 * place, however often it is offered. A new command therefore needs a row among the texts as well
 * as its places in the layouts.
 */
#include "editor/commands/command.h"

namespace {

using enum Command;

// Alternative keys are parted by a semicolon, as in "Ctrl+Z; Alt+Backspace". They can't simply be
// split at plus signs, since "Ctrl++" ends in the plus key itself. No key stands in two rows, and
// a new one must be free too: Ctrl+N and Ctrl+P already go to the next and previous error, not to
// New and Print. The closing true is set for the four options and for the two windows that can be
// shown or hidden.
constexpr CommandText texts[] = {
    {newMacro, "&New", "", "Create new macro", "New Macro File"},
    {open, "&Open...", "Ctrl+O", "Open existing macro", "Open"},
    {save, "&Save", "Ctrl+S", "Save macro", "Save"},
    {saveAs, "Save &As...", "", "Save macro with new name", "Save As"},
    {close, "&Close", "Ctrl+F4", "", ""},
    {print, "&Print", "", "Print current buffer", ""},
    {exit, "E&xit", "Alt+F4", "Closes Quillon", ""},

    {undo, "&Undo", "Ctrl+Z; Alt+Backspace", "Undo", "Undo"},
    {redo, "Redo", "Ctrl+Y; Ctrl+Shift+Z", "Do again what was undone", "Redo"},
    {cut, "Cu&t", "Ctrl+X; Shift+Del", "Cut selection to Clipboard", "Cut"},
    {copy, "&Copy", "Ctrl+C; Ctrl+Ins", "Copy selection to Clipboard", "Copy"},
    {paste, "&Paste", "Ctrl+V; Shift+Ins", "Insert Clipboard contents at insertion point", "Paste"},
    {clear, "C&lear", "", "Delete selection", ""},
    {selectAll, "&Select All", "Ctrl+A", "Select all", ""},
    {setFont, "Set F&ont...", "", "Change the font for the window", ""},
    {find, "&Find...", "Ctrl+F", "Find text", "Find"},
    {replace, "&Replace...", "Alt+F3; Ctrl+R", "Find and replaces text", "Replace"},
    {findNext, "Find Ne&xt", "F3", "Find next", "Find Next"},
    {findPrevious, "Find Pre&vious", "Shift+F3", "Find previous", ""},
    {nextError, "&Next Error", "Ctrl+N", "", "Next Error"},
    {previousError, "Pr&evious Error", "Ctrl+P", "", "Previous Error"},
    {editDialog, "&Dialog", "", "Edit a dialog box", "Edit a dialog box"},

    {compile, "&Compile", "F6", "Check syntax of current macro", "Check"},
    {run, "&Run", "F5", "Run macro or continue macro execution", "Execute"},
    {stepInto, "&Debug", "F8", "Start debug or single step", "Step Into"},
    {stepOver, "Step Over", "F10", "Single step within subroutine", "Step Over"},
    {stepOut, "Step Out", "F4; Ctrl+F8", "Pause after subroutine completes", "Step Out"},
    {runToCursor, "Run to Cursor", "F7", "Continue execution and pause at current line", "Run to Cursor"},
    {animate, "Animate", "Ctrl+F5", "Run macro animate mode", "Animate"},
    {animateFaster, "Animate Faster", "Ctrl+-", "", ""},
    {animateSlower, "Animate Slower", "Ctrl++", "", ""},
    {pause, "Pause", "Ctrl+Pause", "Pause execution and enter debugger", "Pause"},
    {escape, "Pause or Stop", "Esc", "", ""},
    {stop, "Stop", "", "Halt execution", "Stop"},
    {toggleBreakpoint, "Toggle Breakpoint", "F9", "Set/Clear breakpoint at current line",
     "Toggle Breakpoint"},
    {changeValue, "Change Value...", "", "", ""},

    {dumpAfterCompile, "&Dump after compile", "", "Dump compiled file after compilation", "", true},
    {logToFile, "&Log To File", "", "Echo console output to quillon.log", "", true},
    {wordUnits, "&Word 6 Units", "", "Use Word 6 Dialog Units", "", true},
    {runTimeCallback, "&Run Time Callback", "", "Shut off runtime callback", "", true},

    {tile, "&Tile", "", "Arranges windows as non-overlapping tiles", ""},
    {cascade, "&Cascade", "", "Arranges windows so they overlap", ""},
    {arrangeIcons, "Arrange &Icons", "", "Arranges all icons in rows", ""},
    {arrange, "&Arrange", "", "Arrange windows", ""},
    {closeAll, "Close All", "", "Closes all files after prompting to save changes", ""},
    {console, "C&onsole", "Shift+F2; Ctrl+Shift+C", "Display/Hide console window", "Console", true},
    {variables, "&Variables", "F2", "Display/Hide variable window", "Variables", true},

    {help, "Help", "F1", "Help", "Help"},
    {helpContents, "&Contents...", "", "", ""},
    {languageReference, "&Basic Reference...", "", "Displays help", "Help"},
    {about, "&About ORX...", "", "Displays information about Orx", ""},
};

// The value none marks a gap between groups. It has no row in texts, so code that walks through a
// menu must check for it before it looks up a label.
constexpr Command fileMenu[] = {newMacro, open, save, saveAs, close, none, compile,
                                stepInto, run,  none, print,  none,  exit};
constexpr Command editMenu[] = {undo,    redo,      none,          cut,  copy,       paste, clear,
                                none,    nextError, previousError, none, editDialog, none,  find,
                                replace, findNext,  findPrevious,  none, selectAll,  none,  setFont};
constexpr Command optionsMenu[] = {dumpAfterCompile, logToFile, wordUnits, runTimeCallback};
constexpr Command windowMenu[] = {tile, cascade, arrangeIcons, arrange, closeAll, none, console, variables};
constexpr Command helpMenu[] = {helpContents, languageReference, about};

// Each entry refers to an array above, which lets the menus differ in length, from 3 entries in
// Help to 21 in Edit.
constexpr CommandMenu menus[] = {
    {"&File", fileMenu},     {"&Edit", editMenu}, {"&Options", optionsMenu},
    {"&Window", windowMenu}, {"&Help", helpMenu},
};

// Stepping over and out, running to the cursor, animation, pause, stop and breakpoints are offered
// here but in no menu. animateFaster, animateSlower and escape are in neither, so of these tables
// only their keys lead to them.
constexpr Command toolBar[] = {
    newMacro, open,     save,     saveAs,  none,        editDialog,       none, copy,    cut,       paste,
    undo,     find,     findNext, replace, none,        compile,          run,  animate, pause,     stop,
    none,     stepOver, stepInto, stepOut, runToCursor, toggleBreakpoint, none, console, variables, none,
    help};

}  // namespace

// The spans refer to constants that last as long as the program, so callers may keep them.
std::span<const CommandText> commandTexts() {
    return texts;
}

std::span<const CommandMenu> commandMenus() {
    return menus;
}

// Contains none as well, for the gaps between groups of buttons.
std::span<const Command> toolBarCommands() {
    return toolBar;
}
