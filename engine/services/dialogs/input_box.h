#pragma once

#include <string_view>

#include "core/orx_windows.h"

struct InputQuestion {
    std::string_view prompt;
    std::string_view title = {};   // empty: the instance's own
    std::string_view preset = {};  // the initial answer
    int16_t x = ORX_CENTRED, y = ORX_CENTRED;
    bool isHidden = false;  // the answer is a password
};

// Asks for a text. It is empty after Cancel, and when the thread was suspended: the caller then returns at
// once.
ORX_DESCR runInputBox(orxThread& thread, const InputQuestion& question);
