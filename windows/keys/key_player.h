#pragma once

#include <orx_windows.h>

#include <QObject>
#include <deque>
#include <memory>
#include <vector>

namespace platform {
class X11Display;
}
class QWindow;

// Plays the keys that macros send, one per turn of the event loop: to the focused window of this program, or
// else of another program. Keys that are sent while a macro computes wait for the dialog that it opens next.
// There is one player, as there is one keyboard.
class KeyPlayer : public QObject {
public:
    ~KeyPlayer() override;

    void Play(const ORX_KEY* added, std::uint32_t count);
    // Returns when all keys are played, or when isEnough gives 1. False: no window took some of the keys.
    bool PlayAll(std::int16_t (*isEnough)());
    void Stop();  // drops waiting keys, and releases held ones

    void Continue();  // the macro lets events be handled, or has ended

private:
    enum class Target { none, later, ownWindow, otherProgram };

    KeyPlayer();
    friend KeyPlayer& keyPlayer();

    Target FindTarget();
    void PlaySoon();  // if there is a window that takes the next key
    void PlayNext();
    void PlayTo(Target target, const ORX_KEY& key);
    void PlayToOwnWindow(QWindow& window, const ORX_KEY& key);
    void PlayToOtherProgram(const ORX_KEY& key);

    std::deque<ORX_KEY> waiting;
    struct HeldKey {
        ORX_KEY key;
        Target target;
    };
    std::vector<HeldKey> held;  // of Shift, Ctrl and Alt
    bool areForNextDialog = false;
    bool isScheduled = false;
    bool isPlayingAll = false;
    bool hasLostKeys = false;
    std::unique_ptr<platform::X11Display> display;
};

KeyPlayer& keyPlayer();
