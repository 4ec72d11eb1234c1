#pragma once

#include <vector>

#include "scriptagent/model/script_object.h"

class ZuVariable;

// The variables that the application, scripts and prompts share.
class ZuVariables : public ScriptObject {
public:
    static constexpr const char* className = "ZuVariables";
    static std::vector<OrxRow> Members();

    int32_t Count(orxContext* context);
    ZuVariable* ItemByName(const char* name, orxContext* context);  // makes it when there is none
    ZuVariable* ItemByNumber(int32_t number, orxContext* context);
    ZuVariable* ItemByValue(ORX_VARIANT position, orxContext* context);
};

class ZuVariable : public ScriptObject {
public:
    static constexpr const char* className = "ZuVariable";
    static std::vector<OrxRow> Members();

    ZuVariable(const std::shared_ptr<mavik::Variable>& wrapped, std::string askedName)
        : variable(wrapped), name(std::move(askedName)) {}

    OrxText Name() { return scriptText(name); }
    OrxText Value();
    void SetValue(const char* value, orxContext* context);
    void Delete(orxContext* context);

private:
    std::weak_ptr<mavik::Variable> variable;
    std::string name;
};
