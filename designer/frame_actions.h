#pragma once

#include "designeragent/commands/command_target.h"
#include "windows/menus/command_menus.h"

// The designer's commands in its menus and tool bars.
class FrameActions : public CommandMenus<DesignerCommand> {
public:
    FrameActions(QMainWindow& mainWindow, std::function<void(DesignerCommand)> run);

    void Update(const std::function<CommandState(DesignerCommand)>& stateOf);

private:
    QMainWindow& window;
};
