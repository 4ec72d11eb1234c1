#pragma once

#include <string>
#include <vector>

#include "core/orx_windows.h"
#include "services/dialogs/dialog_font.h"
#include "services/dialogs/dialog_record.h"
#include "services/dialogs/dialog_values.h"

// A dialog for the window hooks, with its initial values.
class DialogDescription {
public:
    // The record has to exist as long as this object.
    DialogDescription(orxInstance& instance, const DialogRecord& record, const DialogValues& values,
                      ORX_WINDOW owner);
    DialogDescription(const DialogDescription&) = delete;

    const ORX_DIALOG& Get() const { return dialog; }

private:
    void Add(const ControlRecord& control, const DialogValues& values);

    DialogFont font;
    std::string missingPicture;
    std::vector<std::string> texts;  // that aren't in the record
    std::vector<ORX_CONTROL> controls;
    std::vector<uint16_t> groups;  // the fields of option groups, by their numbers from 1
    ORX_DIALOG dialog{};
};

// Null: there is no button.
const ControlRecord* findDefaultButton(const DialogRecord& record, const DialogValues& values);

// The path of a picture for the window hooks.
std::string picturePath(std::string_view file);
// The same by the options of a picture control.
uint16_t pictureFlags(uint32_t options);
