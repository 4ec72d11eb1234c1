#pragma once

#include <string>

#include "services/dialogs/dialog_record.h"

// Controls by the names of their lines, or by the numbers that count these lines from 0, groups included. A
// control without a name is known by its caption.

struct FoundControl {
    int number;
    ControlRecord* control;  // of an option group: its first button; null when it has none
    bool isGroup;
};

// Raise ControlNotFound when there is none and NotAvailableForControl for a button group, which has nothing
// to show.
FoundControl findControl(DialogRecord& dialog, std::string_view name);
FoundControl findControl(DialogRecord& dialog, int number);

int numberOf(const DialogRecord& dialog, const ControlRecord& control);
std::string nameOf(const DialogRecord& dialog, const ControlRecord& control);
