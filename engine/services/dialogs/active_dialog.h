#pragma once

#include <deque>
#include <string>

#include "core/orx_windows.h"
#include "services/dialogs/dialog_event.h"
#include "services/dialogs/dialog_function.h"
#include "services/dialogs/dialog_record.h"
#include "services/dialogs/dialog_values.h"

// A dialog on the screen. It lives from the opening of its window until it has ended, also while its macro is
// suspended.
class ActiveDialog {
public:
    ActiveDialog(orxThread& showingThread, DialogRecord shownRecord, const DialogValues& variable);
    ~ActiveDialog();
    ActiveDialog(const ActiveDialog&) = delete;

    // Null for a window that is no dialog of a macro.
    static ActiveDialog* Find(ORX_WINDOW window);

    // Runs until the dialog has ended, and gives 0 or the error that ended it. ORX_INTERRUPTED: the macro was
    // suspended meanwhile, and resuming it runs the dialog again.
    ORX_ERROR Run();

    ControlRecord* Control(uint16_t id);
    // The value as hosts and macros count it: the place of an option button in its group.
    int IndexInGroup(const ControlRecord& button) const;
    void Check(const ControlRecord& button);  // and unchecks the others of its group
    std::string TextOf(const ControlRecord& control) const;
    void SetFocus(uint16_t id);
    void CollectValues();

    orxThread& thread;
    const ORX_WINDOWS& windows;
    DialogRecord record;  // its own: the macro may build another one in the variable
    DialogValues values;
    ORX_WINDOW window = 0;
    uint16_t focus = 0;          // id of the control that had it last
    bool isMovingFocus = false;  // its function is being told so
    bool isCancelled = false;
    int16_t result = 0;       // -1: OK, 0: Cancel, else the number of the push button
    ORX_LONG hostValue = 0;   // that the host keeps with the window
    std::string enteredText;  // in a text box that has no place in a variable

private:
    // What the thread waits for is this dialog, and afterwards again what it was before: a host's callback
    // can ask something while a dialog is open.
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

    // What the user did becomes events
    void TakeReports();
    void TakeReport(const ORX_REPORT& report);
    void Press(ControlRecord& button, std::string name);
    void Choose(ControlRecord& control, int16_t value);
    void MoveFocus(ControlRecord& control, const char* textLeft);
    void NoteText(ControlRecord& control, std::string_view text);
    void AddIdleEvent();

    // and each is told to the function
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
