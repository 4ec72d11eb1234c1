#include "editor/windows/main_bars.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QMainWindow>
#include <QScreen>
#include <QShortcut>
#include <QStatusBar>
#include <QToolBar>

#include "editor/windows/command_actions.h"

MainBars::MainBars(QMainWindow& mainWindow, const CommandActions& actions)
    : QObject(&mainWindow),
      window(mainWindow),
      callStack(new QComboBox),
      runState(new QLabel("EDITING")),
      caretPosition(new QLabel) {
    QToolBar* bar = window.addToolBar("Tool Bar");
    errorBar = window.addToolBar("Errors");
    bar->setMovable(false);
    bar->setIconSize({18, 18});
    callStack->setMinimumWidth(160);
    actions.AddTo(*bar, toolBarCommands(false));
    const double room = window.screen()->availableSize().width() * MainBars::partOfScreen;
    if (bar->sizeHint().width() + callStack->minimumWidth() > room) {
        bar->clear();
        actions.AddTo(*bar, toolBarCommands(true));
    }
    callStack->setToolTip("Call Stack (Alt+C)");
    connect(new QShortcut(QKeySequence("Alt+C"), callStack), &QShortcut::activated, callStack,
            &QComboBox::showPopup);
    callStack->view()->installEventFilter(this);
    callStack->setObjectName("callStack");
    callStackItem = bar->addWidget(callStack);
    connect(callStack, &QComboBox::activated, this, &MainBars::callChosen);

    errorBar->setMovable(false);
    errorBar->setIconSize(bar->iconSize());
    errorBar->addAction(actions[Command::nextError]);
    errorBar->addAction(actions[Command::previousError]);

    window.statusBar()->addPermanentWidget(runState);
    window.statusBar()->addPermanentWidget(caretPosition);
    caretPosition->setObjectName("caretPosition");
    ShowButtonsFor(RunState::editing);
    ShowPrompt("Press ALT to choose commands");
}

void MainBars::ShowButtonsFor(RunState state) {
    if (state == RunState::haltRequested || state == RunState::pauseRequested) return;
    errorBar->setVisible(state == RunState::error);
    callStackItem->setVisible(!isIdleState(state) && state != RunState::running);
}

void MainBars::ShowPrompt(const QString& text) {
    window.statusBar()->showMessage(text);
}

void MainBars::ShowRunState(const QString& name) {
    runState->setText(name);
}

void MainBars::ShowCaretPosition(TextPosition caret) {
    caretPosition->setText(QString("Row: %1, Col: %2").arg(caret.line + 1).arg(caret.column + 1));
}

void MainBars::ShowCallStack(const QStringList& calls) {
    callStack->clear();
    callStack->addItems(calls);
}

// Esc closes the open list of calls, and doesn't stop the macro.
bool MainBars::eventFilter(QObject* list, QEvent* event) {
    bool isEscape =
        event->type() == QEvent::ShortcutOverride && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape;
    if (isEscape) event->accept();
    return isEscape || QObject::eventFilter(list, event);
}
