#include "services/dialogs/active_dialog.h"

#include "core/errors/error.h"
#include "core/host/windows.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "interp/interpreter.h"
#include "services/dialogs/control_search.h"
#include "services/dialogs/dialog_description.h"

// The dialogs of the process, the newest first. All windows belong to one thread, so there is no lock.
static constinit ActiveDialog* newest = nullptr;

ActiveDialog* ActiveDialog::Find(ORX_WINDOW window) {
    ActiveDialog* dialog = newest;
    while (dialog && dialog->window != window) dialog = dialog->next;
    return window ? dialog : nullptr;
}

ActiveDialog::ActiveDialog(orxThread& showingThread, DialogRecord shownRecord, const DialogValues& variable)
    : thread(showingThread),
      windows(windowsOf(thread.instance)),
      record(std::move(shownRecord)),
      values(variable),
      place(thread, *this),
      function(*this) {
    Open();
    next = std::exchange(newest, this);
}

ActiveDialog::~ActiveDialog() {
    function.End();  // and with it the dialogs that it shows
    thread.interpreter->CallHost([&] { windows.close(window); });
    ActiveDialog** link = &newest;
    while (*link != this) link = &(*link)->next;
    *link = next;
}

ActiveDialog::Place::Place(orxThread& showingThread, ActiveDialog& dialog)
    : outerWindow(std::exchange(showingThread.dialogWindow, 0)),
      thread(showingThread),
      outerDialog(std::exchange(thread.shownDialog, &dialog)),
      outerFunction(std::exchange(thread.dialogFunction, nullptr)) {}

ActiveDialog::Place::~Place() {
    thread.dialogWindow = outerWindow;
    thread.shownDialog = outerDialog;
    thread.dialogFunction = outerFunction;
}

// ---- Opening

ORX_WINDOW ActiveDialog::Owner() const {
    if (thread.dialogOwner) return thread.dialogOwner->dialogWindow;
    if (place.outerWindow) return place.outerWindow;
    return thread.parentWindow ? thread.parentWindow : thread.instance.ownerWindow;
}

void ActiveDialog::Open() {
    for (ControlRecord& control : record.controls) {
        if (control.kind == ORX_OK_BUTTON) control.text = thread.instance.Text(Message::OkButton);
        if (control.kind == ORX_CANCEL_BUTTON) control.text = thread.instance.Text(Message::CancelButton);
        if (control.HoldsText() && control.HasField()) control.knownText = values.Text(control.field);
    }
    CheckOptionButtons();

    DialogDescription description(thread.instance, record, values, Owner());
    ORX_DIALOGCREATE_CALLBACK create = thread.instance.callbacks.createDialog;
    ORX_ERROR error = 0;
    thread.interpreter->CallHost([&] {
        error = create ? create(&windows, &description.Get(), &window)
                       : windows.open(&description.Get(), &window);
    });
    if (error || !window) throw orxError(error ? error : Message::OutOfMemory);
    thread.dialogWindow = window;

    if (!record.HasFunction()) return Show();
    const ControlRecord* named = &record.controls.front();
    for (const ControlRecord& control : record.controls)
        if (control.kind == ORX_OK_BUTTON && named->kind != ORX_OK_BUTTON) named = &control;
    events.push_back(
        {.action = DialogEvent::Begins, .name = nameOf(record, *named), .then = DialogEvent::Then::Show});
}

void ActiveDialog::CheckOptionButtons() {
    for (ControlRecord& control : record.controls)
        if (control.kind == ORX_OPTION_BUTTON && control.HasField())
            control.isChecked = IndexInGroup(control) == values.Number(control.field);
}

// The first control that takes input, or the default button.
uint16_t ActiveDialog::FirstFocus() const {
    const ControlRecord* defaultButton = findDefaultButton(record, values);
    for (const ControlRecord& control : record.controls) {
        bool takesInput = control.kind == ORX_TEXT_BOX || control.kind == ORX_CHECK_BOX || control.IsList();
        if (takesInput || control.isChecked || &control == defaultButton) return control.id;
    }
    return 0;
}

void ActiveDialog::Show() {
    if (!focus) {
        focus = FirstFocus();
        windows.setFocus(window, focus);
        if (ControlRecord* control = Control(focus); control && record.HasFunction())
            events.push_back(
                {.action = DialogEvent::FocusMoved, .value = -1, .name = nameOf(record, *control)});
    }
    thread.interpreter->CallHost([&] { windows.show(window); });
}

// ---- Controls

ControlRecord* ActiveDialog::Control(uint16_t id) {
    for (ControlRecord& control : record.controls)
        if (control.id == id) return &control;
    return nullptr;
}

int ActiveDialog::IndexInGroup(const ControlRecord& button) const {
    int index = 0;
    for (const ControlRecord* other = record.controls.data(); other < &button; other++)
        index += other->kind == ORX_OPTION_BUTTON && other->field == button.field;
    return index;
}

void ActiveDialog::Check(const ControlRecord& button) {
    for (ControlRecord& other : record.controls)
        if (other.kind == ORX_OPTION_BUTTON && other.field == button.field)
            other.isChecked = &other == &button;
}

std::string ActiveDialog::TextOf(const ControlRecord& control) const {
    constexpr std::size_t longest = 32767;
    return std::string(std::string_view(windows.getText(window, control.id)).substr(0, longest));
}

void ActiveDialog::SetFocus(uint16_t id) {
    uint16_t previous = std::exchange(focus, id);
    if (id && windows.setFocus(window, id)) return;
    focus = previous;
    throw orxError(Message::ControlCannotHaveFocus);
}

void ActiveDialog::CollectValues() {
    for (const ControlRecord& control : record.controls) {
        if (control.HoldsText() && control.HasField())
            values.SetText(thread, control.field, TextOf(control));
        else if (control.HoldsText())
            enteredText = TextOf(control);
        if (!control.HasField()) continue;
        int16_t value = 0;
        if (control.HoldsChoice() || control.kind == ORX_CHECK_BOX || control.kind == ORX_OPTION_BUTTON)
            value = windows.getValue(window, control.id, ORX_CONTROL_VALUE);
        if (control.HoldsChoice() || control.kind == ORX_CHECK_BOX) values.SetNumber(control.field, value);
        if (control.kind == ORX_OPTION_BUTTON && value)
            values.SetNumber(control.field, int16_t(IndexInGroup(control)));
    }
}
