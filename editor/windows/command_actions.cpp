/*
 * Supplies the editor's commands to the shared menu code and keeps their actions up to date. A
 * constant table pairs commands with coloured strokes, commandIcon looks a command up in it, and
 * the constructor hands that function to CommandMenus with the texts, the menus and the function
 * to run. Afterwards Update carries the state of the commands over to the actions.
 */
#include "editor/windows/command_actions.h"

#include "windows/menus/command_drawings.h"

namespace {

// Shared by find and findNext, so a change here alters both icons.
constexpr const char* glass = "O8 8 5 M12 12 L16 16";

// An entry holds a command and one or two strokes, each an ink with a path. Related commands share
// a stroke and differ in the other: nextError and previousError have the same red one, and only
// the blue arrow is turned round.
constexpr CommandDrawing<Command> drawings[] = {
    {Command::newMacro, {{Ink::line, drawnPage}}},
    {Command::open, {{Ink::line, drawnFolder}}},
    {Command::save, {{Ink::line, drawnDisk}}},
    {Command::saveAs,
     {{Ink::line, "M10 15 L3 15 L3 3 L13 3 L15 5 L15 8 M6 3 L6 7 L12 7 L12 3"},
      {Ink::blue, "M10 15 L16 9 M10 15 L10 13"}}},
    {Command::editDialog, {{Ink::line, drawnDialog}, {Ink::blue, drawnDialogButton}}},
    {Command::copy, {{Ink::line, drawnCopies}}},
    {Command::cut, {{Ink::line, drawnScissors}}},
    {Command::paste, {{Ink::line, drawnClipboard}}},
    {Command::undo, {{Ink::line, drawnWayBack}}},
    {Command::find, {{Ink::line, glass}}},
    {Command::findNext, {{Ink::line, glass}, {Ink::blue, "M13 4 L17 4 L15 7 Z"}}},
    {Command::replace,
     {{Ink::line, "M2 3 L8 3 M2 6 L8 6 M10 12 L16 12 M10 15 L16 15"},
      {Ink::blue, "M11 4 L15 4 L15 9 M13 7 L15 9 L17 7"}}},
    {Command::compile, {{Ink::line, drawnPage}, {Ink::green, "M6 10 L8 13 L12 7"}}},
    {Command::run, {{Ink::green, "M5 3 L15 9 L5 15 Z"}}},
    {Command::animate, {{Ink::green, "M3 4 L9 9 L3 14 Z M10 4 L16 9 L10 14 Z"}}},
    {Command::pause, {{Ink::blue, "M5 4 L8 4 L8 14 L5 14 Z M10 4 L13 4 L13 14 L10 14 Z"}}},
    {Command::stop, {{Ink::red, "M4 4 L14 4 L14 14 L4 14 Z"}}},
    {Command::stepOver,
     {{Ink::line, "O9 14 2"}, {Ink::blue, "M3 10 L4 6 L9 4 L14 6 L15 9 M12 8 L15 10 L17 7"}}},
    {Command::stepInto, {{Ink::line, "O9 14 2"}, {Ink::blue, "M9 2 L9 10 M6 7 L9 10 L12 7"}}},
    {Command::stepOut, {{Ink::line, "O9 14 2"}, {Ink::blue, "M9 10 L9 2 M6 5 L9 2 L12 5"}}},
    {Command::runToCursor,
     {{Ink::green, "M2 4 L8 8 L2 12 Z"}, {Ink::line, "M11 3 L15 3 M13 3 L13 14 M11 14 L15 14"}}},
    {Command::toggleBreakpoint, {{Ink::red, "O9 9 5 Z"}}},
    {Command::console, {{Ink::line, "M2 3 L16 3 L16 15 L2 15 L2 3 M4 6 L7 8 L4 10 M8 11 L12 11"}}},
    {Command::variables, {{Ink::line, "M2 3 L16 3 L16 15 L2 15 L2 3 M8 3 L8 15 M2 7 L16 7 M2 11 L16 11"}}},
    {Command::nextError,
     {{Ink::red, "O6 9 4 M4 7 L8 11 M8 7 L4 11"}, {Ink::blue, "M14 4 L14 14 M11 11 L14 14 L17 11"}}},
    {Command::previousError,
     {{Ink::red, "O6 9 4 M4 7 L8 11 M8 7 L4 11"}, {Ink::blue, "M14 14 L14 4 M11 7 L14 4 L17 7"}}},
    {Command::help, {{Ink::blue, "M6 6 L7 4 L11 4 L12 6 L12 8 L9 10 L9 12 M9 15 L9 15.5"}}},
};

}  // namespace

// Binds the table to the lookup, as the base class takes a function of the command alone.
static QIcon commandIcon(Command command) {
    return iconIn(drawings, command);
}

CommandActions::CommandActions(QMainWindow& window, std::function<void(Command)> run)
    : CommandMenus(window, commandTexts(), &CommandText::tip, commandMenus(), commandIcon, std::move(run)) {}

// Calls stateOf once for each action, so the caller decides when the states are read. Nothing is
// remembered here from the call before.
void CommandActions::Update(const std::function<CommandState(Command)>& stateOf) {
    for (auto [command, action] : actions) {
        CommandState state = stateOf(command);
        action->setEnabled(state.isEnabled);
        // Actions that are not checkable ignore isChecked. setChecked emits toggled but not
        // triggered, so a slot on triggered does not run when the state is refreshed.
        if (action->isCheckable()) action->setChecked(state.isChecked);
    }
}
