#pragma once

#include <QObject>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "designeragent/commands/command_target.h"

class QAction;
class QMainWindow;
class QMenu;

// The commands as actions of the main window, with its menus.
class FrameActions : public QObject {
    Q_OBJECT

public:
    explicit FrameActions(QMainWindow& mainWindow);

    QAction* operator[](DesignerCommand command) const { return actions.at(command); }
    void Update(const std::function<CommandState(DesignerCommand)>& stateOf);
    QMenu& FileMenu() const { return *fileMenu; }
    QMenu& WindowMenu() const { return *windowMenu; }
    void ShowRecentFiles(const std::vector<std::string>& paths);

Q_SIGNALS:
    void triggered(DesignerCommand command);
    void fileChosen(const QString& path);

private:
    QMainWindow& window;
    std::map<DesignerCommand, QAction*> actions;
    QMenu* fileMenu = nullptr;
    QMenu* windowMenu = nullptr;
    QList<QAction*> recentFiles;
};
