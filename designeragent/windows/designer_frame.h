#pragma once

#include <QPoint>
#include <QString>
#include <functional>
#include <vector>

#include "designeragent/commands/command.h"

class DesignerQuestions;
class QMainWindow;
class QMdiSubWindow;
class QWidget;
class UniverseWindows;
struct DesignerSettings;
namespace reporting {
class Progress;
}

// What the windows of universes need of the program that shows them.
class DesignerFrame {
public:
    virtual ~DesignerFrame() = default;

    virtual QMainWindow& Window() = 0;
    virtual DesignerQuestions& Ask() = 0;
    virtual DesignerSettings& Settings() = 0;
    virtual reporting::Progress& Progress() = 0;

    virtual QMdiSubWindow& AddWindow(QWidget& content) = 0;
    virtual void Execute(DesignerCommand command) = 0;
    virtual void UpdateCommands() = 0;  // once the program is idle
    virtual void ShowMenu(const std::vector<DesignerCommand>& commands, const QPoint& place) = 0;
    virtual void ShowStatus(const QString& text) = 0;
    virtual void RememberFile(const QString& path) = 0;  // in the list of recent files
    virtual QString UniversesFolder() = 0;
    virtual UniverseWindows* OpenUniverseAt(const QString& path) const = 0;  // null: the file isn't open

    // Runs a command of the user. If it throws, shows the message and returns false.
    bool Attempt(const std::function<void()>& action);
};
