#include "editor/windows/command_actions.h"

#include <QAction>
#include <QMainWindow>
#include <QMenuBar>

#include "editor/windows/command_icons.h"
#include "windows/numbered_item.h"

CommandActions::CommandActions(QMainWindow& window) : QObject(&window) {
    for (const CommandText& text : commandTexts()) {
        auto* action = new QAction(text.menu, &window);
        action->setShortcuts(QKeySequence::listFromString(text.keys));
        action->setStatusTip(text.prompt);
        if (*text.tip) {
            QString keys = action->shortcut().toString(QKeySequence::NativeText);
            action->setToolTip(keys.isEmpty() ? QString(text.tip) : QString("%1 (%2)").arg(text.tip, keys));
            action->setIcon(commandIcon(text.command));
        }
        action->setIconVisibleInMenu(false);
        action->setCheckable(text.isSwitch);
        connect(action, &QAction::triggered, this,
                [this, command = text.command] { Q_EMIT triggered(command); });
        // Commands that stand in no menu have keys all the same.
        window.addAction(action);
        actions[text.command] = action;
    }
    for (const CommandMenu& menu : commandMenus()) MakeMenu(window, menu);
}

void CommandActions::MakeMenu(QMainWindow& window, const CommandMenu& menu) {
    QMenu* shown = window.menuBar()->addMenu(menu.title);
    for (Command command : menu.commands) {
        if (command == Command::none) {
            shown->addSeparator();
        } else {
            shown->addAction(actions[command]);
            if (command == Command::tile) windowMenu = shown;
        }
    }
    if (!fileMenu) {
        fileMenu = shown;
        behindRecentFiles = actions[Command::exit];
    }
}

void CommandActions::Update(const std::function<CommandState(Command)>& stateOf) {
    for (auto [command, action] : actions) {
        CommandState state = stateOf(command);
        action->setEnabled(state.isEnabled);
        if (action->isCheckable()) action->setChecked(state.isChecked);
    }
}

void CommandActions::ShowRecentFiles(const QStringList& paths) {
    qDeleteAll(recentFiles);
    recentFiles.clear();
    for (const QString& path : paths) {
        auto* action = new QAction(numberedItem(recentFiles.size() + 1, path), fileMenu);
        connect(action, &QAction::triggered, this, [this, path] { Q_EMIT fileChosen(path); });
        recentFiles << action;
    }
    if (paths.isEmpty()) return;
    auto* separator = new QAction(fileMenu);
    separator->setSeparator(true);
    recentFiles << separator;
    fileMenu->insertActions(behindRecentFiles, recentFiles);
}
