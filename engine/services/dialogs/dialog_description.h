#pragma once

#include <string>
#include <vector>

#include "core/orx_windows.h"
#include "services/dialogs/dialog_font.h"
#include "services/dialogs/dialog_record.h"
#include "services/dialogs/dialog_values.h"

// A dialog as the window hooks take it, with the values that it begins with.
class DialogDescription {
public:
    // The record has to outlive it.
    DialogDescription(orxInstance& instance, const DialogRecord& record, const DialogValues& values,
                      ORX_WINDOW owner);
    DialogDescription(const DialogDescription&) = delete;

    const ORX_DIALOG& Get() const { return dialog; }

private:
    void Add(const ControlRecord& control, const DialogValues& values);

    DialogFont font;
    std::string missingPicture;
    std::vector<std::string> texts;  // that stand in no record
    std::vector<ORX_CONTROL> controls;
    std::vector<uint16_t> groups;  // the fields of the option buttons; a group's number is its place, from 1
    ORX_DIALOG dialog{};
};

// The one that Return presses while no other has the focus; null when there is no button.
const ControlRecord* findDefaultButton(const DialogRecord& record, const DialogValues& values);

// The path that the window hooks take for the file of a picture.
std::string picturePath(std::string_view file);
// The same for what a picture's options say.
uint16_t pictureFlags(uint32_t options);
