#pragma once

#include <optional>
#include <string>

#include "scriptagent/text/recorded_action.h"

// Writes down what the user of a reporting application with windows does as a macro. Each function tells
// whether it was done.
class Recorder {
public:
    bool Start();
    bool Pause() { return SetPaused(true); }
    bool Resume() { return SetPaused(false); }
    bool Record(const RecordedAction& action);  // also while it is paused
    // Asks the user for a file and gives its path; empty: the user wants none. When the file can't be written
    // the recording goes on.
    bool Stop(std::string& path);

    bool IsOn() const { return macro.has_value(); }
    bool IsPaused() const { return isPaused; }

private:
    bool SetPaused(bool paused);

    std::optional<std::string> macro;  // what is recorded so far; nothing: recording is off
    bool isPaused = false;
};
