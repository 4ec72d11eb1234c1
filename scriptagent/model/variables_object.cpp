/*
 * Lets scripts read, create, change and delete the application's variables. The collection wraps a
 * variable in an object that holds it weakly, so a variable that is gone reads as an empty text
 * and ignores new values. Deletion is for variables created by scripts, and hidden ones show only
 * stars and can't be changed this way. Asking by name creates a missing variable, while asking by
 * a number out of range gives an object without one.
 */
#include "scriptagent/model/variables_object.h"

#include "reporting/databases/query/query_conditions.h"
#include "scriptagent/values/script_values.h"

std::vector<OrxRow> VariablesObject::Members() {
    return {
        OrxPropertyGet<&VariablesObject::Count>("Count"),
        OrxPropertyGet<&VariablesObject::ItemByName>("Item").Default(),
        OrxPropertyGet<&VariablesObject::ItemByNumber>("Item").Default(),
        OrxPropertyGet<&VariablesObject::ItemByName>("Add"),
        OrxPropertyGet<&VariablesObject::ItemByValue>("Item").Default(),
    };
}

VariableObject* VariablesObject::ItemByValue(ORX_VARIANT position, orxContext* context) {
    return itemAt(*this, position, context);
}

std::vector<OrxRow> VariableObject::Members() {
    return {
        OrxPropertyGet<&VariableObject::Name>("Name"),
        OrxPropertyGet<&VariableObject::Value>("Value").Default(),
        OrxPropertySet<&VariableObject::SetValue>("Value").Default(),
        OrxMethod<&VariableObject::Delete>("Delete"),
    };
}

int32_t VariablesObject::Count(orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    return application ? int32_t(application->variables.Count()) : 0;
}

VariableObject* VariablesObject::ItemByName(const char* name, orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    std::string wanted = applicationText(name);
    // The flag marks a variable as created by a script, which Delete later asks for.
    return new VariableObject(application->variables.Add({.name = wanted, .isFromScript = true}), wanted);
}

VariableObject* VariablesObject::ItemByNumber(int32_t number, orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    // With 3 variables, 3 gives the one at place 2, while 0 and 4 give an unbound object and no
    // error.
    if (number <= 0 || std::size_t(number) > application->variables.Count())
        return new VariableObject(nullptr, "");
    auto found = application->variables.At(std::size_t(number) - 1);
    return new VariableObject(found, found->name);
}

OrxText VariableObject::Value() {
    auto existing = variable.lock();
    if (!existing) return OrxText();
    // One star stands for each byte: a text of 6 bytes gives "******".
    if (existing->isHidden) return OrxText(std::string(existing->text.size(), '*').c_str());
    return scriptText(reporting::joinValues(reporting::splitValues(existing->text)));
}

void VariableObject::SetValue(ORX_VARIANT value, orxContext* context) {
    auto existing = variable.lock();
    if (!existing || existing->isHidden) return;
    try {
        // The text is assigned only after valueText has returned, so a value that it refuses
        // leaves the old text in place.
        existing->text = value.type == ORX_VT_NULL ? "" : valueText(value);
    } catch (const std::invalid_argument& error) {
        ReportScriptError(context, error.what());
    }
}

void VariableObject::Delete(orxContext* context) {
    auto existing = variable.lock();
    // A variable that is gone gives the same error as one that no script created.
    if (!existing || !existing->isFromScript)
        return ReportScriptError(context, "Variable was not Created by a Script");
    CurrentApplication(context)->variables.Remove(name);
}
