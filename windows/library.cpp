/*
 * Provides the tables of functions through which macros use windows. The functions in localWindows
 * do the work on the GUI thread, and macroWindows offers the same operations to a macro's thread,
 * passing most of them across. Dialogs are addressed by numbers, which are looked up again at the
 * start of a call, so that a call for a dialog that is gone ends with a neutral result. Texts and
 * callbacks need wrappers of their own, as their pointers can't simply change threads.
 */
#include "windows/library.h"

#include <QApplication>
#include <QFontMetrics>
#include <atomic>
#include <new>

#include "windows/application.h"
#include "windows/desktop.h"
#include "windows/dialogs/controls/dialog_control.h"
#include "windows/dialogs/macro_dialog.h"
#include "windows/engine_text.h"
#include "windows/event_turn.h"
#include "windows/gui_thread.h"
#include "windows/keys/key_player.h"
#include "windows/window_numbers.h"

namespace {

// Null also for a window of another kind, as qobject_cast checks the class. Callers have to test
// the result.
MacroDialog* dialogWithNumber(ORX_WINDOW number) {
    return qobject_cast<MacroDialog*>(windowWithNumber(number));
}

DialogControl* findControl(ORX_WINDOW dialog, uint16_t id) {
    const MacroDialog* window = dialogWithNumber(dialog);
    return window ? window->Control(id) : nullptr;
}

// Gives 0 and sets the number if the dialog could be made. With an error code, the number is left
// as it was.
ORX_ERROR open(const ORX_DIALOG* description, ORX_WINDOW* number) {
    constexpr ORX_ERROR noMemory = 7;
    constexpr ORX_ERROR missingPicture = 171;
    try {
        MacroDialog::BringBackAll();  // the new dialog opens in front of them
        auto dialog = std::make_unique<MacroDialog>(*description);
        // The unique_ptr still owns the dialog here, so both this return and an exception delete
        // it.
        if (dialog->LacksPicture()) return missingPicture;
        *number = numberOfWindow(*dialog);
        dialog.release();  // until `close`, or until its owner is deleted
        return 0;
    } catch (const std::bad_alloc&) {
        return noMemory;
    }
}

// A macro may ask again after its dialog was deleted. It then gets a report that says closed, and
// 1.
int16_t takeReport(ORX_WINDOW number, ORX_REPORT* report) {
    if (MacroDialog* dialog = dialogWithNumber(number)) return dialog->TakeReport(*report);
    *report = {ORX_REPORT_CLOSED, 0, 0, nullptr};
    return 1;
}

void close(ORX_WINDOW number) {
    MacroDialog* dialog = dialogWithNumber(number);
    if (!dialog) return;
    // The owner must be read while the dialog exists. It is kept as a number, so nothing that
    // belongs to the dialog is used after the deletion.
    const ORX_WINDOW owner = dialog->Owner().Number();
    delete dialog;
    DialogOwner(owner).Activate();
}

int16_t getValue(ORX_WINDOW dialog, uint16_t id, uint16_t property) {
    const DialogControl* control = findControl(dialog, id);
    // A null control gives a null widget here, so the check can follow. The cases below rely on
    // the control's class being a QWidget as well.
    const auto* widget = dynamic_cast<const QWidget*>(control);
    if (!control) return 0;
    switch (property) {
        // The control's own state: isVisible would also be false while the dialog around it isn't
        // shown.
        case ORX_CONTROL_VISIBLE: return !widget->isHidden();
        // Asks relative to the parent, so a control doesn't count as disabled merely because its
        // parent is.
        case ORX_CONTROL_ENABLED: return widget->isEnabledTo(widget->parentWidget());
        default: return static_cast<int16_t>(control->Value());
    }
}

// For the value, the control decides on the result. Other properties are switches, where any
// number but 0 means on, and the result is 1 once the control is found.
int16_t setValue(ORX_WINDOW number, uint16_t id, uint16_t property, int16_t value) {
    MacroDialog* dialog = dialogWithNumber(number);
    DialogControl* control = dialog ? dialog->Control(id) : nullptr;
    if (!control) return 0;
    if (property == ORX_CONTROL_VALUE) return control->SetValue(value);
    dialog->SetState(id, property, value != 0);
    return 1;
}

const char* getText(ORX_WINDOW dialog, uint16_t id) {
    // The caller gets a pointer into this buffer, which holds until the next call replaces the
    // text. A missing control gives an empty text.
    static std::string text;
    const DialogControl* control = findControl(dialog, id);
    text = control ? toEngineName(control->Text()) : "";
    return text.c_str();
}

void measureText(const char* font, int16_t points, const char* text, int32_t* width, int32_t* height) {
    // Without a font name, the application's font is measured and `points` has no effect.
    const QFontMetrics metrics(font ? QFont(fromEngineText(font), points) : QApplication::font());
    *width = metrics.horizontalAdvance(fromEngineText(text));
    *height = metrics.lineSpacing();
}

// Called on the GUI thread.
constexpr ORX_WINDOWS localWindows = {
    .problem = problemWithWindows,
    .handleEvents = [](int32_t milliseconds) -> int16_t { return handleEvents(milliseconds); },
    .open = open,
    .show =
        [](ORX_WINDOW number) {
            if (MacroDialog* dialog = dialogWithNumber(number)) dialog->Appear();
        },
    .holdInput =
        [](ORX_WINDOW number, int16_t hold) {
            if (MacroDialog* dialog = dialogWithNumber(number)) dialog->HoldInput(hold);
        },
    .blockOwner =
        [](ORX_WINDOW number, int16_t block) {
            if (MacroDialog* dialog = dialogWithNumber(number)) dialog->BlockOwner(block);
        },
    .takeReport = takeReport,
    .close = close,
    .getValue = getValue,
    .setValue = setValue,
    .getText = getText,
    .setText =
        [](ORX_WINDOW dialog, uint16_t id, const char* text) {
            if (DialogControl* control = findControl(dialog, id)) control->SetText(fromEngineText(text));
        },
    .setItems =
        [](ORX_WINDOW dialog, uint16_t id, const char* items, uint16_t count) {
            if (DialogControl* control = findControl(dialog, id))
                control->SetItems(fromEngineItems(items, count));
        },
    .setPicture = [](ORX_WINDOW number, uint16_t id, const char* path, uint16_t flags) -> int16_t {
        MacroDialog* dialog = dialogWithNumber(number);
        return dialog && dialog->SetPicture(id, QString::fromUtf8(path), flags);
    },
    .setFocus = [](ORX_WINDOW number, uint16_t id) -> int16_t {
        MacroDialog* dialog = dialogWithNumber(number);
        return dialog && dialog->SetFocusTo(id);
    },
    .measureText = measureText,
    .playKeys =
        [](const ORX_KEY* keys, uint32_t count, int16_t (*isEnough)()) {
            keyPlayer().Play(keys, count);
            // Without `isEnough`, handing the keys over counts as success. With it, the result is
            // that of PlayAll.
            const bool arePlayed = !isEnough || keyPlayer().PlayAll(isEnough);
            if (!arePlayed && count) blameWayland("SendKeys from reaching other programs");
        },
    .stopKeys = [] { keyPlayer().Stop(); },
};

// These don't wait for the GUI thread, where the host may be waiting for the macro to end.
template <auto hook>
constexpr auto postedToGuiThread =
    [](auto... arguments) { postToGuiThread([=] { (localWindows.*hook)(arguments...); }); };

// The text is copied into a std::string while still on the GUI thread, because another call could
// replace the buffer of getText right afterwards. The thread_local copy then belongs to the
// calling thread and lasts until its next call.
const char* getTextOnGuiThread(ORX_WINDOW dialog, uint16_t control) {
    thread_local std::string text;
    text = callOnGuiThread([&] { return std::string(localWindows.getText(dialog, control)); });
    return text.c_str();
}

void playKeysOnGuiThread(const ORX_KEY* keys, uint32_t count, int16_t (*isEnough)()) {
    // Neither keys nor a condition: this lets the player continue, and the macro doesn't wait for
    // it.
    if (!count && !isEnough) return postToGuiThread([] { keyPlayer().Continue(); });
    // On the GUI thread, `isEnough` is called on the thread it came from, and without it there is
    // nothing to call back. Both cases can pass the arguments on unchanged.
    if (isOnGuiThread() || !isEnough)
        return callOnGuiThread([&] { localWindows.playKeys(keys, count, isEnough); });
    static std::atomic<bool> hasEnough;  // `isEnough` can only be called on the macro's thread
    // The flag is static because a lambda has to be without captures to become a function pointer.
    // It therefore keeps the result of the last call and must be reset before the player can read
    // it.
    hasEnough = false;
    // The player reads the flag on the GUI thread, while the second function asks `isEnough` and
    // sets it. Once true, it stays true and `isEnough` isn't called again.
    runOnGuiThread([&] { localWindows.playKeys(keys, count, []() -> int16_t { return hasEnough; }); },
                   [&] { hasEnough = hasEnough || isEnough(); });
}

// The order of the members has to follow that of ORX_WINDOWS, as designated initializers demand.
// The entries for problem and handleEvents run directly on the calling thread.
constexpr ORX_WINDOWS macroWindows = {
    .problem = problemWithWindows,
    .handleEvents = localWindows.handleEvents,
    .open = onGuiThread<localWindows, &ORX_WINDOWS::open>,
    .show = onGuiThread<localWindows, &ORX_WINDOWS::show>,
    .holdInput = onGuiThread<localWindows, &ORX_WINDOWS::holdInput>,
    .blockOwner = onGuiThread<localWindows, &ORX_WINDOWS::blockOwner>,
    .takeReport = onGuiThread<localWindows, &ORX_WINDOWS::takeReport>,
    .close = postedToGuiThread<&ORX_WINDOWS::close>,
    .getValue = onGuiThread<localWindows, &ORX_WINDOWS::getValue>,
    .setValue = onGuiThread<localWindows, &ORX_WINDOWS::setValue>,
    .getText = getTextOnGuiThread,
    .setText = onGuiThread<localWindows, &ORX_WINDOWS::setText>,
    .setItems = onGuiThread<localWindows, &ORX_WINDOWS::setItems>,
    .setPicture = onGuiThread<localWindows, &ORX_WINDOWS::setPicture>,
    .setFocus = onGuiThread<localWindows, &ORX_WINDOWS::setFocus>,
    .measureText = onGuiThread<localWindows, &ORX_WINDOWS::measureText>,
    .playKeys = playKeysOnGuiThread,
    .stopKeys = postedToGuiThread<&ORX_WINDOWS::stopKeys>,
};

constexpr ORX_WINDOW_LIBRARY library = {&macroDesktop, &macroWindows, endApplicationOfMacros};

}  // namespace

// The library and its tables are constants with static storage, so the caller gets a pointer that
// it must not free.
const ORX_WINDOW_LIBRARY* OrxWindowLibrary() {
    return &library;
}
