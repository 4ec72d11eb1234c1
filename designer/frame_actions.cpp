#include "designer/frame_actions.h"

#include <algorithm>

#include "designer/command_icons.h"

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
        action->setText(state.menuText.empty() ? text.menu : QString::fromStdString(state.menuText));
        action->setVisible(state.isShown);
    }
    for (QAction* menu : window.menuBar()->actions()) {
        auto isShown = [](const QAction* action) { return action->isVisible() && !action->isSeparator(); };
        menu->setVisible(std::ranges::any_of(menu->menu()->actions(), isShown));
    }
}
