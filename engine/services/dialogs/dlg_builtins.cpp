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

// The statements and functions by which a dialog's function changes its controls.

namespace {

ActiveDialog& dialogOf(orxContext& context) {
    ActiveDialog* dialog = context.Thread()->ServedDialog();
    if (!dialog) throw orxError(Message::NoActiveDialog);
    return *dialog;
}

FoundControl findPlain(orxContext& context, DialogRecord& record, const ORX_VARIANT& which) {
    if (which.type == ORX_VT_STRING) return findControl(record, textOf(which.asString.Get()));
    ScopedVariant number(context);
    if (changeVariantType(context, number.variant, which, ORX_VT_INTEGER))
        throw orxError(Message::ControlNotFound);
    return findControl(record, number.variant.asInteger);
}

// By name or number. An object is replaced by its default value.
FoundControl find(orxContext& context, const ORX_VARIANT& which) {
    DialogRecord& record = dialogOf(context).record;
    ORX_VARIANT plain = which.type & ORX_VT_BYREF ? referencedVariant(which) : which;
    if (plain.type != ORX_VT_OBJECT) return findPlain(context, record, plain);
    ScopedVariant value(context);
    if (!getObjectDefaultValue(context, plain, value.variant)) throw orxError(Message::ControlNotFound);
    return findPlain(context, record, value.variant);
}

// A control, or the buttons of an option group.
class Chosen {
public:
    Chosen(orxContext& context, const ORX_VARIANT& which)
        : dialog(dialogOf(context)), found(find(context, which)), control(*found.control) {
        if (!found.control) throw orxError(Message::NotAvailableForControl);
    }
    void RefuseGroup() const {
        if (found.isGroup) throw orxError(Message::NotAvailableForControl);
    }

    template <typename Work>
    void ForEach(Work&& work) {
        if (!found.isGroup) return work(control);
        for (ControlRecord& button : dialog.record.controls)
            if (button.kind == ORX_OPTION_BUTTON && button.field == control.field) work(button);
    }

    int16_t Get(ORX_CONTROL_PROPERTY property) const {
        return dialog.windows.getValue(dialog.window, control.id, property);
    }
    int16_t Set(ORX_CONTROL_PROPERTY property, int16_t value) {
        return dialog.windows.setValue(dialog.window, control.id, property, value);
    }

    ActiveDialog& dialog;
    FoundControl found;
    ControlRecord& control;  // the first of a group
};

int16_t dlgControlID(orxContext& context, const ORX_VARIANT& which) {
    return int16_t(find(context, which).number);
}

void dlgEnd(orxContext& context, int16_t value) {
    ActiveDialog& dialog = dialogOf(context);
    if (dialog.isMovingFocus) throw orxError(Message::FocusIsChanging);
    dialog.result = value;
    throw orxError(Message::DialogEnded);
}

// ---- DlgEnable and DlgVisible

template <ORX_CONTROL_PROPERTY property>
int16_t getState(orxContext& context, const ORX_VARIANT& which) {
    return Chosen(context, which).Get(property) ? -1 : 0;
}

template <ORX_CONTROL_PROPERTY property>
void setState(orxContext& context, const ORX_VARIANT& which, int16_t state) {
    Chosen chosen(context, which);
    chosen.ForEach([&](const ControlRecord& control) {
        chosen.dialog.windows.setValue(chosen.dialog.window, control.id, property, state != 0);
    });
}

template <ORX_CONTROL_PROPERTY property>
void toggleState(orxContext& context, const ORX_VARIANT& which) {
    setState<property>(context, which, !getState<property>(context, which));
}

// ---- DlgFocus

void setDlgFocus(orxContext& context, const ORX_VARIANT& which) {
    Chosen chosen(context, which);
    uint16_t id = chosen.found.isGroup ? uint16_t{0} : chosen.control.id;
    if (chosen.found.isGroup)
        chosen.ForEach([&](const ControlRecord& button) { id = button.isChecked ? button.id : id; });
    chosen.dialog.SetFocus(id);
}

ORX_DESCR dlgFocus(orxContext& context) {
    ActiveDialog& dialog = dialogOf(context);
    const ControlRecord* control =
        dialog.focus ? dialog.Control(dialog.focus) : &dialog.record.controls.front();
    return newStringDescr(context, control ? nameOf(dialog.record, *control) : "");
}

// ---- DlgText

int findItem(const ControlRecord& control, std::string_view text, bool isWhole) {
    for (int i = 0; i < control.itemCount; i++) {
        std::string_view item = control.Item(i);
        if (platform::compareNoCase(isWhole ? item : item.substr(0, text.size()), text) == 0) return i;
    }
    return -1;
}

void setDlgText(orxContext& context, const ORX_VARIANT& which, const ORX_DESCR& newText) {
    Chosen chosen(context, which);
    chosen.RefuseGroup();
    std::string text(textOf(newText));
    ControlRecord& control = chosen.control;
    if (control.IsList()) {
        int item = findItem(control, text, control.HoldsText());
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

ORX_DESCR dlgText(orxContext& context, const ORX_VARIANT& which) {
    Chosen chosen(context, which);
    chosen.RefuseGroup();
    const ControlRecord& control = chosen.control;
    if (control.HoldsChoice()) return newStringDescr(context, control.Item(chosen.Get(ORX_CONTROL_VALUE)));
    if (control.kind == ORX_COMBO_BOX) return newStringDescr(context, control.knownText);
    return newStringDescr(context, chosen.dialog.TextOf(control));
}

// ---- DlgValue

void checkButton(Chosen& group, int16_t index) {
    const ControlRecord* wanted = nullptr;
    group.ForEach([&](const ControlRecord& button) {
        if (index-- == 0) wanted = &button;
    });
    if (!wanted) throw orxError(Message::SubscriptOutOfRange);
    group.dialog.Check(*wanted);
    group.dialog.windows.setValue(group.dialog.window, wanted->id, ORX_CONTROL_VALUE, 1);
}

void setDlgValue(orxContext& context, const ORX_VARIANT& which, int16_t value) {
    Chosen chosen(context, which);
    if (chosen.found.isGroup) return checkButton(chosen, value);
    int highest = chosen.control.IsList() ? chosen.control.itemCount - 1 : 1;
    if (!chosen.control.IsList() && chosen.control.kind != ORX_CHECK_BOX)
        throw orxError(Message::NotAvailableForControl);
    if (value < -1 || value > highest) throw orxError(Message::IllegalFunctionCall);
    chosen.Set(ORX_CONTROL_VALUE, value);
}

int16_t dlgValue(orxContext& context, const ORX_VARIANT& which) {
    Chosen chosen(context, which);
    if (!chosen.found.isGroup) {
        if (!chosen.control.IsList() && chosen.control.kind != ORX_CHECK_BOX)
            throw orxError(Message::NotAvailableForControl);
        return chosen.Get(ORX_CONTROL_VALUE);
    }
    int16_t index = 0, checked = -1;
    chosen.ForEach([&](const ControlRecord& button) {
        if (button.isChecked) checked = index;
        index++;
    });
    return checked;
}

// ---- DlgListBoxArray

Chosen chosenList(orxContext& context, const ORX_VARIANT& which) {
    Chosen chosen(context, which);
    if (!chosen.control.IsList()) throw orxError(Message::NotAvailableForControl);
    return chosen;
}

void setDlgListBoxArray(orxContext& context, const ORX_VARIANT& which, const ORX_DESCR& array) {
    Chosen chosen = chosenList(context, which);
    ControlRecord& control = chosen.control;
    setItems(control, array, Message::IllegalFunctionCall);
    chosen.dialog.windows.setItems(chosen.dialog.window, control.id, control.items.c_str(),
                                   control.itemCount);
}

int16_t dlgListBoxCount(orxContext& context, const ORX_VARIANT& which) {
    return int16_t(chosenList(context, which).control.itemCount);
}

// A dynamic array is resized to the number of items, and keeps its lower bound.
void makeRoom(orxContext& context, ORX_DESCR& array, int count) {
    const ORX_ARRAY_BLOCK* block = arrayBlock(array);
    if (array.flags & descriptorFlag::dynamicArray) {
        int16_t lower = block && block->dimensions ? block->Bounds()->lower : int16_t{0};
        ORX_BOUNDS bounds{lower, int16_t(lower + count - 1)};
        if (ORX_ERROR error = OrxRedim(context.Instance(), &array, &bounds, 1, 0)) throw orxError(error);
        return;
    }
    if (block && block->dimensions > 1) throw orxError(Message::IllegalFunctionCall);
    if (array.length < count) throw orxError(Message::SubscriptOutOfRange);
}

int16_t dlgListBoxArray(orxContext& context, const ORX_VARIANT& which, ORX_DESCR& array) {
    const ControlRecord& control = chosenList(context, which).control;
    makeRoom(context, array, control.itemCount);
    if (control.itemCount == 0) return 0;
    auto* elements = reinterpret_cast<ORX_DESCR*>(arrayBlock(array)->Elements());
    const char* item = control.items.c_str();
    for (int i = 0; i < control.itemCount; i++) {
        std::string_view text = item;
        setStringDescrCtx(context, elements[i], text);
        item += text.size() + 1;
    }
    return int16_t(control.itemCount);
}

// ---- DlgSetPicture

void dlgSetPicture(orxContext& context, const ORX_VARIANT& which, const ORX_DESCR& file, int16_t type) {
    Chosen chosen(context, which);
    if (chosen.control.kind != ORX_PICTURE) throw orxError(Message::NotAvailableForControl);
    uint16_t flags = pictureFlags(uint16_t(type));
    std::string path = picturePath(textOf(file));
    if (!chosen.dialog.windows.setPicture(chosen.dialog.window, chosen.control.id, path.c_str(), flags))
        throw orxError(Message::MissingPicture);
}

const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::DlgControlID, dlgControlID>,
    builtinHandler<BuiltinId::DlgEnd, dlgEnd>,
    builtinHandler<BuiltinId::SetDlgEnable, setState<ORX_CONTROL_ENABLED>>,
    builtinHandler<BuiltinId::DlgEnable, getState<ORX_CONTROL_ENABLED>>,
    builtinHandler<BuiltinId::ToggleDlgEnable, toggleState<ORX_CONTROL_ENABLED>>,
    builtinHandler<BuiltinId::SetDlgVisible, setState<ORX_CONTROL_VISIBLE>>,
    builtinHandler<BuiltinId::DlgVisible, getState<ORX_CONTROL_VISIBLE>>,
    builtinHandler<BuiltinId::ToggleDlgVisible, toggleState<ORX_CONTROL_VISIBLE>>,
    builtinHandler<BuiltinId::SetDlgFocus, setDlgFocus>,
    builtinHandler<BuiltinId::DlgFocus, dlgFocus>,
    builtinHandler<BuiltinId::SetDlgText, setDlgText>,
    builtinHandler<BuiltinId::DlgText, dlgText>,
    builtinHandler<BuiltinId::SetDlgValue, setDlgValue>,
    builtinHandler<BuiltinId::DlgValue, dlgValue>,
    builtinHandler<BuiltinId::SetDlgListBoxArray, setDlgListBoxArray>,
    builtinHandler<BuiltinId::DlgListBoxCount, dlgListBoxCount>,
    builtinHandler<BuiltinId::DlgListBoxArray, dlgListBoxArray>,
    builtinHandler<BuiltinId::DlgSetPicture, dlgSetPicture>,
};

}  // namespace
