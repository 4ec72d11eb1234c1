#include "scriptagent/model/script_object.h"

#include "platform/text.h"

void ScriptObject::ReportScriptError(orxContext* context, const char* text, int code) {
    if (auto* application = reporting::Application::Current()) application->log.Write(text, code);
    auto error = static_cast<ORX_ERROR>(code);
    OrxContext(context, ORX_CONTEXT_SETERROR, &error);
    OrxContext(context, ORX_CONTEXT_SETTEXT, const_cast<char*>(platform::fromUtf8(text).c_str()));
}

bool ScriptObject::HasRight(int right, orxContext* context, const char* refusal, int code) {
    reporting::Application* application = CurrentApplication(context);
    if (!application) return false;
    bool isUsable = application->rights.IsUsable(right);
    if (!isUsable) ReportScriptError(context, refusal, code);
    return isUsable;
}

reporting::Application* ScriptObject::CurrentApplication(orxContext* context) {
    reporting::Application* application = reporting::Application::Current();
    if (!application) ReportScriptError(context, "Invalid object ");
    return application;
}

OrxText scriptText(const std::string& text) {
    return OrxText(platform::fromUtf8(text).c_str());
}

std::string applicationText(const char* text) {
    return platform::toUtf8(text);
}
