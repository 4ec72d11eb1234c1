#pragma once

#include <QAction>
#include <QIcon>
#include <QMainWindow>
#include <QMenu>
#include <QMenuBar>
#include <functional>
#include <map>
#include <span>

// The commands of a program as actions of its main window, with its menus.
template <typename Command>
class CommandMenus {
public:
    // `tip` is the member of Text that tool tips show.
    template <typename Text, typename Menu>
    CommandMenus(QMainWindow& window, std::span<const Text> texts, const char* Text::*tip,
                 std::span<const Menu> menus, QIcon (*iconOf)(Command), std::function<void(Command)> run) {
        for (const Text& text : texts) {
            auto* action = new QAction(iconOf(text.command), text.menu, &window);
            action->setShortcuts(QKeySequence::listFromString(text.keys));
            action->setStatusTip(text.prompt);
            if (*(text.*tip)) {
                QString keys = action->shortcut().toString(QKeySequence::NativeText);
                action->setToolTip(text.*tip + (keys.isEmpty() ? QString() : " (" + keys + ")"));
            }
            // The text of a tool button stays the same when that of the menu changes.
            action->setIconText(QString(text.menu).remove('&').remove("..."));
            action->setIconVisibleInMenu(false);
            action->setCheckable(text.isSwitch);
            QObject::connect(action, &QAction::triggered, &window,
                             [run, command = text.command] { run(command); });
            // Commands without a menu have keys as well.
            window.addAction(action);
            actions[text.command] = action;
        }
        for (const Menu& menu : menus) {
            QMenu* shown = window.menuBar()->addMenu(menu.title);
            AddTo(*shown, menu.commands);
            for (Command command : menu.commands) menuOf[command] = shown;
        }
    }

    QAction* operator[](Command command) const { return actions.at(command); }
    QMenu& MenuOf(Command command) const { return *menuOf.at(command); }  // in the menu bar

    // Adds commands to a menu or a tool bar, with separators for Command::none.
    template <typename Bar>
    void AddTo(Bar& bar, std::span<const Command> commands) const {
        for (Command command : commands) {
            if (command == Command::none) {
                bar.addSeparator();
            } else {
                bar.addAction(actions.at(command));
            }
        }
    }

protected:
    std::map<Command, QAction*> actions;

private:
    std::map<Command, QMenu*> menuOf;
};
