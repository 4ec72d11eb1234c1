#include "scriptagent/model/script_files_object.h"

#include <filesystem>

#include "scriptagent/agent/script_agent.h"
#include "scriptagent/model/exchange.h"
#include "scriptagent/values/script_values.h"

std::vector<OrxRow> ZuScripts::Members() {
    return {
        OrxMethod<&ZuScripts::Open>("Open"),
        OrxMethod<&ZuScripts::OpenChosen>("Open"),
        OrxMethod<&ZuScripts::Receive>("Receive"),
        OrxMethod<&ZuScripts::ReceiveAll>("Receive"),
    };
}

ZuScript* ZuScripts::Open(const char* name, orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    std::string asked = filePath(name);
    for (const std::string& path :
         {application->directories.PathOf(asked, mavik::FileKind::script, mavik::Directory::scripts), asked})
        if (std::filesystem::is_regular_file(path)) return new ZuScript(std::filesystem::absolute(path));
    ReportScriptError(context, "Invalid file name");
    return nullptr;
}

ZuScript* ZuScripts::OpenChosen(orxContext* context) {
    return ZuScript::Chosen(context);
}

void ZuScripts::Receive(const char* name, orxContext* context) {
    constexpr ExchangeFailures failures{"Cannot reach Vennick", "No DocumentExchange",
                                        "Error during execution"};
    mavik::Application* application = CurrentApplication(context);
    if (!application) return;
    ExchangeRequest request = scriptToReceive(*application, applicationText(name));
    if (const char* failure = exchange(*application, request, failures)) ReportScriptError(context, failure);
}

void ZuScripts::ReceiveAll(orxContext* context) {
    Receive("", context);
}

std::vector<OrxRow> ZuScript::Members() {
    return {
        OrxPropertyGet<&ZuScript::Name>("Name").Default(),
        OrxMethod<&ZuScript::Send>("Send"),
        OrxMethod<&ZuScript::SendTo>("Send"),
        OrxMethod<&ZuScript::Execute>("Execute"),
    };
}

ZuScript* ZuScript::Chosen(orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    std::string path =
        application->fileDialogs->AskToOpen({mavik::FileKind::script, mavik::FileKind::procedure},
                                            application->directories.Path(mavik::Directory::scripts));
    return path.empty() ? nullptr : new ZuScript(path);
}

OrxText ZuScript::Name() {
    return scriptText(mavik::nameOfFile(path));
}

void ZuScript::Send(orxContext* context) {
    SendTo("", context);
}

void ZuScript::SendTo(const char* users, orxContext* context) {
    constexpr int sendRight = 13;
    constexpr ExchangeFailures failures{"Cannot reach Vennick", nullptr, "Error during execution"};
    if (!HasRight(sendRight, context, "No rights")) return;
    ExchangeRequest request = scriptToSend(mavik::nameOfFile(path), applicationText(users));
    if (const char* failure = exchange(*CurrentApplication(context), request, failures))
        ReportScriptError(context, failure);
}

void ZuScript::Execute(orxContext* context) {
    if (ScriptAgent::Current()->RunScriptFile(path) != ScriptServices::done)
        ReportScriptError(context, "Invalid script");
}
