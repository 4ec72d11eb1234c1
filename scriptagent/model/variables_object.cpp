#include "scriptagent/model/variables_object.h"

#include "scriptagent/model/lost_letters.h"
#include "scriptagent/values/script_values.h"

std::vector<OrxRow> ZuVariables::Members() {
    return {
        OrxPropertyGet<&ZuVariables::Count>("Count"),
        OrxPropertyGet<&ZuVariables::ItemByName>("Item").Default(),
        OrxPropertyGet<&ZuVariables::ItemByNumber>("Item").Default(),
        OrxPropertyGet<&ZuVariables::ItemByName>("Add"),
        OrxPropertyGet<&ZuVariables::ItemByValue>("Item").Default(),
    };
}

ZuVariable* ZuVariables::ItemByValue(ORX_VARIANT position, orxContext* context) {
    return itemAt(*this, position, context);
}

std::vector<OrxRow> ZuVariable::Members() {
    return {
        OrxPropertyGet<&ZuVariable::Name>("Name"),
        OrxPropertyGet<&ZuVariable::Value>("Value").Default(),
        OrxPropertySet<&ZuVariable::SetValue>("Value").Default(),
        OrxMethod<&ZuVariable::Delete>("Delete"),
    };
}

int32_t ZuVariables::Count(orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    return application ? int32_t(application->variables.Count()) : 0;
}

ZuVariable* ZuVariables::ItemByName(const char* name, orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    std::string wanted = applicationText(name);
    return new ZuVariable(application->variables.Add({.name = wanted, .isFromScript = true}), wanted);
}

ZuVariable* ZuVariables::ItemByNumber(int32_t number, orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    if (number <= 0 || std::size_t(number) > application->variables.Count())
        return new ZuVariable(nullptr, "");
    auto found = application->variables.At(std::size_t(number) - 1);
    return new ZuVariable(found, found->name);
}

OrxText ZuVariable::Value() {
    auto existing = variable.lock();
    if (!existing) return OrxText();
    std::string text = existing->Text();
    return existing->isHidden ? OrxText(std::string(text.size(), '*').c_str()) : scriptText(text);
}

void ZuVariable::SetValue(const char* value, orxContext* context) {
    auto existing = variable.lock();
    if (!existing || existing->isHidden) return;
    std::vector<std::string> values = splitValues(applicationText(value));
    try {
        for (std::string& one : values) one = valueMeant(*CurrentApplication(context), one);
        existing->values = std::move(values);
    } catch (const AmbiguousValue& error) {
        ReportScriptError(context, error.what());
    }
}

void ZuVariable::Delete(orxContext* context) {
    auto existing = variable.lock();
    if (!existing || !existing->isFromScript)
        return ReportScriptError(context, "Variable was not Created by a Script");
    CurrentApplication(context)->variables.Remove(name);
}
