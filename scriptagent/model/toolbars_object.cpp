#include "scriptagent/model/toolbars_object.h"

#include <iterator>

#include "scriptagent/model/script_constants.h"
#include "scriptagent/values/script_values.h"

static constexpr ScriptConstant visible{"Visible", 2}, hidden{"Hidden", 1};

ORX_ERROR registerToolbarConstants(orxInstance* engine) {
    constexpr ScriptConstant constants[] = {visible, hidden};
    return registerConstants(engine, constants);
}

// ---- All toolbars

std::vector<OrxRow> ZuToolbars::Members() {
    return {
        OrxPropertyGet<&ZuToolbars::Count>("Count"),
        OrxPropertyGet<&ZuToolbars::ItemByName>("Item").Default(),
        OrxPropertyGet<&ZuToolbars::ItemByNumber>("Item").Default(),
        OrxPropertyGet<&ZuToolbars::ItemByValue>("Item").Default(),
    };
}

int32_t ZuToolbars::Count(orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    return application ? int32_t(application->toolbars.shown.size()) : 0;
}

ZuToolbar* ZuToolbars::ItemByName(const char* name, orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    std::string wanted = applicationText(name);
    if (application->toolbars.shown.contains(wanted)) return new ZuToolbar(std::move(wanted));
    ReportScriptError(context, "Invalid name");
    return nullptr;
}

ZuToolbar* ZuToolbars::ItemByNumber(int32_t number, orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    const auto& shown = application->toolbars.shown;
    if (number > 0 && std::size_t(number) <= shown.size())
        return new ZuToolbar(std::next(shown.begin(), number - 1)->first);
    ReportScriptError(context, "Invalid index");
    return nullptr;
}

ZuToolbar* ZuToolbars::ItemByValue(ORX_VARIANT position, orxContext* context) {
    return itemAt(*this, position, context);
}

// ---- A toolbar

std::vector<OrxRow> ZuToolbar::Members() {
    return {
        OrxPropertyGet<&ZuToolbar::Visible>("Visible"), OrxPropertySet<&ZuToolbar::SetVisible>("Visible"),
        OrxPropertyGet<&ZuToolbar::State>("State"),     OrxPropertySet<&ZuToolbar::SetState>("State"),
        OrxPropertyGet<&ZuToolbar::Name>("Name"),
    };
}

int32_t ZuToolbar::Visible(orxContext* context) {
    return State(context) == visible.value;
}

void ZuToolbar::SetVisible(int32_t isVisible, orxContext* context) {
    if (mavik::Application* application = CurrentApplication(context))
        application->toolbars.Show(name, isVisible != 0);
}

int32_t ZuToolbar::State(orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    if (!application) return hidden.value;
    auto found = application->toolbars.shown.find(name);
    bool isShown = found != application->toolbars.shown.end() && found->second;
    return isShown ? visible.value : hidden.value;
}

void ZuToolbar::SetState(int32_t state, orxContext* context) {
    if (state != visible.value && state != hidden.value) return ReportScriptError(context, "Invalid state");
    SetVisible(state == visible.value, context);
}
