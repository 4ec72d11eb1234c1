#include "services/dialogs/control_search.h"

#include <algorithm>

#include "core/errors/error.h"

namespace {

constexpr char optionGroup = '@', buttonGroup = '#', namelessGroup = '%';
constexpr const char* noName = "_";

bool isGroup(std::string_view name) {
    return name[0] == optionGroup || name[0] == buttonGroup || name[0] == namelessGroup;
}

// Finds the first line for which `isWanted` is true. It is called with the name of each line and its control,
// or the first control of a group.
template <typename Dialog, typename Wanted>
int findLine(Dialog& dialog, Wanted&& isWanted) {
    auto control = dialog.controls.begin();
    for (std::size_t number = 0; number < dialog.names.size(); number++) {
        const std::string& name = dialog.names[number];
        if (!isGroup(name) && control == dialog.controls.end()) break;
        if (isWanted(name, control)) return int(number);
        if (!isGroup(name)) ++control;
    }
    throw orxError(Message::ControlNotFound);
}

template <typename Wanted>
FoundControl find(DialogRecord& dialog, Wanted&& isWanted) {
    FoundControl found{};
    found.number = findLine(dialog, [&](const std::string& name, auto control) {
        if (!isWanted(name, control)) return false;
        if (name[0] == buttonGroup) throw orxError(Message::NotAvailableForControl);
        found.isGroup = isGroup(name);
        if (found.isGroup)
            control = std::find_if(control, dialog.controls.end(), [](const ControlRecord& behind) {
                return behind.kind == ORX_OPTION_BUTTON;
            });
        found.control = control == dialog.controls.end() ? nullptr : &*control;
        return true;
    });
    return found;
}

}  // namespace

FoundControl findControl(DialogRecord& dialog, std::string_view wanted) {
    return find(dialog, [&](std::string_view name, auto control) {
        if (isGroup(name)) return name.substr(1) == wanted;
        return name == wanted || (name == noName && control->text == wanted);
    });
}

FoundControl findControl(DialogRecord& dialog, int number) {
    if (number < 0) throw orxError(Message::ControlNotFound);
    return find(dialog, [&](const std::string&, auto) { return number-- == 0; });
}

int numberOf(const DialogRecord& dialog, const ControlRecord& wanted) {
    return findLine(dialog, [&](const std::string& name, auto control) {
        return !isGroup(name) && &*control == &wanted;
    });
}

std::string nameOf(const DialogRecord& dialog, const ControlRecord& control) {
    if (dialog.names.empty()) return control.text;  // a message box names nothing
    const std::string& name = dialog.names[std::size_t(numberOf(dialog, control))];
    return name == noName ? control.text : name;
}
