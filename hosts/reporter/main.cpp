// The smallest reporting application: runs scripts over the documents of a folder, without windows.

#include <algorithm>
#include <exception>
#include <filesystem>
#include <iostream>
#include <optional>
#include <string>

#include "kept_scripts.h"
#include "options.h"
#include "platform/end_request.h"
#include "platform/files.h"
#include "platform/letter_case.h"
#include "platform/program_answers.h"
#include "platform/terminal.h"
#include "platform/text.h"
#include "reporting/application/unattended_application.h"
#include "reporting/databases/session.h"
#include "scriptagent/environment/orxi.h"

namespace fs = std::filesystem;

namespace {

// Lists the procedures of the script if this one is missing.
std::int32_t runProcedure(ScriptServices& scripts, const std::string& text, const Options& options) {
    // The fallback serves kept scripts, since runScript gives a file without a procedure to
    // RunScriptFile instead.
    const std::string procedure = options.procedure.empty() ? "Main" : options.procedure;
    std::int32_t result = scripts.RunScriptProcedure(text, procedure);
    ScriptServices::Names names;
    // The tests stand in this order so that the list is asked for just after a failure. A finished
    // script, a program that has quit or a text whose procedures can't be listed returns here with
    // nothing more to say.
    if (result == ScriptServices::done || result == ScriptServices::notWritten || scripts.HasQuit() ||
        !scripts.ListScriptProcedures(text, names))
        return result;
    auto isWanted = [&](const std::string& name) { return platform::equalNoCase(name, procedure); };
    // If the wanted procedure is there in whatever letter case, the failure has another cause, and
    // a list of names would mislead.
    if (names.empty() || std::ranges::any_of(names, isWanted)) return result;
    std::string list;
    for (const std::string& name : names) list += (list.empty() ? "" : ", ") + name;
    std::cerr << platform::asMessage("reporter: " + options.script + " has the procedures " + list + ".");
    return result;
}

// Picks one of three ways: a kept script is taken from the document as text, a file without a
// procedure is run as a whole by its absolute path, and a file with one is read here, its UTF-8
// repaired before the agent gets the text.
std::int32_t runScript(ScriptServices& scripts, KeptScripts& kept, const Options& options) {
    if (options.task == Task::runKept) return runProcedure(scripts, kept.Text(options.script), options);
    if (options.procedure.empty()) return scripts.RunScriptFile(fs::absolute(options.script));
    std::string text = platform::readWholeFile(options.script).value_or("");
    return runProcedure(scripts, platform::repairedUtf8(text), options);
}

// Runs the script between the user's macros OnStart, which may end the program, and OnQuit.
bool runWithEvents(reporting::Application& application, ScriptServices& scripts, KeptScripts& kept,
                   const Options& options) {
    // The handler has to be in place before the start event, or OnStart wouldn't run.
    application.onEvent = [&](reporting::ApplicationEvent event) { scripts.RunEventMacro(event, ""); };
    application.RaiseEvent(reporting::ApplicationEvent::start);
    // This value stays if OnStart has ended the program. The script is then skipped, the quit
    // event is still raised, and the run counts as a success.
    std::int32_t result = ScriptServices::hasQuit;
    if (!scripts.HasQuit()) result = runScript(scripts, kept, options);
    application.RaiseEvent(reporting::ApplicationEvent::quit);
    // The handler refers to scripts, which performWithAgent gives back to the module while the
    // application lives on, so it is removed first.
    application.onEvent = nullptr;
    return result == ScriptServices::done || result == ScriptServices::hasQuit;
}

bool perform(reporting::Application& application, ScriptServices& scripts, const Options& options) {
    KeptScripts kept(application, scripts);
    // Running a script is the one task that can return false. The others report failure by
    // throwing, which main turns into a message.
    switch (options.task) {
        case Task::run:
        case Task::runKept: return runWithEvents(application, scripts, kept, options);
        case Task::listKept:
            for (const std::string& name : kept.Names()) std::cout << platform::forTerminal(name) << '\n';
            break;
        case Task::keep: kept.Keep(options.script); break;
        case Task::edit: kept.Edit(options.script); break;
        case Task::takeOut: std::cout << kept.TakeOut(options.script) << '\n'; break;
    }
    return true;
}

bool performWithAgent(reporting::Application& application, const Options& options) {
    reporting::AgentMessage start{"SCRIPTER", reporting::MessageKind::start};
    // The module answers by putting its object into start.result. A null pointer or an object of
    // another type gives null here, as does a message that reached nobody.
    auto* scripts = application.modules.Send(start) ? dynamic_cast<ScriptServices*>(start.result) : nullptr;
    if (!scripts) throw std::runtime_error("the script agent could not be loaded");
    bool isDone = perform(application, *scripts, options);
    // The same message is sent again with result still set, which tells the module what to
    // destroy. By now perform has returned, so its KeptScripts no longer refers to the object.
    start.kind = reporting::MessageKind::destroy;
    application.modules.Send(start);
    return isDone;
}

}  // namespace

int main(int count, char** arguments) try {
    if (platform::answeredQuestion(count, arguments, usage)) return 0;
    Options options = readOptions({arguments + 1, arguments + count});
    if (options.isWrong) {
        std::cerr << usage;
        return 1;
    }
    // The other tasks name a script inside the document, or none, so there is no file to look for.
    bool isFile = options.task == Task::run || options.task == Task::keep;
    if (isFile && !fs::is_regular_file(options.script)) {
        std::cerr << platform::asMessage(options.script + ": file not found");
        return 1;
    }
    platform::flushOutputRegularly();
    platform::stopWorkBeforeEnd(reporting::Session::EndAll);
    // The host keeps a pointer into this string, and the application a pointer to the host.
    // Declared in this order, they are destroyed in reverse, so neither pointer outlives its
    // target.
    std::string shownName = platform::fromUtf8(options.script);
    ORXI_HOST scriptHost{};
    scriptHost.scriptName = shownName.c_str();

    // A kept script has no folder of its own and takes that of its document: with --document
    // /data/a.doc --run X this is /data.
    fs::path scriptFolder = fs::absolute(isFile ? options.script : options.document).parent_path();
    reporting::UnattendedApplication application("reporter", options.document, scriptFolder);
    application.modules.scriptHost = &scriptHost;
    application.log.onLine = [](const reporting::LogLine& line) {
        if (line.code == 0) std::cerr << platform::asMessage("reporter: " + line.text);
    };
    application.OpenDocument();
    bool isDone = performWithAgent(application, options);
    // Output that couldn't be written gives exit code 1 even when the task itself succeeded.
    if (platform::isOutputWritten()) return isDone ? 0 : 1;
    std::cerr << "reporter: the output could not be written\n";
    return 1;
} catch (const std::exception& failure) {
    std::cerr << platform::asMessage("reporter: " + std::string(failure.what()));
    return 1;
}
