#pragma once

#include <functional>
#include <optional>
#include <string>

#include "services/dialogs/dialog_record.h"

struct DialogResult {
    int16_t value = 0;  // -1: OK, 0: Cancel, else the number of the push button or the argument of DlgEnd
    bool isCancelled = false;
    std::string text;  // that was entered in an input box
};

// Shows the dialog that `make` creates, until it has ended. Nothing: the thread was suspended. The caller
// then returns at once, and gets the same dialog again when the thread is resumed.
std::optional<DialogResult> runDialog(orxThread& thread, const std::function<DialogRecord()>& make,
                                      void* variable = nullptr);
