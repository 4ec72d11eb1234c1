/*
 * Stands in for the window system: a table of hooks keeps dialogs as plain data, and a queue of
 * actions plays the user. Click, Enter and the like just queue; handleEvents runs one action per
 * call, which may change controls and add reports, and takeReport hands these out one by one.
 * Actions look up their dialog when they run, so they reach the window that is newest then. Begin
 * clears what tests share, and close moves a dialog to closed, where it can still be read.
 */
#include "dialogs/false_windows.h"

#include <gtest/gtest.h>

using Control = FalseWindows::Control;
using Dialog = FalseWindows::Dialog;

static Dialog copyOf(const ORX_DIALOG& description) {
    Dialog dialog{.owner = description.owner,
                  .x = description.x,
                  .y = description.y,
                  .width = description.width,
                  .height = description.height,
                  .flags = description.flags,
                  .title = description.title ? description.title : "",
                  .controls = {},
                  .reports = {}};
    for (int i = 0; i < description.controlCount; i++) {
        const ORX_CONTROL& from = description.controls[i];
        Control control{from.kind,  from.id,     from.flags, from.group, from.x, from.y,
                        from.width, from.height, from.value, from.text,  {}};
        // The items lie one behind the other, each ended by a zero, so the next begins its length
        // plus 1 further on.
        const char* item = from.items;
        for (int k = 0; k < from.itemCount; k++, item += control.items.back().size() + 1)
            control.items.emplace_back(item);
        dialog.controls.push_back(control);
    }
    return dialog;
}

static Control& controlIn(ORX_WINDOW window, uint16_t id) {
    for (Control& control : FalseWindows::open.at(window).controls)
        if (control.id == id) return control;
    throw std::out_of_range("no control " + std::to_string(id));
}

Control& Dialog::operator[](const std::string& name) {
    // #1 is the first control. Other names are compared with the present text, which Enter and
    // setText change, so a text box is better named by position.
    if (name[0] == '#') return controls.at(std::stoul(name.substr(1)) - 1);
    for (Control& control : controls)
        if (control.text == name) return control;
    throw std::out_of_range("no control " + name);
}

void FalseWindows::Begin() {
    problem.clear();
    open.clear();
    closed.clear();
    keys.clear();
    actions.clear();
    // lastWindow isn't set back, so window numbers go on rising from test to test.
    stops = 0;
}

Dialog& FalseWindows::Newest() {
    // Window numbers rise, so the last entry of the map is the newest. With nothing open there
    // must be a closed dialog to fall back on.
    return open.empty() ? closed.back() : open.rbegin()->second;
}

// ---- The user

void FalseWindows::Report(ORX_REPORT_KIND kind, const Control& control, const std::string& text) {
    Newest().reports.push_back({{kind, control.id, control.value, nullptr}, text});
}

void FalseWindows::MoveFocus(const Control& control) {
    Dialog& dialog = Newest();
    if (dialog.focus == control.id) return;
    // The report takes along the text of the control that loses the focus, empty if none had it.
    std::string left;
    for (const Control& other : dialog.controls)
        if (other.id == dialog.focus) left = other.text;
    dialog.focus = control.id;
    Report(ORX_REPORT_FOCUS, control, left);
}

void FalseWindows::Do(std::function<void()> action) {
    actions.push_back(std::move(action));
}

void FalseWindows::GoTo(const std::string& name) {
    // Copies name, as the action runs later, when the caller's string may be gone.
    Do([=] { MoveFocus(Newest()[name]); });
}

void FalseWindows::Click(const std::string& name) {
    GoTo(name);
    Do([=] {
        Control& control = Newest()[name];
        if (control.kind == ORX_CHECK_BOX) control.value = !control.value;
        // Goes through the hook because that also clears the other buttons of the group.
        if (control.kind == ORX_OPTION_BUTTON)
            hooks.setValue(open.rbegin()->first, control.id, ORX_CONTROL_VALUE, 1);
        Report(ORX_REPORT_CLICKED, control);
    });
}

void FalseWindows::Return() {
    // The first default control gets the report, and the focus stays where it is. Without such a
    // control nothing is reported.
    Do([] {
        for (const Control& control : Newest().controls)
            if (control.flags & ORX_CONTROL_DEFAULT) return Report(ORX_REPORT_RETURN, control);
    });
}

void FalseWindows::Enter(const std::string& name, const std::string& text) {
    GoTo(name);
    // Makes no report: the new text shows in the next focus report, as that of the control left,
    // or through getText.
    Do([=] { Newest()[name].text = text; });
}

void FalseWindows::Choose(const std::string& name, int16_t item) {
    GoTo(name);
    Do([=] {
        Control& control = Newest()[name];
        control.value = item;
        if (control.kind == ORX_COMBO_BOX) control.text = control.items.at(std::size_t(item));
        Report(ORX_REPORT_SELECTED, control);
    });
}

void FalseWindows::MoveMouse() {
    Do([] { Report(ORX_REPORT_MOUSE, Newest().controls.front()); });
}

void FalseWindows::Rest() {
    // An empty action uses up one turn and makes handleEvents return 0, as if no event had come.
    Do(nullptr);
}

// ---- The hooks

static const char* problemOf() {
    return FalseWindows::problem.empty() ? nullptr : FalseWindows::problem.c_str();
}

// A test whose dialog outlives its actions would wait for ever.
static void giveUp() {
    ADD_FAILURE() << "nobody closes " << FalseWindows::Newest().title;
    FalseWindows::Newest().reports.push_back({{ORX_REPORT_CLOSED, 0, 0, nullptr}, ""});
}

const ORX_WINDOWS FalseWindows::hooks = {
    .problem = problemOf,
    .handleEvents = [](int32_t) -> int16_t {
        if (actions.empty()) return giveUp(), 1;
        // Taken off the queue before it runs, so the queue is in order if the action adds others.
        std::function<void()> action = std::move(actions.front());
        actions.pop_front();
        if (action) action();
        return action != nullptr;
    },
    .open = [](const ORX_DIALOG* description, ORX_WINDOW* window) -> ORX_ERROR {
        *window = ++lastWindow;
        open.emplace(lastWindow, copyOf(*description));
        return 0;
    },
    .show = [](ORX_WINDOW window) { open.at(window).isShown = true; },
    .holdInput = [](ORX_WINDOW window, int16_t hold) { open.at(window).isHeld = hold; },
    .blockOwner = [](ORX_WINDOW window, int16_t block) { open.at(window).isOwnerFree = !block; },
    .takeReport = [](ORX_WINDOW window, ORX_REPORT* report) -> int16_t {
        // Static because the report it comes from is popped while the caller still needs the text.
        // It holds until the next call.
        static std::string text;
        Dialog& dialog = open.at(window);
        if (dialog.reports.empty()) return 0;
        *report = dialog.reports.front().first;
        text = dialog.reports.front().second;
        report->text = text.c_str();
        dialog.reports.pop_front();
        return 1;
    },
    .close =
        [](ORX_WINDOW window) {
            closed.push_back(open.at(window));
            open.erase(window);
        },
    .getValue = [](ORX_WINDOW window, uint16_t id, uint16_t property) -> int16_t {
        const Control& control = controlIn(window, id);
        return property == ORX_CONTROL_VALUE     ? control.value
               : property == ORX_CONTROL_VISIBLE ? control.isVisible
                                                 : control.isEnabled;
    },
    .setValue = [](ORX_WINDOW window, uint16_t id, uint16_t property, int16_t value) -> int16_t {
        Control& control = controlIn(window, id);
        if (property == ORX_CONTROL_VISIBLE) control.isVisible = value;
        if (property == ORX_CONTROL_ENABLED) control.isEnabled = value;
        if (property != ORX_CONTROL_VALUE) return 1;
        // Clears the whole group, the button itself included, before its value is set.
        for (Control& other : open.at(window).controls)
            if (control.kind == ORX_OPTION_BUTTON && other.group == control.group) other.value = 0;
        control.value = value;
        if (control.kind == ORX_COMBO_BOX && value >= 0) control.text = control.items.at(std::size_t(value));
        return 1;
    },
    .getText = [](ORX_WINDOW window, uint16_t id) { return controlIn(window, id).text.c_str(); },
    .setText = [](ORX_WINDOW window, uint16_t id, const char* text) { controlIn(window, id).text = text; },
    .setItems =
        [](ORX_WINDOW window, uint16_t id, const char* items, uint16_t count) {
            // Same layout as in copyOf. The value stays, so a selection keeps its number with new
            // items.
            std::vector<std::string>& list = controlIn(window, id).items;
            list.clear();
            for (; count > 0; count--, items += list.back().size() + 1) list.emplace_back(items);
        },
    .setPicture = [](ORX_WINDOW window, uint16_t id, const char* path, uint16_t flags) -> int16_t {
        // Plays a picture that can't be loaded; otherwise the path is kept as the control's text.
        if (flags & ORX_CONTROL_REQUIRED) return 0;
        controlIn(window, id).text = path;
        return 1;
    },
    .setFocus = [](ORX_WINDOW window, uint16_t id) -> int16_t {
        const Control& control = controlIn(window, id);
        if (!control.isEnabled || !control.isVisible) return 0;
        // Sets the focus without a report, so a GoTo to the same control then reports nothing.
        open.at(window).focus = id;
        return 1;
    },
    // Each character is as wide as a dialog unit's font says.
    .measureText =
        [](const char*, int16_t, const char* text, int32_t* width, int32_t* height) {
            *width = int32_t(6 * std::string(text).size());
            *height = 13;
        },
    .playKeys = [](const ORX_KEY* played, uint32_t count,
                   int16_t (*)()) { keys.insert(keys.end(), played, played + count); },
    .stopKeys = [] { stops++; },
};
