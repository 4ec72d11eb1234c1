#pragma once

#include <vector>

#include "scriptagent/model/script_object.h"

class ZuToolbar;

// The toolbars of the application's main window.
class ZuToolbars : public ScriptObject {
public:
    static constexpr const char* className = "ZuToolbars";
    static std::vector<OrxRow> Members();

    int32_t Count(orxContext* context);
    ZuToolbar* ItemByName(const char* name, orxContext* context);
    ZuToolbar* ItemByNumber(int32_t number, orxContext* context);
    ZuToolbar* ItemByValue(ORX_VARIANT position, orxContext* context);
};

class ZuToolbar : public ScriptObject {
public:
    static constexpr const char* className = "ZuToolbar";
    static std::vector<OrxRow> Members();

    explicit ZuToolbar(std::string toolbarName) : name(std::move(toolbarName)) {}

    int32_t Visible(orxContext* context);
    void SetVisible(int32_t visible, orxContext* context);
    int32_t State(orxContext* context);
    void SetState(int32_t state, orxContext* context);
    OrxText Name() { return scriptText(name); }

private:
    std::string name;
};

ORX_ERROR registerToolbarConstants(orxInstance* engine);
