/*
 * Keys wait in a queue that PlaySoon and PlayNext empty in turns of the event loop, with
 * FindTarget deciding before each key who gets it. Play only fills the queue; Continue lifts the
 * wait for a dialog, and PlayAll ignores it while it runs. Pressed modifiers are remembered with
 * their target, so that Stop can release them where they were pressed.
 */
#include "windows/keys/key_player.h"

#include <QDeadlineTimer>
#include <QGuiApplication>
#include <QPointer>
#include <QScopedValueRollback>
#include <QWindow>
#include <algorithm>

#include "windows/application.h"
#include "windows/dialogs/macro_dialog.h"
#include "windows/event_turn.h"
#include "windows/keys/key_names.h"
#include "windows/keys/send_key.h"

static constexpr std::uint16_t shift = 16, control = 17, alt = 18;  // see ORX_KEY

static bool isModifier(const ORX_KEY& key) {
    return key.code == shift || key.code == control || key.code == alt;
}

KeyPlayer& keyPlayer() {
    // The application owns the player and deletes it; the QPointer then becomes null instead of
    // dangling.
    static QPointer<KeyPlayer> player;
    if (!player) player = new KeyPlayer;
    return *player;
}

KeyPlayer::KeyPlayer() : QObject(qGuiApp), display(openX11Display()) {
    // Keys that found no window are tried again when the focus changes.
    connect(qGuiApp, &QGuiApplication::focusWindowChanged, this, &KeyPlayer::PlaySoon);
}

KeyPlayer::~KeyPlayer() {
    Stop();
}

void KeyPlayer::Play(const ORX_KEY* added, std::uint32_t count) {
    waiting.insert(waiting.end(), added, added + count);
    areForNextDialog = true;
}

// The limit is for a standstill, not for the whole run: it starts anew whenever the number of
// waiting keys changes. Keys dropped because isEnough gave 1 don't count as lost.
bool KeyPlayer::PlayAll(std::int16_t (*isEnough)()) {
    constexpr int longestWait = 2000;  // milliseconds without a played key
    constexpr int pause = 50;
    const QScopedValueRollback playing(isPlayingAll, true);
    hasLostKeys = false;
    QDeadlineTimer deadline(longestWait);
    while (!waiting.empty() && !deadline.hasExpired()) {
        if (isEnough()) {
            Stop();
            return true;
        }
        const std::size_t before = waiting.size();
        handleEvents(pause);
        if (waiting.size() != before) deadline.setRemainingTime(longestWait);
    }
    // Stop with an empty queue would reset hasLostKeys and hide a loss that PlayNext has noted.
    if (!waiting.empty()) Stop();
    return !hasLostKeys;
}

void KeyPlayer::Stop() {
    hasLostKeys = !waiting.empty();
    waiting.clear();
    // PlayTo removes the released key from held, which ends this loop and is why the key is copied
    // first.
    while (!held.empty()) {
        HeldKey last = held.back();
        last.key.down = 0;
        PlayTo(last.target, last.key);
    }
}

void KeyPlayer::Continue() {
    areForNextDialog = false;
    PlaySoon();
}

// At most one call is queued at a time. For Target::later none is, and Continue or a change of
// focus tries again; Target::none is still queued, so that PlayNext can stop.
void KeyPlayer::PlaySoon() {
    if (waiting.empty() || isScheduled || FindTarget() == Target::later) return;
    isScheduled = true;
    QMetaObject::invokeMethod(this, &KeyPlayer::PlayNext, Qt::QueuedConnection);
}

KeyPlayer::Target KeyPlayer::FindTarget() {
    if (!MacroDialog::Opened().empty()) {
        const MacroDialog& newest = *MacroDialog::Opened().back();
        if (!newest.WasActive()) return Target::later;  // macros send keys before they open a dialog
        if (newest.isActiveWindow() && !newest.TakesInput() && !isPlayingAll) return Target::later;
    } else if (areForNextDialog && !isPlayingAll) {
        return Target::later;  // the host may handle events while the macro computes
    }
    if (QGuiApplication::focusWindow()) return Target::ownWindow;
    if (display && display->HasFocus()) return Target::otherProgram;
    return isPlayingAll ? Target::none : Target::later;
}

void KeyPlayer::PlayNext() {
    isScheduled = false;
    if (waiting.empty()) return;
    // Looked up again, as the focus may have moved since PlaySoon. Stop comes before the key is
    // taken out, so this key counts as lost too.
    const Target target = FindTarget();
    if (target == Target::later) return;
    if (target == Target::none) return Stop();
    const ORX_KEY key = waiting.front();
    waiting.pop_front();
    PlayTo(target, key);
    PlaySoon();
}

void KeyPlayer::PlayTo(Target target, const ORX_KEY& key) {
    if (isModifier(key)) {
        // Pressing a modifier twice leaves one entry, and a release leaves none.
        std::erase_if(held, [&](const HeldKey& any) { return any.key.code == key.code; });
        if (key.down) held.push_back({key, target});
    }
    if (target == Target::otherProgram) return PlayToOtherProgram(key);
    // The destructor can get here through Stop when the application object is already gone.
    if (QWindow* window = qGuiApp ? QGuiApplication::focusWindow() : nullptr) PlayToOwnWindow(*window, key);
}

void KeyPlayer::PlayToOwnWindow(QWindow& window, const ORX_KEY& key) {
    Qt::KeyboardModifiers modifiers;
    for (const HeldKey& any : held) {
        if (any.key.code == shift) modifiers |= Qt::ShiftModifier;
        if (any.key.code == control) modifiers |= Qt::ControlModifier;
        if (any.key.code == alt) modifiers |= Qt::AltModifier;
    }
    const KeyNames names = namesOfKey(key);
    sendKey(&window, key.down ? QEvent::KeyPress : QEvent::KeyRelease, names.qtKey, modifiers,
            modifiers & Qt::ControlModifier ? "" : names.text);  // menus find mnemonics by the text
}

// Reached only with a display, as FindTarget checks it. A character is typed on the press, and its
// release does nothing. With Ctrl or Alt held, press and release are sent as such; Shift alone
// doesn't matter, as the character already includes it.
void KeyPlayer::PlayToOtherProgram(const ORX_KEY& key) {
    const KeyNames names = namesOfKey(key);
    const bool isCommand =
        std::any_of(held.begin(), held.end(), [](const HeldKey& any) { return any.key.code != shift; });
    if (!names.isCharacter || isCommand) {
        display->SetKey(names.x11Key, key.down);
    } else if (key.down) {
        display->TypeCharacter(names.x11Key);
    }
}
