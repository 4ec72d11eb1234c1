/*
 * Starts and stops the engine's scripting environment and runs scripts in it, also one inside
 * another. Each run gets active objects of its own, and the outer script's objects and document
 * are put back afterwards. A request to quit is only noted while scripts run, and the environment
 * stops once the outermost has returned. Errors and the end of editing arrive through a callback,
 * which leaves them in variables shared by the whole file.
 */
#include "scriptagent/agent/script_environment.h"

#include "platform/spelled_names.h"
#include "platform/text.h"
#include "reporting/application/application.h"
#include "scriptagent/agent/file_hooks.h"
#include "scriptagent/agent/script_services.h"
#include "scriptagent/model/active_objects.h"
#include "scriptagent/model/script_types.h"

namespace {

std::int32_t lastScriptError = 0;  // reported while a script runs
bool isEditing = false;

std::int16_t notify(std::int32_t, std::int16_t kind, std::int16_t* datum) {
    if (kind == ORXI_EDITING_OVER) isEditing = false;
    if (kind != ORXI_SCRIPT_ERROR) return 0;
    lastScriptError = *datum;
    const reporting::Application* application = reporting::Application::Current();
    // Nonzero only for an error in an unattended application. Without an application the answer is
    // 0.
    return application && !application->isInteractive;
}

std::int32_t resultOf(std::int16_t answer) {
    if (answer == 0) return ScriptServices::done;
    if (answer >= 1 && answer <= 999) return ScriptServices::scriptError;
    // An answer outside 0 to 999 is looked up in the last reported error: 2105 is returned as it
    // is, while 91 becomes failed.
    return lastScriptError >= 2000 ? lastScriptError : std::int32_t{ScriptServices::failed};
}

}  // namespace

bool ScriptEnvironment::Start() {
    if (environment) return true;
    reporting::Application* application = reporting::Application::Current();
    if (!application) return false;
    // Kept in a variable because the start record only points to its characters, which must last
    // until OrxiStart has returned.
    std::string scripts =
        platform::nameFromUtf8(application->directories.Path(reporting::Directory::scripts));
    ORXI_START start{};
    OrxiInitStartRecord(&start, sizeof start);
    start.title = "Corvane Scripting Environment";
    start.notify = notify;
    start.sourceExtension = ".spt";
    start.editorFont = "MS LineDraw";
    start.editorFontSize = 14;
    if (!scripts.empty()) start.modulePath = start.sourcePath = scripts.c_str();
    if (OrxiStart(&start, sizeof start, &environment)) {
        // Keeps the environment marked as absent, so that the next call tries again.
        environment = nullptr;
        return false;
    }
    return installFileHooks(Engine()) == 0 && registerScriptTypes(Engine()) == 0;
}

bool ScriptEnvironment::Stop() {
    if (!environment) return true;
    OrxiCommand(environment, ORXI_PREPARE_STOP);
    // Fetched while the environment still exists, as forgetEngine needs it after the stop.
    orxInstance* engine = Engine();
    // The pointer is kept if stopping fails, so a later call can try again.
    if (OrxiStop(environment)) return false;
    forgetEngine(engine);
    environment = nullptr;
    return true;
}

std::int32_t ScriptEnvironment::Run(const std::string& source, const char* procedure) {
    if (procedure) lastScriptError = 0;  // kept for a whole file, which may report the last error
    std::int16_t answer = RunBound(source, procedure, nullptr);
    // Quitting takes precedence over the answer, so even a script that ended without an error
    // returns hasQuit.
    return StopIfQuit() ? std::int32_t{ScriptServices::hasQuit} : resultOf(answer);
}

bool ScriptEnvironment::StopIfQuit() {
    // An inner run that has quit only reports it, as the environment is still in use by the outer
    // one. The last to return stops it.
    if (hasQuit && !IsRunning()) Stop();
    return hasQuit;
}

bool ScriptEnvironment::RunEventMacro(const std::string& source, const char* procedure) {
    constexpr ORXI_RUN_OPTIONS options{ORX_DATATYPE_VOID, ORX_DATATYPE_VOID, true};
    lastScriptError = 0;
    std::int16_t answer = RunBound(source, procedure, &options);
    // StopIfQuit stands first so that it is called whatever the answer was.
    return !StopIfQuit() && answer == 0;
}

std::int16_t ScriptEnvironment::RunBound(const std::string& source, const char* procedure,
                                         const ORXI_RUN_OPTIONS* options) {
    const ActiveObjects former = activeObjects();  // of the outer script
    reporting::Application* application = reporting::Application::Current();
    // Only an inner run has a document to go back to. Holding it keeps the object alive even if
    // the inner script closes the document.
    const std::shared_ptr<reporting::Document> formerDocument =
        application && IsRunning() ? application->documents.Active() : nullptr;
    bindActiveObjects();
    // Only an outermost run clears the mark, so that a quit in an inner script still reaches the
    // outer ones.
    if (!IsRunning()) hasQuit = false;
    runs++;
    std::int16_t answer =
        OrxiRun(environment, 0, platform::nameFromUtf8(source).c_str(), procedure, options, 0, 0);
    runs--;
    // Restored whatever the answer is, so a failed inner script doesn't change the objects of the
    // outer one.
    setActiveObjects(former);
    // A document that the inner script has closed isn't activated again. If there is a former
    // document, there is an application too.
    if (formerDocument && application->documents.IsOpen(formerDocument))
        application->documents.Activate(formerDocument);  // for the commands of the outer script
    return answer;
}

void ScriptEnvironment::EndRunningScripts() {
    // With no script running there is nothing to quit, and the mark is cleared instead.
    hasQuit = IsRunning();
    if (environment) OrxiCommand(environment, ORXI_PREPARE_STOP);
}

bool ScriptEnvironment::Edit(const std::string& path, const std::string& procedure) {
    bindActiveObjects();
    // Set before the editor opens, so that an end of editing reported during that call isn't
    // overwritten.
    isEditing = true;
    if (OrxiEdit(environment, path.empty() ? nullptr : platform::nameFromUtf8(path).c_str())) return false;
    if (!procedure.empty())
        OrxiEditorCommand(environment, ORXI_SHOW_PROCEDURE, 0, platform::fromUtf8(procedure).c_str());
    while (isEditing && OrxiWaitForEvent(environment)) {
    }
    return true;
}
