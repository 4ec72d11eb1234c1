/*
 * Turns the engine's description of a control into the matching widget. makeControl picks the
 * class by kind and translates flags into constructor arguments; makeComboBox does so for the two
 * combo box classes. The widgets are made without a parent, so the caller has to put them into a
 * dialog or delete them.
 */
#include "windows/dialogs/control_factory.h"

#include "windows/dialogs/controls/caption_label.h"
#include "windows/dialogs/controls/check_box.h"
#include "windows/dialogs/controls/combo_box.h"
#include "windows/dialogs/controls/frame_box.h"
#include "windows/dialogs/controls/list_box.h"
#include "windows/dialogs/controls/message_icon.h"
#include "windows/dialogs/controls/open_combo_box.h"
#include "windows/dialogs/controls/option_button.h"
#include "windows/dialogs/controls/picture_box.h"
#include "windows/dialogs/controls/push_button.h"
#include "windows/dialogs/controls/text_box.h"
#include "windows/engine_text.h"

static QWidget* makeComboBox(const QString& text, uint16_t flags) {
    // An open list takes precedence: ORX_CONTROL_LIST_ONLY then has no effect.
    if (flags & ORX_CONTROL_LIST_OPEN) return new OpenComboBox(text);
    return new ComboBox(text, !(flags & ORX_CONTROL_LIST_ONLY));
}

QWidget* makeControl(const ORX_CONTROL& description, const ORX_DIALOG& dialog) {
    const QString text = fromEngineText(description.text);
    switch (description.kind) {
        case ORX_LABEL: return new CaptionLabel(text, !(description.flags & ORX_CONTROL_PLAIN_TEXT));
        case ORX_TEXT_BOX: return new TextBox(text, description.flags & ORX_CONTROL_HIDDEN_INPUT);
        case ORX_OPTION_BUTTON: return new OptionButton(text);
        case ORX_CHECK_BOX: return new CheckBox(text);
        case ORX_GROUP_BOX: return new FrameBox(text);
        case ORX_LIST_BOX: return new ListBox;
        case ORX_COMBO_BOX: return makeComboBox(text, description.flags);
        case ORX_ICON: return new MessageIcon(description.value);
        // The text passed on comes from the dialog, not from the control.
        case ORX_PICTURE: return new PictureBox(fromEngineText(dialog.missingPicture));
        // Kinds without a case of their own become push buttons.
        default: return new PushButton(text);
    }
}
