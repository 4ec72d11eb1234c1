#pragma once

#include <string>

#include "services/dialogs/dialog_record.h"

// Finds controls by their names, or by their numbers from 0, which include groups. A control without a name
// has its caption as its name.

struct FoundControl {
    int number;
    ControlRecord* control;  // of an option group: its first button; null when it has none
    bool isGroup;
};

// Raise ControlNotFound, and NotAvailableForControl for a group of buttons.
FoundControl findControl(DialogRecord& dialog, std::string_view name);
FoundControl findControl(DialogRecord& dialog, int number);

int numberOf(const DialogRecord& dialog, const ControlRecord& control);
std::string nameOf(const DialogRecord& dialog, const ControlRecord& control);
