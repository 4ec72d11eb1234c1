#include "designer/frame_actions.h"

#include <QAction>
#include <QMainWindow>
#include <QMenuBar>
#include <algorithm>

#include "designer/command_icons.h"
#include "windows/numbered_item.h"

FrameActions::FrameActions(QMainWindow& mainWindow) : QObject(&mainWindow), window(mainWindow) {
    for (const DesignerCommandText& text : designerCommandTexts()) {
        auto* action = new QAction(text.menu, &window);
        action->setShortcuts(QKeySequence::listFromString(text.keys));
        action->setStatusTip(text.prompt);
        QString keys = action->shortcut().toString(QKeySequence::NativeText);
        action->setToolTip(keys.isEmpty() ? QString(text.prompt) : QString("%1 (%2)").arg(text.prompt, keys));
        action->setIcon(commandIcon(text.command));
        // Buttons with texts keep their width, whatever Undo names in the menu.
        action->setIconText(QString(text.menu).remove('&').remove("..."));
        action->setIconVisibleInMenu(false);
        action->setCheckable(text.isSwitch);
        connect(action, &QAction::triggered, this,
                [this, command = text.command] { Q_EMIT triggered(command); });
        // Commands that stand in no menu have keys all the same.
        window.addAction(action);
        actions[text.command] = action;
    }
    for (const DesignerMenu& menu : designerMenus()) {
        QMenu* shown = window.menuBar()->addMenu(menu.title);
        for (DesignerCommand command : menu.commands) {
            if (command == DesignerCommand::none) {
                shown->addSeparator();
            } else {
                shown->addAction(actions[command]);
            }
        }
        if (!fileMenu) fileMenu = shown;
        if (std::ranges::count(menu.commands, DesignerCommand::cascade)) windowMenu = shown;
    }
}

void FrameActions::ShowRecentFiles(const std::vector<std::string>& paths) {
    qDeleteAll(recentFiles);
    recentFiles.clear();
    for (const std::string& path : paths) {
        auto* action =
            new QAction(numberedItem(recentFiles.size() + 1, QString::fromStdString(path)), fileMenu);
        connect(action, &QAction::triggered, this,
                [this, path] { Q_EMIT fileChosen(QString::fromStdString(path)); });
        recentFiles << action;
    }
    if (paths.empty()) return;
    auto* separator = new QAction(fileMenu);
    separator->setSeparator(true);
    recentFiles << separator;
    fileMenu->insertActions(actions[DesignerCommand::exitProgram], recentFiles);
}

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
