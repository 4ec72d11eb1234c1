#pragma once

#include <string_view>

#include "core/orx_windows.h"

struct InputQuestion {
    std::string_view prompt;
    std::string_view title = {};   // empty: the instance's own
    std::string_view preset = {};  // what the answer begins with
    int16_t x = ORX_CENTRED, y = ORX_CENTRED;
    bool isHidden = false;  // the answer is a password
};

// Asks for a text. A cancelled question gives an empty one, and so does a thread that was suspended
// meanwhile: the routine that asked then returns at once.
ORX_DESCR runInputBox(orxThread& thread, const InputQuestion& question);
