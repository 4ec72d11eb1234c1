#pragma once

#include <QObject>
#include <functional>
#include <map>

#include "editor/commands/command_state.h"

class QAction;
class QMainWindow;
class QMenu;

// The commands as actions of the main window, with its menus.
class CommandActions : public QObject {
    Q_OBJECT

public:
    explicit CommandActions(QMainWindow& window);

    QAction* operator[](Command command) const { return actions.at(command); }
    void Update(const std::function<CommandState(Command)>& stateOf);
    void ShowRecentFiles(const QStringList& paths);
    QMenu& WindowMenu() const { return *windowMenu; }

Q_SIGNALS:
    void triggered(Command command);
    void fileChosen(const QString& path);

private:
    void MakeMenu(QMainWindow& window, const CommandMenu& menu);

    std::map<Command, QAction*> actions;
    QMenu* fileMenu = nullptr;
    QMenu* windowMenu = nullptr;
    QAction* behindRecentFiles = nullptr;
    QList<QAction*> recentFiles;
};
