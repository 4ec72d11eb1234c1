#pragma once

#include <QObject>

class QWidget;

// Notices Ctrl+Break in the dialogs of macros. In the main window, the key is a command.
class BreakKey : public QObject {
public:
    explicit BreakKey(const QWidget& mainWindow) : mainWindow(mainWindow) {}

    void Listen();
    bool Take();  // whether it was pressed since the last call

private:
    bool eventFilter(QObject* receiver, QEvent* event) override;

    const QWidget& mainWindow;
    bool wasPressed = false;
};
