/*
 * Describes the kinds of controls that a dialog's lines can hold: the keyword, the form of the
 * line, the matching Orx control with its flags, and the size and text of a new one.
 * findControlKind looks a keyword up, and the methods answer questions about the kind found. Most
 * of them compare the control instead of the keyword, so that synonyms such as Button and
 * PushButton behave alike.
 */
#include "editor/dialog_editor/control_kind.h"

#include <orx_windows.h>

#include "platform/letter_case.h"

namespace {

using enum ControlKind::Form;

// The numbers after the flags are width and height. A kind without a text here starts with an
// empty one, and the two groups have no control, place or size.
constexpr ControlKind kinds[] = {
    {"Text", placedWithText, ORX_LABEL, 0, 60, 8, "Text:"},
    {"TextBox", placed, ORX_TEXT_BOX, 0, 80, 12},
    {"TextBox NoEcho", placed, ORX_TEXT_BOX, ORX_CONTROL_HIDDEN_INPUT, 80, 12},
    {"CheckBox", placedWithText, ORX_CHECK_BOX, 0, 80, 10, "Check box"},
    {"OptionButton", placedWithText, ORX_OPTION_BUTTON, 0, 80, 10, "Option"},
    {"GroupBox", placedWithText, ORX_GROUP_BOX, 0, 90, 58, "Group"},
    {"ListBox", placedWithText, ORX_LIST_BOX, 0, 80, 50},
    {"DropListBox", placedWithText, ORX_COMBO_BOX, ORX_CONTROL_LIST_ONLY, 80, 50},
    {"DropComboBox", placedWithText, ORX_COMBO_BOX, 0, 80, 50},
    {"StaticComboBox", placedWithText, ORX_COMBO_BOX, ORX_CONTROL_LIST_OPEN, 80, 50},
    {"ComboBox", placedWithText, ORX_COMBO_BOX, 0, 80, 50},
    {"OKButton", placed, ORX_OK_BUTTON, ORX_CONTROL_DEFAULT, 42, 14},
    {"CancelButton", placed, ORX_CANCEL_BUTTON, 0, 42, 14},
    {"PushButton", placedWithText, ORX_PUSH_BUTTON, 0, 60, 14, "Button"},
    {"Picture", picture, ORX_PICTURE, 0, 60, 40},
    {"OptionGroup", group},
    {"ButtonGroup", group},
};
// Not offered for new controls: a synonym of PushButton, and a title outside of the first line.
constexpr ControlKind button{"Button", placedWithText, ORX_PUSH_BUTTON};
constexpr ControlKind title{"Caption", caption};

}  // namespace

bool ControlKind::HasItems() const {
    return control == ORX_LIST_BOX || control == ORX_COMBO_BOX;
}

// An option button has no value of its own: its OptionGroup, which has the form group, holds it.
bool ControlKind::HasValue() const {
    return form == group || HasItems() || control == ORX_TEXT_BOX || control == ORX_CHECK_BOX;
}

bool ControlKind::ClosesDialog() const {
    return control == ORX_OK_BUTTON || control == ORX_CANCEL_BUTTON || control == ORX_PUSH_BUTTON;
}

// ComboBox and DropComboBox have the same control and flags, so only the keyword tells them apart:
// with word units, ComboBox has its list open and DropComboBox still drops down. StaticComboBox
// never does, because of its flag.
bool ControlKind::DropsDown(bool hasWordUnits) const {
    if (hasWordUnits && keyword == "ComboBox") return false;
    return control == ORX_COMBO_BOX && !(flags & ORX_CONTROL_LIST_OPEN);
}

bool ControlKind::IsFrame() const {
    return control == ORX_GROUP_BOX;
}

bool ControlKind::IsOption() const {
    return control == ORX_OPTION_BUTTON;
}

bool ControlKind::IsOptionGroup() const {
    return keyword == "OptionGroup";
}

bool ControlKind::IsButtonGroup() const {
    return keyword == "ButtonGroup";
}

std::span<const ControlKind> controlKinds() {
    return kinds;
}

// Ignores case. The result points to a constant, so it stays valid and can be kept. The second
// word matters only after TextBox: followed by NoEcho it gives the hidden kind, followed by
// anything else the plain one.
const ControlKind* findControlKind(std::string_view keyword, std::string_view followedBy) {
    if (platform::equalNoCase(keyword, button.keyword)) return &button;
    if (platform::equalNoCase(keyword, title.keyword)) return &title;
    if (platform::equalNoCase(keyword, "TextBox") && platform::equalNoCase(followedBy, "NoEcho"))
        keyword = "TextBox NoEcho";
    for (const ControlKind& kind : kinds)
        if (platform::equalNoCase(keyword, kind.keyword)) return &kind;
    return nullptr;
}
