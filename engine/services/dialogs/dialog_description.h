#pragma once

#include <string>
#include <vector>

#include "core/orx_windows.h"
#include "services/dialogs/dialog_font.h"
#include "services/dialogs/dialog_record.h"
#include "services/dialogs/dialog_values.h"

// A dialog as the window hooks take it, with the values that it begins with.
class orxDialogDescription {
public:
    // The record has to outlive it.
    orxDialogDescription(orxInstance& instance, const orxDialogRecord& record, const orxDialogValues& values,
                         ORX_WINDOW owner);
    orxDialogDescription(const orxDialogDescription&) = delete;

    const ORX_DIALOG& Get() const { return dialog; }

private:
    void Add(const orxDialogControl& control, const orxDialogValues& values);

    orxDialogFont font;
    std::string missingPicture;
    std::vector<std::string> texts;  // that stand in no record
    std::vector<ORX_CONTROL> controls;
    std::vector<uint16_t> groups;  // the fields of the option buttons; a group's number is its place, from 1
    ORX_DIALOG dialog{};
};

// The one that Return presses while no other has the focus; null when there is no button.
const orxDialogControl* orxDefaultButton(const orxDialogRecord& record, const orxDialogValues& values);

// The path that the window hooks take for the file of a picture.
std::string orxPicturePath(std::string_view file);
// The same for what a picture's options say.
uint16_t orxPictureFlags(uint32_t options);
