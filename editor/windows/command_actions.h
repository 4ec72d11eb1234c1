#pragma once

#include "editor/commands/command_state.h"
#include "windows/menus/command_menus.h"

// The editor's commands in its menus and tool bar.
class CommandActions : public CommandMenus<Command> {
public:
    CommandActions(QMainWindow& window, std::function<void(Command)> run);

    void Update(const std::function<CommandState(Command)>& stateOf);
};
