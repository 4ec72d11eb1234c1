/*
 * Lets scripts find toolbars and show or hide them. The collection finds a toolbar by name or
 * number in the application's map of names to shown flags, and the object it returns keeps just
 * the name. State and SetVisible therefore go back to the application at each call and see changes
 * made elsewhere. Visible and State are two views of one flag: Visible is worked out from State,
 * and SetState ends in SetVisible.
 */
#include "scriptagent/model/toolbars_object.h"

#include <iterator>

#include "scriptagent/model/script_constants.h"
#include "scriptagent/values/script_values.h"

// State returns these values and SetState compares with them, and scripts get them under the same
// names, so a change here reaches all three.
static constexpr ScriptConstant visible{"Visible", 2}, hidden{"Hidden", 1};

ORX_ERROR registerToolbarConstants(orxInstance* engine) {
    constexpr ScriptConstant constants[] = {visible, hidden};
    return registerConstants(engine, constants);
}

// ---- All toolbars

std::vector<OrxRow> ToolbarsObject::Members() {
    return {
        OrxPropertyGet<&ToolbarsObject::Count>("Count"),
        OrxPropertyGet<&ToolbarsObject::ItemByName>("Item").Default(),
        OrxPropertyGet<&ToolbarsObject::ItemByNumber>("Item").Default(),
        OrxPropertyGet<&ToolbarsObject::ItemByValue>("Item").Default(),
    };
}

int32_t ToolbarsObject::Count(orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    // Toolbars whose flag is false count too.
    return application ? int32_t(application->toolbars.shown.size()) : 0;
}

ToolbarObject* ToolbarsObject::ItemByName(const char* name, orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    std::string wanted = applicationText(name);
    if (application->toolbars.shown.contains(wanted)) return new ToolbarObject(std::move(wanted));
    ReportScriptError(context, "Invalid name");
    return nullptr;
}

ToolbarObject* ToolbarsObject::ItemByNumber(int32_t number, orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    const auto& shown = application->toolbars.shown;
    // Numbers follow the order of the map: 1 is its first entry, and 0 or a number above the size
    // is an error.
    if (number > 0 && std::size_t(number) <= shown.size())
        return new ToolbarObject(std::next(shown.begin(), number - 1)->first);
    ReportScriptError(context, "Invalid index");
    return nullptr;
}

ToolbarObject* ToolbarsObject::ItemByValue(ORX_VARIANT position, orxContext* context) {
    return itemAt(*this, position, context);
}

// ---- A toolbar

std::vector<OrxRow> ToolbarObject::Members() {
    return {
        OrxPropertyGet<&ToolbarObject::Visible>("Visible"),
        OrxPropertySet<&ToolbarObject::SetVisible>("Visible"),
        OrxPropertyGet<&ToolbarObject::State>("State"),
        OrxPropertySet<&ToolbarObject::SetState>("State"),
        OrxPropertyGet<&ToolbarObject::Name>("Name"),
    };
}

int32_t ToolbarObject::Visible(orxContext* context) {
    return State(context) == visible.value;
}

void ToolbarObject::SetVisible(int32_t isVisible, orxContext* context) {
    if (reporting::Application* application = CurrentApplication(context))
        application->toolbars.Show(name, isVisible != 0);
}

int32_t ToolbarObject::State(orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    if (!application) return hidden.value;
    auto found = application->toolbars.shown.find(name);
    // A name that is not in the map counts as hidden, without an error.
    bool isShown = found != application->toolbars.shown.end() && found->second;
    return isShown ? visible.value : hidden.value;
}

void ToolbarObject::SetState(int32_t state, orxContext* context) {
    // Only 1 and 2 pass. State 2 then shows the toolbar and 1 hides it.
    if (state != visible.value && state != hidden.value) return ReportScriptError(context, "Invalid state");
    SetVisible(state == visible.value, context);
}
