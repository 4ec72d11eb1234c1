/*
 * Gives the designer's commands their icons and keeps their menu entries up to date. The
 * constructor hands the texts, the menus, the icons and the function that runs a command to
 * CommandMenus, which this class extends. Update then asks the given function for the state of
 * each command, and hides the menus in which nothing is left to choose.
 */
#include "designer/frame_actions.h"

#include <algorithm>

#include "windows/menus/command_drawings.h"

namespace {

using enum DesignerCommand;
// Two strokes that cross at 14,14. The outline of newClass stops at 15,9 and 9,13, which leaves
// that corner free.
constexpr const char* plus = "M14 11 L14 17 M11 14 L17 14";

constexpr CommandDrawing<DesignerCommand> drawings[] = {
    {newUniverse, {{Ink::line, drawnPage}}},
    {open, {{Ink::line, drawnFolder}}},
    {save, {{Ink::line, drawnDisk}}},
    {undo, {{Ink::line, drawnWayBack}}},
    {redo, {{Ink::line, "M12 3 L16 7 L12 11 M16 7 L7 7 L3 10 L5 15 L11 15"}}},
    {cut, {{Ink::line, drawnScissors}}},
    {copy, {{Ink::line, drawnCopies}}},
    {paste, {{Ink::line, drawnClipboard}}},
    {clear, {{Ink::red, "M4 4 L14 14 M14 4 L4 14"}}},
    {newClass, {{Ink::line, "M2 13 L2 3 L6 3 L8 5 L15 5 L15 9 M2 13 L9 13 M2 7 L15 7"}, {Ink::green, plus}}},
    {newObject, {{Ink::blue, "M8 2 L13 5 L13 9 L8 14 L3 11 L3 5 Z"}, {Ink::green, plus}}},
    {newCondition, {{Ink::blue, "M2 2 L14 2 L10 7 L10 11 L6 13 L6 7 L2 2"}, {Ink::green, plus}}},
    {acceptFormula, {{Ink::green, "M3 9 L7 14 L15 4"}}},
    {editItem,
     {{Ink::line, "M3 3 L15 3 L15 15 L3 15 L3 3 M6 6 L12 6 M6 9 L12 9"}, {Ink::blue, "M6 12 L9 12"}}},
    {cancelFormula, {{Ink::red, "M4 4 L14 14 M14 4 L4 14"}}},
};

}  // namespace

static QIcon commandIcon(DesignerCommand command) {
    return iconIn(drawings, command);
}

FrameActions::FrameActions(QMainWindow& mainWindow, std::function<void(DesignerCommand)> run)
    : CommandMenus(mainWindow, designerCommandTexts(), &DesignerCommandText::prompt, designerMenus(),
                   commandIcon, std::move(run)),
      window(mainWindow) {}

void FrameActions::Update(const std::function<CommandState(DesignerCommand)>& stateOf) {
    for (const DesignerCommandText& text : designerCommandTexts()) {
        QAction* action = actions[text.command];
        CommandState state = stateOf(text.command);
        action->setEnabled(state.isEnabled);
        if (text.isSwitch) action->setChecked(state.isChecked);
        // A text from the state replaces the usual one only as long as it is given.
        action->setText(state.menuText.empty() ? text.menu : QString::fromStdString(state.menuText));
        action->setVisible(state.isShown);
    }
    // Needs the visibility set by the loop above. Separators don't count, so a menu with nothing
    // else visible is hidden.
    for (QAction* menu : window.menuBar()->actions()) {
        auto isShown = [](const QAction* action) { return action->isVisible() && !action->isSeparator(); };
        menu->setVisible(std::ranges::any_of(menu->menu()->actions(), isShown));
    }
}
