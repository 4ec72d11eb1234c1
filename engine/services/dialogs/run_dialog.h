#pragma once

#include <functional>
#include <optional>
#include <string>

#include "services/dialogs/dialog_record.h"

struct DialogResult {
    int16_t value = 0;  // -1: OK, 0: Cancel, else the number of the push button or what DlgEnd gave
    bool isCancelled = false;
    std::string text;  // that was entered in an input box
};

// Shows the dialog that `make` gives until it has ended. Nothing: the thread was suspended meanwhile. The
// routine then returns at once, and finds the same dialog again when the thread has gone on.
std::optional<DialogResult> runDialog(orxThread& thread, const std::function<DialogRecord()>& make,
                                      void* variable = nullptr);
