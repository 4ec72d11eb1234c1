#pragma once

#include <string>

#include "services/dialogs/dialog_record.h"

// Controls by the names of their lines, or by the numbers that count these lines from 0, groups included. A
// control without a name is known by its caption.

struct orxFoundControl {
    int number;
    orxDialogControl* control;  // of an option group: its first button; null when it has none
    bool isGroup;
};

// Raise ControlNotFound when there is none and NotAvailableForControl for a button group, which has nothing
// to show.
orxFoundControl orxFindControl(orxDialogRecord& dialog, std::string_view name);
orxFoundControl orxFindControl(orxDialogRecord& dialog, int number);

int orxNumberOf(const orxDialogRecord& dialog, const orxDialogControl& control);
std::string orxNameOf(const orxDialogRecord& dialog, const orxDialogControl& control);
