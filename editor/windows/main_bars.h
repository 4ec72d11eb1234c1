#pragma once

#include <QBasicTimer>
#include <QObject>
#include <optional>

#include "editor/text/text_position.h"
#include "runner/run_state.h"

class CommandActions;
class QAction;
class QComboBox;
class QLabel;
class QMainWindow;
class QToolBar;

// The tool bar and the status bar of the main window.
class MainBars : public QObject {
    Q_OBJECT

public:
    MainBars(QMainWindow& mainWindow, const CommandActions& actions);

    void ShowButtonsFor(RunState state);   // for errors and calls, while they are of use
    void ShowPrompt(const QString& text);  // until the next one
    void ShowRunState(const QString& name);
    void ShowCaretPosition(std::optional<TextPosition> caret);  // nothing: no macro is shown
    void ShowCallStack(const QStringList& calls);               // empty: the macro goes on

Q_SIGNALS:
    void callChosen(int index);
    void callsAreOld();  // the macro has been running for a while without a pause

protected:
    bool eventFilter(QObject* list, QEvent* event) override;
    void timerEvent(QTimerEvent* event) override;

private:
    QMainWindow& window;
    QToolBar* errorBar;
    QAction* callStackItem;
    QComboBox* callStack;
    QLabel* runState;
    QLabel* caretPosition;
    QBasicTimer untilCallsAreOld;
    QString prompt;
};
