#pragma once

#include <cstdint>
#include <deque>
#include <string>

#include "core/orx_windows.h"
#include "services/dialogs/dialog_function.h"
#include "services/dialogs/dialog_record.h"
#include "services/dialogs/dialog_values.h"

// An event for a dialog's function, and its effect on the dialog. A dialog without a function only has events
// with effects.
struct DialogEvent {
    enum Action : int16_t { Begins = 1, Used = 2, TextChanged = 3, FocusMoved = 4, Idles = 5 };
    enum class Then : uint8_t { Nothing, Show, End, Cancel, CountIdle };

    Action action;
    int32_t value = 0;      // depends on the action and the control
    std::string name = {};  // of the control
    Then then = Then::Nothing;
    ControlRecord* control = nullptr;  // that ends the dialog or has a new text
    std::string text = {};             // the new text
};

// An open dialog. It exists until the dialog has ended, also while its macro is suspended.
class ActiveDialog {
public:
    ActiveDialog(orxThread& showingThread, DialogRecord shownRecord, const DialogValues& variable);
    ~ActiveDialog();
    ActiveDialog(const ActiveDialog&) = delete;

    // Null: the window isn't a dialog of a macro.
    static ActiveDialog* Find(ORX_WINDOW window);

    // Returns 0 or an error when the dialog has ended. ORX_INTERRUPTED: the macro was suspended, and runs the
    // dialog again when it is resumed.
    ORX_ERROR Run();

    ControlRecord* Control(uint16_t id);
    // The value for hosts and macros. For an option button, that is its place in the group.
    int IndexInGroup(const ControlRecord& button) const;
    void Check(const ControlRecord& button);  // and unchecks the others of its group
    std::string TextOf(const ControlRecord& control) const;
    void SetFocus(uint16_t id);
    void CollectValues();

    orxThread& thread;
    const ORX_WINDOWS& windows;
    DialogRecord record;  // a copy, as the macro may build another dialog in the variable
    DialogValues values;
    ORX_WINDOW window = 0;
    uint16_t focus = 0;          // id of the control that had it last
    bool isMovingFocus = false;  // while its function is called for that
    bool isCancelled = false;
    int16_t result = 0;       // -1: OK, 0: Cancel, else the number of the push button
    ORX_LONG hostValue = 0;   // that the host keeps with the window
    std::string enteredText;  // in a text box without a field in the variable

private:
    // Makes this the dialog that the thread waits for, and restores the former one at the end: a callback of
    // the host can show a dialog while another one is open.
    class Place {
    public:
        Place(orxThread& showingThread, ActiveDialog& dialog);
        ~Place();
        Place(const Place&) = delete;

        const ORX_WINDOW outerWindow;

    private:
        orxThread& thread;
        ActiveDialog* const outerDialog;
        orxThread* const outerFunction;
    };

    void Open();
    ORX_WINDOW Owner() const;
    void CheckOptionButtons();
    uint16_t FirstFocus() const;

    // Input of the user is turned into events,
    void TakeReports();
    void TakeReport(const ORX_REPORT& report);
    void Press(ControlRecord& button, std::string name);
    void Choose(ControlRecord& control, int16_t value);
    void MoveFocus(ControlRecord& control, const char* textLeft);
    void NoteText(ControlRecord& control, std::string_view text);
    void AddIdleEvent();

    // for each of which the function is called.
    ORX_ERROR HandleEvents();
    void Follow(const DialogEvent& event);
    void Show();
    void EndWith(const ControlRecord& button);
    void End(int16_t endResult);
    void Wait();
    ORX_ERROR SuspendThread(ORX_ERROR reason);

    Place place;
    DialogFunction function;
    std::deque<DialogEvent> events;
    int32_t idleCount = 0;
    bool asksWhenIdle = true;
    bool hasEnded = false;
    bool isOwnerFree = false;      // for a debugger
    ActiveDialog* next = nullptr;  // an older one of the process
};
