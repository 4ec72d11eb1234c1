/*
 * Declares a collection that hands out toolbars by name, number or variant, and the toolbar
 * object, which holds a name rather than a link to the application. Its state is looked up by that
 * name when a script asks, so the object can outlive the toolbar.
 */
#pragma once

#include <vector>

#include "scriptagent/model/script_object.h"

class ToolbarObject;

// The toolbars of the application's main window.
class ToolbarsObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuToolbars";
    static std::vector<OrxRow> Members();

    int32_t Count(orxContext* context);
    ToolbarObject* ItemByName(const char* name, orxContext* context);
    ToolbarObject* ItemByNumber(int32_t number, orxContext* context);
    ToolbarObject* ItemByValue(ORX_VARIANT position, orxContext* context);
};

class ToolbarObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuToolbar";
    static std::vector<OrxRow> Members();

    explicit ToolbarObject(std::string toolbarName) : name(std::move(toolbarName)) {}

    int32_t Visible(orxContext* context);
    void SetVisible(int32_t visible, orxContext* context);
    int32_t State(orxContext* context);
    void SetState(int32_t state, orxContext* context);
    OrxText Name() { return scriptText(name); }

private:
    std::string name;
};

ORX_ERROR registerToolbarConstants(orxInstance* engine);
