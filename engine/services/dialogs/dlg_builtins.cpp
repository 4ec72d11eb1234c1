#include <climits>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "core/values/array.h"
#include "core/values/object_reference.h"
#include "core/values/variant.h"
#include "platform/letter_case.h"
#include "runtime/builtins/adapter.h"
#include "services/dialogs/active_dialog.h"
#include "services/dialogs/control_search.h"
#include "services/dialogs/dialog_description.h"
#include "services/dialogs/items.h"

// What the function of a dialog does with its controls.

namespace {

orxActiveDialog& DialogOf(orxContext& context) {
    orxActiveDialog* dialog = context.Thread()->ServedDialog();
    if (!dialog) throw orxError(Message::NoActiveDialog);
    return *dialog;
}

orxFoundControl FindPlain(orxContext& context, orxDialogRecord& record, const ORX_VARIANT& which) {
    if (which.type == ORX_VT_STRING) return orxFindControl(record, orxTextOf(which.asString.Get()));
    orxScopedVariant number(context);
    if (ChangeVariantType(context, number.variant, which, ORX_VT_INTEGER))
        throw orxError(Message::ControlNotFound);
    return orxFindControl(record, number.variant.asInteger);
}

// By name or number; an object stands for its default value.
orxFoundControl Find(orxContext& context, const ORX_VARIANT& which) {
    orxDialogRecord& record = DialogOf(context).record;
    ORX_VARIANT plain = which.type & ORX_VT_BYREF ? orxReferencedVariant(which) : which;
    if (plain.type != ORX_VT_OBJECT) return FindPlain(context, record, plain);
    orxScopedVariant value(context);
    if (!GetObjectDefaultValue(context, plain, value.variant)) throw orxError(Message::ControlNotFound);
    return FindPlain(context, record, value.variant);
}

// A control, or the buttons of an option group.
class Chosen {
public:
    Chosen(orxContext& context, const ORX_VARIANT& which)
        : dialog(DialogOf(context)), found(Find(context, which)), control(*found.control) {
        if (!found.control) throw orxError(Message::NotAvailableForControl);
    }
    void RefuseGroup() const {
        if (found.isGroup) throw orxError(Message::NotAvailableForControl);
    }

    template <typename Work>
    void ForEach(Work&& work) {
        if (!found.isGroup) return work(control);
        for (orxDialogControl& button : dialog.record.controls)
            if (button.kind == ORX_OPTION_BUTTON && button.field == control.field) work(button);
    }

    int16_t Get(ORX_CONTROL_PROPERTY property) const {
        return dialog.windows.getValue(dialog.window, control.id, property);
    }
    int16_t Set(ORX_CONTROL_PROPERTY property, int16_t value) {
        return dialog.windows.setValue(dialog.window, control.id, property, value);
    }

    orxActiveDialog& dialog;
    orxFoundControl found;
    orxDialogControl& control;  // the first of a group
};

int16_t DlgControlID(orxContext& context, const ORX_VARIANT& which) {
    return int16_t(Find(context, which).number);
}

void DlgEnd(orxContext& context, int16_t value) {
    orxActiveDialog& dialog = DialogOf(context);
    if (dialog.isMovingFocus) throw orxError(Message::FocusIsChanging);
    dialog.result = value;
    throw orxError(Message::DialogEnded);
}

// ---- DlgEnable and DlgVisible

template <ORX_CONTROL_PROPERTY property>
int16_t GetState(orxContext& context, const ORX_VARIANT& which) {
    return Chosen(context, which).Get(property) ? -1 : 0;
}

template <ORX_CONTROL_PROPERTY property>
void SetState(orxContext& context, const ORX_VARIANT& which, int16_t state) {
    Chosen chosen(context, which);
    chosen.ForEach([&](const orxDialogControl& control) {
        chosen.dialog.windows.setValue(chosen.dialog.window, control.id, property, state != 0);
    });
}

template <ORX_CONTROL_PROPERTY property>
void ToggleState(orxContext& context, const ORX_VARIANT& which) {
    SetState<property>(context, which, !GetState<property>(context, which));
}

// ---- DlgFocus

void SetDlgFocus(orxContext& context, const ORX_VARIANT& which) {
    Chosen chosen(context, which);
    uint16_t id = chosen.found.isGroup ? uint16_t{0} : chosen.control.id;
    if (chosen.found.isGroup)
        chosen.ForEach([&](const orxDialogControl& button) { id = button.isChecked ? button.id : id; });
    chosen.dialog.SetFocus(id);
}

ORX_DESCR DlgFocus(orxContext& context) {
    orxActiveDialog& dialog = DialogOf(context);
    const orxDialogControl* control =
        dialog.focus ? dialog.Control(dialog.focus) : &dialog.record.controls.front();
    return NewStringDescr(context, control ? orxNameOf(dialog.record, *control) : "");
}

// ---- DlgText

int FindItem(const orxDialogControl& control, std::string_view text, bool isWhole) {
    for (int i = 0; i < control.itemCount; i++) {
        std::string_view item = control.Item(i);
        if (platform::compareNoCase(isWhole ? item : item.substr(0, text.size()), text) == 0) return i;
    }
    return -1;
}

void SetDlgText(orxContext& context, const ORX_VARIANT& which, const ORX_DESCR& newText) {
    Chosen chosen(context, which);
    chosen.RefuseGroup();
    std::string text(orxTextOf(newText));
    orxDialogControl& control = chosen.control;
    if (control.IsList()) {
        int item = FindItem(control, text, control.HoldsText());
        if (item >= 0) {
            chosen.Set(ORX_CONTROL_VALUE, int16_t(item));
            text = control.Item(item);
        }
        if (control.HoldsChoice()) return;
        if (item >= 0) {
            control.knownText = text;
            return;
        }
    }
    chosen.dialog.windows.setText(chosen.dialog.window, control.id, text.c_str());
    if (control.HoldsText()) control.knownText = text;
}

ORX_DESCR DlgText(orxContext& context, const ORX_VARIANT& which) {
    Chosen chosen(context, which);
    chosen.RefuseGroup();
    const orxDialogControl& control = chosen.control;
    if (control.HoldsChoice()) return NewStringDescr(context, control.Item(chosen.Get(ORX_CONTROL_VALUE)));
    if (control.kind == ORX_COMBO_BOX) return NewStringDescr(context, control.knownText);
    return NewStringDescr(context, chosen.dialog.TextOf(control));
}

// ---- DlgValue

void CheckButton(Chosen& group, int16_t index) {
    const orxDialogControl* wanted = nullptr;
    group.ForEach([&](const orxDialogControl& button) {
        if (index-- == 0) wanted = &button;
    });
    if (!wanted) throw orxError(Message::SubscriptOutOfRange);
    group.dialog.Check(*wanted);
    group.dialog.windows.setValue(group.dialog.window, wanted->id, ORX_CONTROL_VALUE, 1);
}

void SetDlgValue(orxContext& context, const ORX_VARIANT& which, int16_t value) {
    Chosen chosen(context, which);
    if (chosen.found.isGroup) return CheckButton(chosen, value);
    int highest = chosen.control.IsList() ? chosen.control.itemCount - 1 : 1;
    if (!chosen.control.IsList() && chosen.control.kind != ORX_CHECK_BOX)
        throw orxError(Message::NotAvailableForControl);
    if (value < -1 || value > highest) throw orxError(Message::IllegalFunctionCall);
    chosen.Set(ORX_CONTROL_VALUE, value);
}

int16_t DlgValue(orxContext& context, const ORX_VARIANT& which) {
    Chosen chosen(context, which);
    if (!chosen.found.isGroup) {
        if (!chosen.control.IsList() && chosen.control.kind != ORX_CHECK_BOX)
            throw orxError(Message::NotAvailableForControl);
        return chosen.Get(ORX_CONTROL_VALUE);
    }
    int16_t index = 0, checked = -1;
    chosen.ForEach([&](const orxDialogControl& button) {
        if (button.isChecked) checked = index;
        index++;
    });
    return checked;
}

// ---- DlgListBoxArray

Chosen ChosenList(orxContext& context, const ORX_VARIANT& which) {
    Chosen chosen(context, which);
    if (!chosen.control.IsList()) throw orxError(Message::NotAvailableForControl);
    return chosen;
}

void SetDlgListBoxArray(orxContext& context, const ORX_VARIANT& which, const ORX_DESCR& array) {
    Chosen chosen = ChosenList(context, which);
    orxDialogControl& control = chosen.control;
    orxSetItems(control, array, Message::IllegalFunctionCall);
    chosen.dialog.windows.setItems(chosen.dialog.window, control.id, control.items.c_str(),
                                   control.itemCount);
}

int16_t DlgListBoxCount(orxContext& context, const ORX_VARIANT& which) {
    return int16_t(ChosenList(context, which).control.itemCount);
}

// A dynamic array gets as many elements as there are items, from its lower bound on.
void MakeRoom(orxContext& context, ORX_DESCR& array, int count) {
    const ORX_ARRAY_BLOCK* block = orxArrayBlock(array);
    if (array.flags & orxDescriptorFlag::dynamicArray) {
        int16_t lower = block && block->dimensions ? block->Bounds()->lower : int16_t{0};
        ORX_BOUNDS bounds{lower, int16_t(lower + count - 1)};
        if (ORX_ERROR error = OrxRedim(context.Instance(), &array, &bounds, 1, 0)) throw orxError(error);
        return;
    }
    if (block && block->dimensions > 1) throw orxError(Message::IllegalFunctionCall);
    if (array.length < count) throw orxError(Message::SubscriptOutOfRange);
}

int16_t DlgListBoxArray(orxContext& context, const ORX_VARIANT& which, ORX_DESCR& array) {
    const orxDialogControl& control = ChosenList(context, which).control;
    MakeRoom(context, array, control.itemCount);
    if (control.itemCount == 0) return 0;
    auto* elements = reinterpret_cast<ORX_DESCR*>(orxArrayBlock(array)->Elements());
    const char* item = control.items.c_str();
    for (int i = 0; i < control.itemCount; i++) {
        std::string_view text = item;
        SetStringDescrCtx(context, elements[i], text);
        item += text.size() + 1;
    }
    return int16_t(control.itemCount);
}

// ---- DlgSetPicture

void DlgSetPicture(orxContext& context, const ORX_VARIANT& which, const ORX_DESCR& file, int16_t type) {
    Chosen chosen(context, which);
    if (chosen.control.kind != ORX_PICTURE) throw orxError(Message::NotAvailableForControl);
    uint16_t flags = orxPictureFlags(uint16_t(type));
    std::string path = orxPicturePath(orxTextOf(file));
    if (!chosen.dialog.windows.setPicture(chosen.dialog.window, chosen.control.id, path.c_str(), flags))
        throw orxError(Message::MissingPicture);
}

const orxBuiltinHandlers handlers{
    orxHandler<orxBuiltinId::DlgControlID, DlgControlID>,
    orxHandler<orxBuiltinId::DlgEnd, DlgEnd>,
    orxHandler<orxBuiltinId::SetDlgEnable, SetState<ORX_CONTROL_ENABLED>>,
    orxHandler<orxBuiltinId::DlgEnable, GetState<ORX_CONTROL_ENABLED>>,
    orxHandler<orxBuiltinId::ToggleDlgEnable, ToggleState<ORX_CONTROL_ENABLED>>,
    orxHandler<orxBuiltinId::SetDlgVisible, SetState<ORX_CONTROL_VISIBLE>>,
    orxHandler<orxBuiltinId::DlgVisible, GetState<ORX_CONTROL_VISIBLE>>,
    orxHandler<orxBuiltinId::ToggleDlgVisible, ToggleState<ORX_CONTROL_VISIBLE>>,
    orxHandler<orxBuiltinId::SetDlgFocus, SetDlgFocus>,
    orxHandler<orxBuiltinId::DlgFocus, DlgFocus>,
    orxHandler<orxBuiltinId::SetDlgText, SetDlgText>,
    orxHandler<orxBuiltinId::DlgText, DlgText>,
    orxHandler<orxBuiltinId::SetDlgValue, SetDlgValue>,
    orxHandler<orxBuiltinId::DlgValue, DlgValue>,
    orxHandler<orxBuiltinId::SetDlgListBoxArray, SetDlgListBoxArray>,
    orxHandler<orxBuiltinId::DlgListBoxCount, DlgListBoxCount>,
    orxHandler<orxBuiltinId::DlgListBoxArray, DlgListBoxArray>,
    orxHandler<orxBuiltinId::DlgSetPicture, DlgSetPicture>,
};

}  // namespace
