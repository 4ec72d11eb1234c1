#include "scriptagent/model/windows_object.h"

#include "scriptagent/agent/script_agent.h"
#include "scriptagent/model/script_constants.h"

using mavik::ScreenSize, mavik::ShowState, mavik::WindowPlace;

static constexpr const char* noWindow = "Invalid object";

static constexpr ScriptConstant states[] = {{"Normal", 1}, {"Minimized", 2}, {"Maximized", 3}};

ORX_ERROR registerWindowConstants(orxInstance* engine) {
    return registerConstants(engine, states);
}

// ---- The windows of a document

std::vector<OrxRow> ZuWindows::Members() {
    return {
        OrxPropertyGet<&ZuWindows::Count>("Count"),
        OrxPropertyGet<&ZuWindows::Item>("Item").Default(),
    };
}

int32_t ZuWindows::Count(orxContext* context) {
    auto existing = Existing(document, context, noWindow);
    return existing ? int32_t(existing->windows.size()) : 0;
}

ZuWindow* ZuWindows::Item(int32_t number, orxContext* context) {
    auto existing = Existing(document, context, noWindow);
    if (!existing) return nullptr;
    if (number > 0 && std::size_t(number) <= existing->windows.size())
        return new ZuWindow(existing, existing->windows[std::size_t(number) - 1]);
    ReportScriptError(context, "Invalid index");
    return nullptr;
}

// ---- A window

std::vector<OrxRow> ZuWindow::Members() {
    return {
        OrxPropertyGet<&ZuWindow::Place<&WindowPlace::height>>("Height"),
        OrxPropertySet<&ZuWindow::SetPlace<&WindowPlace::height>>("Height"),
        OrxPropertyGet<&ZuWindow::Place<&WindowPlace::width>>("Width"),
        OrxPropertySet<&ZuWindow::SetPlace<&WindowPlace::width>>("Width"),
        OrxPropertyGet<&ZuWindow::Place<&WindowPlace::y>>("Top"),
        OrxPropertySet<&ZuWindow::SetPlace<&WindowPlace::y>>("Top"),
        OrxPropertyGet<&ZuWindow::Place<&WindowPlace::x>>("Left"),
        OrxPropertySet<&ZuWindow::SetPlace<&WindowPlace::x>>("Left"),
        OrxPropertyGet<&ZuWindow::Place<&WindowPlace::x>>("PosX"),
        OrxPropertySet<&ZuWindow::SetPlace<&WindowPlace::x>>("PosX"),
        OrxPropertyGet<&ZuWindow::Place<&WindowPlace::y>>("PosY"),
        OrxPropertySet<&ZuWindow::SetPlace<&WindowPlace::y>>("PosY"),
        OrxPropertyGet<&ZuWindow::State>("State").Default(),
        OrxPropertySet<&ZuWindow::SetState>("State").Default(),
        OrxPropertyGet<&ZuWindow::Caption>("Caption"),
        OrxPropertySet<&ZuWindow::SetCaption>("Caption"),
        OrxPropertySet<&ZuWindow::SetScreen<&ScreenSize::height>>("ScreenHeight"),
        OrxPropertySet<&ZuWindow::SetScreen<&ScreenSize::width>>("ScreenWidth"),
        OrxMethod<&ZuWindow::Close>("Close"),
        OrxMethod<&ZuWindow::Activate>("Activate"),
    };
}

std::shared_ptr<mavik::ProgramWindow> ZuWindow::Wrapped(orxContext* context) const {
    if (!isMain) return Existing(window, context, noWindow);
    mavik::Application* application = CurrentApplication(context);
    return {std::shared_ptr<void>(), application ? &application->window : nullptr};  // it owns its window
}

template <int WindowPlace::*side>
int32_t ZuWindow::Place(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? existing->place.*side : 0;
}

template <int WindowPlace::*side>
void ZuWindow::SetPlace(int32_t value, orxContext* context) {
    constexpr int32_t unchanged = -1;
    auto existing = Wrapped(context);
    if (!existing || value == unchanged) return;
    existing->place.*side = value;
    existing->Changed();
}

template <int ScreenSize::*side>
void ZuWindow::SetScreen(int32_t value, orxContext* context) {
    if (Wrapped(context)) CurrentApplication(context)->screen.*side = value;
}

int32_t ZuWindow::State(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? states[std::size_t(existing->state)].value : 0;
}

void ZuWindow::SetState(int32_t state, orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return;
    if (state < states[0].value || state > states[2].value)
        return ReportScriptError(context, "Invalid state");
    existing->state = static_cast<ShowState>(state - states[0].value);
    existing->Changed();
}

OrxText ZuWindow::Caption(orxContext* context) {
    auto existing = Wrapped(context);
    return existing ? scriptText(existing->caption) : OrxText();
}

void ZuWindow::SetCaption(const char* caption, orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return;
    existing->caption = applicationText(caption);
    existing->Changed();
}

void ZuWindow::Close(orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return;
    if (isMain) return ScriptAgent::Current()->Quit();
    if (auto owner = document.lock()) std::erase(owner->windows, existing);
    if (existing->onClose) existing->onClose();
    window.reset();
}

void ZuWindow::Activate(orxContext* context) {
    auto existing = Wrapped(context);
    if (!existing) return;
    if (auto owner = document.lock()) CurrentApplication(context)->documents.Activate(owner);
    if (existing->onActivate) existing->onActivate();
}
