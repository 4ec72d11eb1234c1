#include "editor/windows/main_bars.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QMainWindow>
#include <QScreen>
#include <QShortcut>
#include <QStatusBar>
#include <QStyleOptionComboBox>
#include <QStylePainter>
#include <QToolBar>
#include <algorithm>

#include "editor/windows/command_actions.h"

namespace {

// The line stands at the end of each call, and is seen also where a long name has no room.
class CallList : public QComboBox {
public:
    CallList() {
        setSizeAdjustPolicy(AdjustToContents);
        setMinimumWidth(160);
        view()->setTextElideMode(Qt::ElideMiddle);
    }

    void showPopup() override {
        const int widest = window()->width() / 2;
        view()->setMinimumWidth(std::min(view()->sizeHintForColumn(0), widest));
        QComboBox::showPopup();
    }

protected:
    void paintEvent(QPaintEvent*) override {
        QStylePainter painter(this);
        QStyleOptionComboBox shown;
        initStyleOption(&shown);
        painter.drawComplexControl(QStyle::CC_ComboBox, shown);
        const QRect room =
            style()->subControlRect(QStyle::CC_ComboBox, &shown, QStyle::SC_ComboBoxEditField, this);
        constexpr int margins = 4;
        shown.currentText =
            fontMetrics().elidedText(shown.currentText, Qt::ElideMiddle, room.width() - margins);
        painter.drawControl(QStyle::CE_ComboBoxLabel, shown);
    }
};

}  // namespace

MainBars::MainBars(QMainWindow& mainWindow, const CommandActions& actions)
    : QObject(&mainWindow),
      window(mainWindow),
      callStack(new CallList),
      pausedCall(new QLabel),
      runState(new QLabel("EDITING")),
      caretPosition(new QLabel) {
    QToolBar* bar = window.addToolBar("Tool Bar");
    errorBar = window.addToolBar("Errors");
    bar->setMovable(false);
    bar->setIconSize({18, 18});
    actions.AddTo(*bar, toolBarCommands(false));
    const double room = window.screen()->availableSize().width() * MainBars::partOfScreen -
                        window.style()->pixelMetric(QStyle::PM_ToolBarExtensionExtent);
    if (bar->sizeHint().width() + callStack->minimumWidth() > room) {
        bar->clear();
        actions.AddTo(*bar, toolBarCommands(true));
        constexpr int narrowest = 80;  // which has room for the line
        callStack->setMinimumWidth(
            std::clamp(int(room) - bar->sizeHint().width(), narrowest, callStack->minimumWidth()));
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

    window.statusBar()->addPermanentWidget(pausedCall);
    window.statusBar()->addPermanentWidget(runState);
    window.statusBar()->addPermanentWidget(caretPosition);
    runState->setObjectName("runState");
    caretPosition->setObjectName("caretPosition");
    pausedCall->setObjectName("pausedCall");
    pausedCall->setToolTip("Where the macro stands");
    pausedCall->setContentsMargins(pausedCall->fontMetrics().averageCharWidth(), 0, 0, 0);
    // A button under the mouse explains itself in its place.
    connect(window.statusBar(), &QStatusBar::messageChanged, this, [this](const QString& shown) {
        const QString& hidden = prompt.isEmpty() ? notice : prompt;
        if (shown.isEmpty() && !hidden.isEmpty()) window.statusBar()->showMessage(hidden);
    });
    ShowButtonsFor(RunState::editing);
    ShowPrompt("Press ALT to choose commands");
}

void MainBars::ShowButtonsFor(RunState state) {
    if (state == RunState::haltRequested || state == RunState::pauseRequested) return;
    errorBar->setVisible(state == RunState::error);
    const bool isDebugging = !isIdleState(state) && state != RunState::running;
    callStackItem->setVisible(isDebugging);
    pausedCall->setVisible(isDebugging);
}

void MainBars::ShowPrompt(const QString& text) {
    prompt = text;
    window.statusBar()->setToolTip(text);  // which has room for the whole
    window.statusBar()->showMessage(text);
}

void MainBars::ShowNotice(const QString& text) {
    const bool isOtherShown = window.statusBar()->currentMessage() == notice;
    notice = text;
    if (isOtherShown || !text.isEmpty()) ShowPrompt(text);
}

void MainBars::ShowRunState(const QString& name) {
    runState->setText(name);
}

void MainBars::ShowCaretPosition(std::optional<TextPosition> caret) {
    const QString place = "Row: %1, Col: %2";
    caretPosition->setText(caret ? place.arg(caret->line + 1).arg(caret->column + 1) : "");
}

// A macro that is stepped through stands again at once, unless it waits for its user.
void MainBars::ShowCallStack(const QStringList& calls) {
    constexpr int longStep = 200;  // milliseconds
    if (calls.isEmpty()) return untilCallsAreOld.start(longStep, this);
    untilCallsAreOld.stop();
    callStack->clear();
    callStack->addItems(calls);
    constexpr int widest = 240;
    pausedCall->setText(pausedCall->fontMetrics().elidedText(calls.value(0), Qt::ElideMiddle, widest));
}

void MainBars::timerEvent(QTimerEvent*) {
    untilCallsAreOld.stop();
    Q_EMIT callsAreOld();
}

// Esc closes the open list of calls, and doesn't stop the macro.
bool MainBars::eventFilter(QObject* list, QEvent* event) {
    bool isEscape =
        event->type() == QEvent::ShortcutOverride && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape;
    if (isEscape) event->accept();
    return isEscape || QObject::eventFilter(list, event);
}
