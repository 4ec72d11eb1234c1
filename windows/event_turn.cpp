/*
 * Gives a macro turns in which events are handled, and records when something has ended the turn.
 * A macro on the GUI thread processes the events itself, with its state in turn. A macro on
 * another thread sleeps in WaitForEnd while the GUI thread works, with its state in a map behind a
 * mutex. Dialogs end the turn through endEventTurn and hold back input while isEventTurnOver is
 * true.
 */
#include "windows/event_turn.h"

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QScopedValueRollback>
#include <QThread>
#include <QTimer>
#include <chrono>
#include <condition_variable>
#include <map>
#include <mutex>

#include "platform/vector_registers.h"
#include "windows/dialogs/macro_dialog.h"
#include "windows/gui_thread.h"
#include "windows/keys/key_player.h"

namespace {

enum class Turn {
    none,
    running,
    over,
    noticed,  // over, and WaitForEnd has returned
};

Turn turn = Turn::none;  // of macros on the GUI thread

// Turns of macros on other threads, which wait while the GUI thread handles events.
class OtherTurns {
public:
    bool WaitForEnd(std::thread::id macro, int milliseconds) {
        std::unique_lock guard(mutex);
        auto isOver = [&] { return turns[macro] == Turn::over; };
        // The turn may have been ended since the last wait. Then the macro returns at once and no
        // event is missed.
        if (!isOver()) {
            turns[macro] = Turn::running;
            postToGuiThread([macro] {
                MacroDialog::LetInputComeFor(macro);
                keyPlayer().Continue();
            });
            // The wait releases the mutex, so End can get in. After a timeout the turn stays
            // running, and input still reaches the dialogs.
            if (!ended.wait_for(guard, std::chrono::milliseconds(milliseconds), isOver)) return false;
        }
        // Still over for IsOver, so input is held while the macro works, but the next wait begins
        // a new turn.
        turns[macro] = Turn::noticed;
        return true;
    }
    void End(std::thread::id macro) {
        std::lock_guard guard(mutex);
        const auto ending = turns.find(macro);
        // Not in the map: this macro hasn't waited for events yet, or was forgotten.
        if (ending == turns.end()) return;
        ending->second = Turn::over;
        ended.notify_all();
    }
    bool IsOver(std::thread::id macro) {
        std::lock_guard guard(mutex);
        const auto known = turns.find(macro);
        return known != turns.end() && known->second != Turn::running;
    }
    void Forget(std::thread::id macro) {
        std::lock_guard guard(mutex);
        turns.erase(macro);
    }

private:
    std::mutex mutex;
    std::condition_variable ended;
    std::map<std::thread::id, Turn> turns;
};

OtherTurns& otherTurns() {
    static auto* const turns = new OtherTurns;  // never destroyed, as macros may outlast static objects
    return *turns;
}

bool isOnThisThread(std::thread::id macro) {
    return macro == std::this_thread::get_id();
}

}  // namespace

static bool waitForEvent(int milliseconds) {
    bool isLate = false;
    QTimer timer;
    timer.setSingleShot(true);
    QObject::connect(&timer, &QTimer::timeout, [&] { isLate = true; });
    timer.start(milliseconds);
    // The timer's own event also ends this wait, and isLate tells it from others.
    QAbstractEventDispatcher::instance()->processEvents(QEventLoop::WaitForMoreEvents);
    return !isLate;
}

// Deletes objects after deleteLater(), which otherwise needs a running event loop of the host.
static void deleteWhatIsDone() {
    if (QThread::currentThread()->loopLevel() == 0)
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

bool handleEvents(int milliseconds) {
    if (!isOnGuiThread()) return otherTurns().WaitForEnd(std::this_thread::get_id(), milliseconds);
    // Restores the outer turn when a macro handles events within another's turn.
    const QScopedValueRollback running(turn, Turn::running);
    MacroDialog::BringBackAll();
    for (MacroDialog* dialog : MacroDialog::Opened()) dialog->LetInputCome();
    keyPlayer().Continue();
    // Waits only if no event was pending.
    const bool anyCame = QAbstractEventDispatcher::instance()->processEvents(QEventLoop::AllEvents) ||
                         (milliseconds > 0 && waitForEvent(milliseconds));
    deleteWhatIsDone();
    platform::releaseVectorRegisters();
    return anyCame;
}

void endEventTurn(std::thread::id macro) {
    if (!isOnThisThread(macro)) return otherTurns().End(macro);
    // Outside of a turn there is nothing to end.
    if (turn == Turn::running) turn = Turn::over;
}

bool isEventTurnOver(std::thread::id macro) {
    return isOnThisThread(macro) ? turn == Turn::over : otherTurns().IsOver(macro);
}

void forgetEventTurns(std::thread::id macro) {
    otherTurns().Forget(macro);
}
