#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "interp/interpreter.h"
#include "services/dialogs/active_dialog.h"
#include "services/dialogs/control_search.h"

// Handles input of the user in a dialog.

using Event = DialogEvent;

// ---- Reports of the window become events

void ActiveDialog::TakeReports() {
    ORX_REPORT report{};
    while (!hasEnded && windows.takeReport(window, &report)) TakeReport(report);
}

void ActiveDialog::TakeReport(const ORX_REPORT& report) {
    ControlRecord* control = Control(report.control);
    if (report.kind == ORX_REPORT_CLOSED) {
        isCancelled = true;
        return End(0);
    }
    if (report.kind == ORX_REPORT_MOUSE) {
        if (!asksWhenIdle) AddIdleEvent();
        return;
    }
    if (!control) return;
    if (control->IsButton()) {
        if (report.kind == ORX_REPORT_CLICKED) Press(*control, nameOf(record, *control));
        if (report.kind == ORX_REPORT_RETURN) Press(*control, "");
    }
    if (!record.HasFunction()) return;
    if (report.kind == ORX_REPORT_FOCUS) return MoveFocus(*control, report.text);
    if (!control->IsButton()) Choose(*control, report.value);
}

void ActiveDialog::Press(ControlRecord& button, std::string name) {
    constexpr int32_t ok = 1;
    if (button.kind == ORX_CANCEL_BUTTON) {
        events.push_back({.action = Event::Used,
                          .value = ControlRecord::cancelId,
                          .name = std::move(name),
                          .then = Event::Then::Cancel});
        return;
    }
    events.push_back({.action = Event::Used,
                      .value = button.kind == ORX_OK_BUTTON ? ok : button.id,
                      .name = std::move(name),
                      .then = Event::Then::End,
                      .control = &button});
}

// An option button, a check box or an item.
void ActiveDialog::Choose(ControlRecord& control, int16_t value) {
    if (control.kind == ORX_OPTION_BUTTON) {
        if (control.isChecked) return;
        Check(control);
        value = int16_t(IndexInGroup(control));
    }
    events.push_back({.action = Event::Used, .value = value, .name = nameOf(record, control)});
    if (control.kind == ORX_COMBO_BOX && control.HoldsText()) NoteText(control, control.Item(value));
}

void ActiveDialog::NoteText(ControlRecord& control, std::string_view text) {
    if (control.knownText == text) return;
    events.push_back({.action = Event::TextChanged,
                      .value = int32_t(text.size()),
                      .name = nameOf(record, control),
                      .control = &control,
                      .text = std::string(text)});
}

void ActiveDialog::MoveFocus(ControlRecord& control, const char* textLeft) {
    if (control.id == focus) return;
    ControlRecord* left = Control(std::exchange(focus, control.id));
    if (left && left->HoldsText() && textLeft) NoteText(*left, textLeft);
    events.push_back({.action = Event::FocusMoved,
                      .value = left ? numberOf(record, *left) : -1,
                      .name = nameOf(record, control)});
}

void ActiveDialog::AddIdleEvent() {
    if (!record.HasFunction()) return;
    events.push_back({.action = Event::Idles, .value = idleCount++, .then = Event::Then::CountIdle});
}

// ---- The function hears of them

ORX_ERROR ActiveDialog::HandleEvents() {
    while (!events.empty() && !hasEnded) {
        const Event& event = events.front();
        ORX_ERROR status;
        if (function.StandsStill()) {
            if (std::exchange(isOwnerFree, false)) windows.blockOwner(window, 1);
            status = function.GoOn();
        } else {
            if (event.action == Event::TextChanged) event.control->knownText = event.text;
            isMovingFocus = event.action == Event::FocusMoved;
            status = function.Call(event.name, event.action, event.value);
        }
        if (function.StandsStill()) return SuspendThread(status);
        isMovingFocus = false;
        if (status) return status;
        Follow(event);
        events.pop_front();
    }
    return 0;
}

void ActiveDialog::Follow(const Event& event) {
    bool mayEnd = function.Result() == 0;
    switch (event.then) {
        case Event::Then::Nothing: return;
        case Event::Then::Show: return Show();
        case Event::Then::CountIdle: asksWhenIdle = !mayEnd; return;
        case Event::Then::Cancel:
            if (mayEnd) isCancelled = true;
            if (mayEnd) End(0);
            return;
        case Event::Then::End: break;
    }
    if (!mayEnd) return;
    CollectValues();
    EndWith(*event.control);
}

void ActiveDialog::EndWith(const ControlRecord& button) {
    constexpr int16_t ok = -1;
    int16_t pushButtons = 0, others = 0;
    for (const ControlRecord* before = record.controls.data(); before < &button; before++) {
        pushButtons += before->kind == ORX_PUSH_BUTTON;
        others += before->IsButton() && before->kind != ORX_PUSH_BUTTON;
    }
    bool isOk = button.kind == ORX_OK_BUTTON, countsAll = thread.instance.HasFlag(ORX_INSTANCE_COUNT_OK);
    if (button.HasField() && (!isOk || countsAll))
        values.SetNumber(button.field, countsAll ? int16_t(pushButtons + others) : pushButtons);
    End(isOk ? ok : int16_t(pushButtons + 1));
}

void ActiveDialog::End(int16_t endResult) {
    result = endResult;
    hasEnded = true;
}

// ---- The dialog waits for the user

ORX_ERROR ActiveDialog::Run() {
    bool hostWaits = thread.instance.HasFlag(ORX_INSTANCE_SUSPEND_DIALOGS);
    for (;;) {
        if (thread.haltRequested) return ORX_HALTED;
        TakeReports();
        if (hostWaits && events.empty() && asksWhenIdle) AddIdleEvent();
        if (ORX_ERROR status = HandleEvents()) return status;
        if (hasEnded) return 0;
        if (hostWaits) return SuspendThread(ORX_INTERRUPTED);
        Wait();
        if (thread.suspendState & orxThread::Suspended) return ORX_INTERRUPTED;
    }
}

void ActiveDialog::Wait() {
    constexpr int32_t betweenIdleCalls = 10;  // milliseconds
    constexpr int32_t betweenHaltChecks = 100;
    bool isIdle = record.HasFunction() && asksWhenIdle;
    int16_t anyCame = 0;
    thread.interpreter->CallHost(
        [&] { anyCame = windows.handleEvents(isIdle ? betweenIdleCalls : betweenHaltChecks); });
    if (isIdle && !anyCame) AddIdleEvent();
}

ORX_ERROR ActiveDialog::SuspendThread(ORX_ERROR reason) {
    // While the function is paused in a debugger, the host needs its windows.
    isOwnerFree = thread.dialogFunction && function.StandsStill() &&
                  !(thread.dialogFunction->suspendState & orxThread::Suspended);
    if (isOwnerFree) windows.blockOwner(window, 0);
    if (!(thread.suspendState & orxThread::Suspended)) thread.Suspend(reason);
    return reason;
}
