#pragma once

#include <cstdint>
#include <string>

struct ControlRecord;

// Something that a dialog's function is told, and what follows from it. A dialog without a function has only
// those that something follows from.
struct DialogEvent {
    enum Action : int16_t { Begins = 1, Used = 2, TextChanged = 3, FocusMoved = 4, Idles = 5 };
    enum class Then : uint8_t { Nothing, Show, End, Cancel, CountIdle };

    Action action;
    int32_t value = 0;      // what it means depends on the action and the control
    std::string name = {};  // of the control
    Then then = Then::Nothing;
    ControlRecord* control = nullptr;  // that ends the dialog, or that has a new text
    std::string text = {};             // that the function will have heard of
};
