/*
 * Lets scripts find a script file and run it. ZuScripts makes a ZuScript either from a name or
 * from the user's choice in a dialog, and the ZuScript then keeps only the path, which Name and
 * Execute read. A null result means that no object was made. The Send and Receive calls all end in
 * Unavailable.
 */
#include "scriptagent/model/zu_scripts.h"

#include <filesystem>

#include "scriptagent/agent/script_agent.h"

std::vector<OrxRow> ZuScripts::Members() {
    // Two rows share each name, one for the call with an argument and one for the call without.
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
    std::string asked = applicationText(name);
    // The path that the scripts directory gives for the name is tried first, then the text as it
    // was passed, so a full path works too. The first regular file wins.
    for (const std::string& path :
         {application->directories.PathOf(asked, mavik::FileKind::script, mavik::Directory::scripts), asked})
        if (std::filesystem::is_regular_file(path)) return new ZuScript(path);
    ReportScriptError(context, "Invalid file name");
    return nullptr;
}

ZuScript* ZuScripts::OpenChosen(orxContext* context) {
    return ZuScript::Chosen(context);
}

void ZuScripts::Receive(const char*, orxContext* context) {
    Unavailable("ZuScripts.Receive", context);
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
    // An empty path means that no file was chosen. That gives null without an error here, unlike a
    // wrong name in Open.
    return path.empty() ? nullptr : new ZuScript(path);
}

OrxText ZuScript::Name() {
    return scriptText(mavik::nameOfFile(path));
}

void ZuScript::Send(orxContext* context) {
    SendTo("", context);
}

void ZuScript::SendTo(const char*, orxContext* context) {
    Unavailable("ZuScript.Send", context);
}

void ZuScript::Execute(orxContext* context) {
    // Any result but done gives this one error, whatever the reason was.
    if (ScriptAgent::Current()->RunScriptFile(path) != ScriptServices::done)
        ReportScriptError(context, "Invalid script");
}
