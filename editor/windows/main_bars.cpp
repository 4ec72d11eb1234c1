/*
 * Builds a window's two tool bars and its status bar, and keeps them in step with the run of a
 * macro. The owner pushes states, prompts and positions in through the Show methods, and a chosen
 * call goes back as the signal callChosen. A short timer guards the list of calls: an empty list
 * starts it, a filled one stops it, and when it runs out callsAreOld tells the owner.
 */
#include "editor/windows/main_bars.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QMainWindow>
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
    actions.AddTo(*bar, toolBarCommands());
    callStack->setSizeAdjustPolicy(QComboBox::AdjustToContents);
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
    runState->setObjectName("runState");
    caretPosition->setObjectName("caretPosition");
    // The prompt returns after the status tip of a button.
    connect(window.statusBar(), &QStatusBar::messageChanged, this, [this](const QString& shown) {
        // Showing the prompt emits messageChanged again, but with a text, so the handler doesn't
        // call itself without end.
        if (shown.isEmpty() && !prompt.isEmpty()) window.statusBar()->showMessage(prompt);
    });
    ShowButtonsFor(RunState::editing);
    ShowPrompt("Press ALT to choose commands");
}

void MainBars::ShowButtonsFor(RunState state) {
    // A request isn't a result yet: both parts stay as they are until the next state comes.
    if (state == RunState::haltRequested || state == RunState::pauseRequested) return;
    errorBar->setVisible(state == RunState::error);
    callStackItem->setVisible(!isIdleState(state) && state != RunState::running);
}

void MainBars::ShowPrompt(const QString& text) {
    // Stored first, because showMessage emits messageChanged at once: with an empty text the
    // handler would put the old prompt back.
    prompt = text;
    window.statusBar()->setToolTip(text);  // shows a long text whole
    window.statusBar()->showMessage(text);
}

void MainBars::ShowRunState(const QString& name) {
    runState->setText(name);
}

void MainBars::ShowCaretPosition(std::optional<TextPosition> caret) {
    const QString place = "Row: %1, Col: %2";
    caretPosition->setText(caret ? place.arg(caret->line + 1).arg(caret->column + 1) : "");
}

// While a macro is stepped through, the calls stay until the next pause. After a longer run they are cleared.
void MainBars::ShowCallStack(const QStringList& calls) {
    constexpr int longStep = 200;  // milliseconds
    if (calls.isEmpty()) return untilCallsAreOld.start(longStep, this);
    untilCallsAreOld.stop();
    callStack->clear();
    callStack->addItems(calls);
}

void MainBars::timerEvent(QTimerEvent*) {
    // A basic timer repeats until it is stopped, so without this callsAreOld would come every 200
    // ms.
    untilCallsAreOld.stop();
    Q_EMIT callsAreOld();
}

// Esc closes the open list of calls instead of stopping the macro.
bool MainBars::eventFilter(QObject* list, QEvent* event) {
    bool isEscape =
        event->type() == QEvent::ShortcutOverride && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape;
    // An accepted override reaches the list as a plain key press, and no shortcut for Esc fires.
    if (isEscape) event->accept();
    return isEscape || QObject::eventFilter(list, event);
}
