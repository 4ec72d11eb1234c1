#include "editor/windows/command_actions.h"

#include "editor/windows/command_icons.h"

CommandActions::CommandActions(QMainWindow& window, std::function<void(Command)> run)
    : CommandMenus(window, commandTexts(), &CommandText::tip, commandMenus(), commandIcon, std::move(run)) {}

void CommandActions::Update(const std::function<CommandState(Command)>& stateOf) {
    for (auto [command, action] : actions) {
        CommandState state = stateOf(command);
        action->setEnabled(state.isEnabled);
        if (action->isCheckable()) action->setChecked(state.isChecked);
    }
}
