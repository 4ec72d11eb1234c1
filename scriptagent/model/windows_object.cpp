/*
 * Lets scripts count, find, move, show, rename and close windows. WindowsObject looks up a window
 * in its document by number and wraps it in a new WindowObject. Nearly all work on a WindowObject
 * goes through Wrapped, which yields either the document's window or the application's main
 * window, or null when there is none. Setters write into the shared window and then call Changed
 * on it. Getters fall back to 0 or an empty text when the window is gone.
 */
#include "scriptagent/model/windows_object.h"

#include "scriptagent/agent/script_agent.h"
#include "scriptagent/model/script_constants.h"

using reporting::ScreenSize, reporting::ShowState, reporting::WindowPlace;

static constexpr const char* noWindow = "Invalid object";

// The position in this list is the number of the ShowState, and the script value is one higher.
// State uses the position and SetState the difference, so the values must stay consecutive and in
// this order.
static constexpr ScriptConstant states[] = {{"Normal", 1}, {"Minimized", 2}, {"Maximized", 3}};

ORX_ERROR registerWindowConstants(orxInstance* engine) {
    return registerConstants(engine, states);
}

// ---- The windows of a document

std::vector<OrxRow> WindowsObject::Members() {
    return {
        OrxPropertyGet<&WindowsObject::Count>("Count"),
        OrxPropertyGet<&WindowsObject::Item>("Item").Default(),
    };
}

int32_t WindowsObject::Count(orxContext* context) {
    auto existing = Existing(document, context, noWindow);
    return existing ? int32_t(existing->windows.size()) : 0;
}

// Scripts count from 1: number 1 gives windows[0], and with two windows both 0 and 3 are reported
// as invalid.
WindowObject* WindowsObject::Item(int32_t number, orxContext* context) {
    auto existing = Existing(document, context, noWindow);
    if (!existing) return nullptr;
    // The test for a positive number comes first, as a negative one would turn into a huge size in
    // the cast.
    if (number > 0 && std::size_t(number) <= existing->windows.size())
        return new WindowObject(existing, existing->windows[std::size_t(number) - 1]);
    ReportScriptError(context, "Invalid index");
    return nullptr;
}

// ---- A window

std::vector<OrxRow> WindowObject::Members() {
    // Left and PosX share one field, as do Top and PosY, so setting either name changes what the
    // other returns.
    return {
        OrxPropertyGet<&WindowObject::Place<&WindowPlace::height>>("Height"),
        OrxPropertySet<&WindowObject::SetPlace<&WindowPlace::height>>("Height"),
        OrxPropertyGet<&WindowObject::Place<&WindowPlace::width>>("Width"),
        OrxPropertySet<&WindowObject::SetPlace<&WindowPlace::width>>("Width"),
        OrxPropertyGet<&WindowObject::Place<&WindowPlace::y>>("Top"),
        OrxPropertySet<&WindowObject::SetPlace<&WindowPlace::y>>("Top"),
        OrxPropertyGet<&WindowObject::Place<&WindowPlace::x>>("Left"),
        OrxPropertySet<&WindowObject::SetPlace<&WindowPlace::x>>("Left"),
        OrxPropertyGet<&WindowObject::Place<&WindowPlace::x>>("PosX"),
        OrxPropertySet<&WindowObject::SetPlace<&WindowPlace::x>>("PosX"),
        OrxPropertyGet<&WindowObject::Place<&WindowPlace::y>>("PosY"),
        OrxPropertySet<&WindowObject::SetPlace<&WindowPlace::y>>("PosY"),
        OrxPropertyGet<&WindowObject::State>("State").Default(),
        OrxPropertySet<&WindowObject::SetState>("State").Default(),
        OrxPropertyGet<&WindowObject::Caption>("Caption"),
        OrxPropertySet<&WindowObject::SetCaption>("Caption"),
        OrxPropertySet<&WindowObject::SetScreen<&ScreenSize::height>>("ScreenHeight"),
        OrxPropertySet<&WindowObject::SetScreen<&ScreenSize::width>>("ScreenWidth"),
        OrxMethod<&WindowObject::Close>("Close"),
        OrxMethod<&WindowObject::Activate>("Activate"),
    };
}

// The result can be null in both branches, so callers must test it before use.
std::shared_ptr<reporting::ProgramWindow> WindowObject::Wrapped(orxContext* context) const {
    if (!isMain) return Existing(window, context, noWindow);
    reporting::Application* application = CurrentApplication(context);
    // With an empty owner the pointer counts no references and deletes nothing. Without an
    // application it is null, and the callers' tests catch that as they do for a lost window.
    return {std::shared_ptr<void>(), application ? &application->window : nullptr};  // it owns its window
}

template <int WindowPlace::*side>
int32_t WindowObject::Place(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? existing->place.*side : 0;
}

template <int WindowPlace::*side>
void WindowObject::SetPlace(int32_t value, orxContext* context) {
    // Passing -1 keeps the side as it is and skips the call of Changed, so a position of -1 cannot
    // be set from a script.
    constexpr int32_t unchanged = -1;
    auto existing = Wrapped(context);
    if (!existing || value == unchanged) return;
    existing->place.*side = value;
    existing->Changed();
}

template <int ScreenSize::*side>
void WindowObject::SetScreen(int32_t value, orxContext* context) {
    // The size belongs to the application, not to this window; the window is just checked for
    // being there.
    if (Wrapped(context)) CurrentApplication(context)->screen.*side = value;
}

int32_t WindowObject::State(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? states[std::size_t(existing->state)].value : 0;
}

void WindowObject::SetState(int32_t state, orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return;
    // Both bounds come from the table, so 0 and 4 are refused and the window keeps its state.
    if (state < states[0].value || state > states[2].value)
        return ReportScriptError(context, "Invalid state");
    // Turns the script value back into the position: 3, Maximized, becomes ShowState 2.
    existing->state = static_cast<ShowState>(state - states[0].value);
    existing->Changed();
}

OrxText WindowObject::Caption(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? scriptText(existing->caption) : OrxText();
}

void WindowObject::SetCaption(const char* caption, orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return;
    existing->caption = applicationText(caption);
    existing->Changed();
}

// For the main window this means quitting the whole program. Otherwise the window leaves its
// document's list before its callback runs, so the callback already finds the list without it.
void WindowObject::Close(orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return;
    if (isMain) return ScriptAgent::Current()->Quit();
    // The local pointer keeps the window alive past this removal, which onClose below depends on.
    if (auto owner = document.lock()) std::erase(owner->windows, existing);
    if (existing->onClose) existing->onClose();
    // Cuts the link even if something else still holds the window.
    window.reset();
}

void WindowObject::Activate(orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return;
    // The main window has no document, so for it this step is skipped and just its callback runs.
    if (auto owner = document.lock()) CurrentApplication(context)->documents.Activate(owner);
    if (existing->onActivate) existing->onActivate();
}
