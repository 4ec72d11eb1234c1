#pragma once

#include <optional>
#include <string>

#include "scriptagent/text/recorded_action.h"

// Records actions of the user as a macro, for applications with windows. The functions return whether they
// succeeded.
class Recorder {
public:
    bool Start();
    bool Pause() { return SetPaused(true); }
    bool Resume() { return SetPaused(false); }
    bool Record(const RecordedAction& action);  // also while it is paused
    // Saves the macro in a file that the user chooses. `path` is empty after Cancel. The recording goes on if
    // the file can't be written.
    bool Stop(std::string& path);

    bool IsOn() const { return macro.has_value(); }
    bool IsPaused() const { return isPaused; }

private:
    bool SetPaused(bool paused);

    std::optional<std::string> macro;  // the recorded text; nothing: recording is off
    bool isPaused = false;
};
