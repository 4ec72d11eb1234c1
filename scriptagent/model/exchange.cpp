/*
 * Builds the requests for sending and receiving documents and scripts, and hands them to the
 * exchange module. A request holds only what belongs to its own operation. The shared settings are
 * added when exchange runs, so a change made after the request was built still counts.
 */
#include "scriptagent/model/exchange.h"

#include "reporting/application/module_use.h"
#include "scriptagent/values/script_values.h"

ExchangeSettings& exchangeSettings() {
    static ExchangeSettings settings;
    return settings;
}

// Users are written with ";", "|" or tabs between them.
static std::string usersOf(std::string_view text) {
    // Splitting and joining again gives the module one form of list, whichever separators the
    // script used.
    return reporting::joinValues(reporting::splitValues(text));
}

ExchangeRequest documentToSend(const std::string& document, std::string_view users, bool isNotified,
                               std::int32_t format) {
    bool isKnown = format >= 0 && format <= 2;
    return {"send",
            {{"Kind", "1"},
             {"Form", "2"},
             {"Documents", document},
             {"Users", usersOf(users)},
             {"Notify", isNotified ? "1" : "0"},
             {"Format", std::to_string(isKnown ? format : 0)}}};
}

ExchangeRequest scriptToSend(const std::string& script, std::string_view users) {
    return {"send", {{"Kind", "2"}, {"Form", "3"}, {"Scripts", script}, {"Users", usersOf(users)}}};
}

ExchangeRequest documentToReceive(const reporting::Application& application, const std::string& name) {
    return {"receive",
            {{"Kind", "1"},
             {"Folder", application.directories.Path(reporting::Directory::documents)},
             {"Documents", name}}};
}

ExchangeRequest scriptToReceive(const reporting::Application& application, const std::string& name) {
    return {"receive",
            {{"Kind", "2"},
             {"Folder", application.directories.Path(reporting::Directory::scripts)},
             {"Scripts", name}}};
}

const char* exchange(reporting::Application& application, const ExchangeRequest& request,
                     const ExchangeFailures& failures) {
    reporting::ModuleUse<reporting::RequestRecorder> exchanger(application, "DX");
    // Has to come before the next test, which alone couldn't tell a missing module from one that
    // refuses.
    if (!exchanger.IsReached()) return failures.unreachable;
    if (!exchanger) return failures.refused;
    const ExchangeSettings& settings = exchangeSettings();
    // A copy, so that the request stays as it was and could be used again without a second mode in
    // it.
    reporting::RequestRecorder::Values values = request.values;
    values.insert(values.begin(), {"Mode", std::to_string(settings.mode)});
    values.insert(values.end(), {{"Repository", settings.repository}, {"Driver", "DX SQLZU Driver"}});
    // An empty answer from Record counts as failure. Null means success, but a refusal whose text
    // is null looks the same to the caller.
    return exchanger->Record(request.operation, values).empty() ? failures.failed : nullptr;
}
