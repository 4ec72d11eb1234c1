#include "services/dialogs/dialog_description.h"

#include <algorithm>

#include "core/files/paths.h"
#include "core/instance/instance.h"

// The default button: the first one whose field is missing or holds its number, else the first button.
const ControlRecord* findDefaultButton(const DialogRecord& record, const DialogValues& values) {
    const ControlRecord* first = nullptr;
    int number = 0;
    for (const ControlRecord& control : record.controls) {
        if (!control.IsButton()) continue;
        if (!first) first = &control;
        int wanted = control.HasField() ? values.Number(control.field) : record.defaultButton;
        if (number++ == wanted) return &control;
    }
    return first;
}

DialogDescription::DialogDescription(orxInstance& instance, const DialogRecord& record,
                                     const DialogValues& values, ORX_WINDOW owner)
    : font(instance) {
    missingPicture = instance.Text(Message::MissingPicture);
    texts.reserve(record.controls.size());
    for (const ControlRecord& control : record.controls) Add(control, values);
    if (const ControlRecord* button = findDefaultButton(record, values))
        controls[std::size_t(button - record.controls.data())].flags |= ORX_CONTROL_DEFAULT;
    for (ORX_CONTROL& control : controls)
        if (control.kind == ORX_LABEL && record.hasPlainLabels) control.flags |= ORX_CONTROL_PLAIN_TEXT;

    dialog.owner = owner;
    dialog.x = record.x;
    dialog.y = record.y;
    dialog.width = record.width;
    dialog.height = record.height;
    if (record.isOnScreen) dialog.flags |= ORX_DIALOG_ON_SCREEN;
    if (record.HasFunction()) dialog.flags |= ORX_DIALOG_REPORTS_MOUSE;
    dialog.title = record.title.empty() ? nullptr : record.title.c_str();
    dialog.font = font.Name();
    dialog.points = font.Points();
    dialog.missingPicture = missingPicture.c_str();
    dialog.controlCount = uint16_t(controls.size());
    dialog.controls = controls.data();
}

void DialogDescription::Add(const ControlRecord& source, const DialogValues& values) {
    ORX_CONTROL control{.kind = source.kind,
                        .id = source.id,
                        .x = source.x,
                        .y = source.y,
                        .width = source.width,
                        .height = source.height,
                        .flags = 0,
                        .group = 0,
                        .value = 0,
                        .itemCount = source.itemCount,
                        .items = source.items.c_str(),
                        .text = source.text.c_str()};
    if (source.HoldsText() && source.HasField()) {
        control.text = texts.emplace_back(values.Text(source.field)).c_str();
        control.value = -1;
    } else if (source.HoldsChoice() && source.HasField()) {
        int16_t chosen = values.Number(source.field);
        control.value = chosen >= 0 && chosen < source.itemCount ? chosen : int16_t{-1};
    }
    if (source.options & ControlRecord::hiddenInput) control.flags |= ORX_CONTROL_HIDDEN_INPUT;
    if (source.kind == ORX_COMBO_BOX && source.options & ControlRecord::listOpen)
        control.flags |= ORX_CONTROL_LIST_OPEN;
    else if (source.kind == ORX_COMBO_BOX && source.options & ControlRecord::listOnly)
        control.flags |= ORX_CONTROL_LIST_ONLY;

    if (source.kind == ORX_CHECK_BOX && source.HasField()) {
        int16_t value = values.Number(source.field);
        control.value = value == -1 ? value : int16_t(value != 0);
    } else if (source.kind == ORX_OPTION_BUTTON) {
        auto group = std::ranges::find(groups, source.field);
        if (group == groups.end()) {
            group = groups.insert(group, source.field);
            control.flags |= ORX_CONTROL_GROUP_START;
        }
        control.group = uint16_t(group - groups.begin() + 1);
        control.value = source.isChecked;
    } else if (source.kind == ORX_ICON) {
        control.value = int16_t(source.options);
    } else if (source.kind == ORX_PICTURE) {
        control.flags = pictureFlags(source.options);
        control.text = texts.emplace_back(picturePath(source.text)).c_str();
    }
    controls.push_back(control);
}

std::string picturePath(std::string_view file) {
    return nativePath(file).value_or("");
}

uint16_t pictureFlags(uint32_t options) {
    constexpr uint32_t clipboard = ControlRecord::fromClipboard;
    uint16_t flags = (options & clipboard) == clipboard ? ORX_CONTROL_CLIPBOARD : 0;
    if (options & ControlRecord::isRequired) flags |= ORX_CONTROL_REQUIRED;
    return flags;
}
