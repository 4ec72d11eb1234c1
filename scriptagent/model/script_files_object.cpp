/*
 * Lets scripts open, send, receive and run script files. The collection makes file objects, either
 * from a name or from the user's choice in a dialog, and such an object keeps just the path, so
 * sending and running work from it later. Receiving needs no file object, as it goes from the
 * collection straight to an exchange request. Failures end as script errors, with null where an
 * object was asked for; a cancelled dialog gives null without an error.
 */
#include "scriptagent/model/script_files_object.h"

#include <filesystem>

#include "scriptagent/agent/script_agent.h"
#include "scriptagent/model/exchange.h"
#include "scriptagent/values/script_values.h"

std::vector<OrxRow> ScriptFilesObject::Members() {
    // Two C++ methods share each script name and differ in whether they take a text first.
    return {
        OrxMethod<&ScriptFilesObject::Open>("Open"),
        OrxMethod<&ScriptFilesObject::OpenChosen>("Open"),
        OrxMethod<&ScriptFilesObject::Receive>("Receive"),
        OrxMethod<&ScriptFilesObject::ReceiveAll>("Receive"),
    };
}

ScriptFileObject* ScriptFilesObject::Open(const char* name, orxContext* context) {
    return ScriptFileObject::Named(name, "Invalid file name", context);
}

ScriptFileObject* ScriptFilesObject::OpenChosen(orxContext* context) {
    return ScriptFileObject::Chosen(context);
}

void ScriptFilesObject::Receive(const char* name, orxContext* context) {
    constexpr ExchangeFailures failures{"Cannot reach Vennick", "No DocumentExchange",
                                        "Error during execution"};
    reporting::Application* application = CurrentApplication(context);
    if (!application) return;
    ExchangeRequest request = scriptToReceive(*application, applicationText(name));
    // A null from exchange means success; any other result is the text to report.
    if (const char* failure = exchange(*application, request, failures)) ReportScriptError(context, failure);
}

void ScriptFilesObject::ReceiveAll(orxContext* context) {
    Receive("", context);
}

std::vector<OrxRow> ScriptFileObject::Members() {
    return {
        OrxPropertyGet<&ScriptFileObject::Name>("Name").Default(),
        OrxMethod<&ScriptFileObject::Send>("Send"),
        OrxMethod<&ScriptFileObject::SendTo>("Send"),
        OrxMethod<&ScriptFileObject::Execute>("Execute"),
    };
}

ScriptFileObject* ScriptFileObject::Named(const char* name, const char* failure, orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    // A step that fails here has already reported its own error, so the null return below adds
    // none.
    std::optional<std::string> file = application ? FileName(name, context) : std::nullopt;
    if (!file) return nullptr;
    std::string path =
        application->directories.Find(*file, reporting::FileKind::script, reporting::Directory::scripts);
    // A directory of that name doesn't count, and gives the caller's failure text.
    if (std::filesystem::is_regular_file(path)) return new ScriptFileObject(path);
    ReportScriptError(context, failure);
    return nullptr;
}

ScriptFileObject* ScriptFileObject::Chosen(orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    if (!application) return nullptr;
    // The dialog starts in the scripts directory and also offers procedures, which Named doesn't
    // ask for.
    std::string path =
        application->fileDialogs->AskToOpen({reporting::FileKind::script, reporting::FileKind::procedure},
                                            application->directories.Path(reporting::Directory::scripts));
    return path.empty() ? nullptr : new ScriptFileObject(path);
}

OrxText ScriptFileObject::Name() {
    return scriptText(reporting::nameOfFile(path));
}

void ScriptFileObject::Send(orxContext* context) {
    SendTo("", context);
}

void ScriptFileObject::SendTo(const char* users, orxContext* context) {
    constexpr int sendRight = 13;
    constexpr ExchangeFailures failures{"Cannot reach Vennick", nullptr, "Error during execution"};
    // HasRight is also false without an application, which is why the pointer below is used
    // unchecked.
    if (!HasRight(sendRight, context, "No rights")) return;
    // The request gets the name of the file, not its whole path.
    ExchangeRequest request = scriptToSend(reporting::nameOfFile(path), applicationText(users));
    if (const char* failure = exchange(*CurrentApplication(context), request, failures))
        ReportScriptError(context, failure);
}

void ScriptFileObject::Execute(orxContext* context) {
    if (ScriptAgent::Current()->RunScriptFile(path) != ScriptServices::done)
        ReportScriptError(context, "Invalid script");
}
