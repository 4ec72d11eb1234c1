/*
 * Declares a collection of variables and the object that stands for one of them in a script. The
 * object keeps a weak pointer and the name it was asked for, so it doesn't keep the variable
 * alive, and its name can still be read once the variable is gone.
 */
#pragma once

#include <vector>

#include "scriptagent/model/script_object.h"

class VariableObject;

// The variables that the application, scripts and prompts of queries share.
class VariablesObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuVariables";
    static std::vector<OrxRow> Members();

    int32_t Count(orxContext* context);
    VariableObject* ItemByName(const char* name, orxContext* context);  // creates a missing one
    VariableObject* ItemByNumber(int32_t number, orxContext* context);
    VariableObject* ItemByValue(ORX_VARIANT position, orxContext* context);
};

class VariableObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuVariable";
    static std::vector<OrxRow> Members();

    // Null is allowed for the variable: it gives an object that has no value to read or set.
    VariableObject(const std::shared_ptr<reporting::Variable>& wrapped, std::string askedName)
        : variable(wrapped), name(std::move(askedName)) {}

    OrxText Name() { return scriptText(name); }
    OrxText Value();
    void SetValue(ORX_VARIANT value, orxContext* context);
    void Delete(orxContext* context);

private:
    std::weak_ptr<reporting::Variable> variable;
    std::string name;
};
