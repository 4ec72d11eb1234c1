#include "windows/event_turn.h"

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QScopedValueRollback>
#include <QThread>
#include <QTimer>

#include "platform/vector_registers.h"
#include "windows/dialogs/macro_dialog.h"
#include "windows/keys/key_player.h"

enum class Turn { none, running, over };

static Turn turn = Turn::none;

static bool waitForEvent(int milliseconds) {
    bool isLate = false;
    QTimer timer;
    timer.setSingleShot(true);
    QObject::connect(&timer, &QTimer::timeout, [&] { isLate = true; });
    timer.start(milliseconds);
    QAbstractEventDispatcher::instance()->processEvents(QEventLoop::WaitForMoreEvents);
    return !isLate;
}

// Without a running loop of the host, Qt would keep for ever what it means to delete later.
static void deleteWhatIsDone() {
    if (QThread::currentThread()->loopLevel() == 0)
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

bool handleEvents(int milliseconds) {
    const QScopedValueRollback running(turn, Turn::running);
    MacroDialog::BringBackAll();
    for (MacroDialog* dialog : MacroDialog::Opened()) dialog->LetInputCome();
    keyPlayer().Continue();
    const bool anyCame = QAbstractEventDispatcher::instance()->processEvents(QEventLoop::AllEvents) ||
                         (milliseconds > 0 && waitForEvent(milliseconds));
    deleteWhatIsDone();
    platform::releaseVectorRegisters();
    return anyCame;
}

void endEventTurn() {
    if (turn == Turn::running) turn = Turn::over;
}

bool isEventTurnOver() {
    return turn == Turn::over;
}
