/*
 * Keeps scripts in documents and files, and runs, lists and edits them through one script
 * environment that is started when first needed. Script text that has no file of its own is
 * written to a temporary one for as long as it runs, is listed or is edited. Event macros run only
 * from files that pass a check of their origin. Recording is left to the recorder, but its state
 * also depends on whether a script runs.
 */
#include "scriptagent/agent/script_agent.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <system_error>
#include <utility>

#include "platform/file_replacement.h"
#include "platform/files.h"
#include "platform/private_folder.h"
#include "platform/spelled_names.h"
#include "platform/text.h"
#include "reporting/application/application.h"
#include "scriptagent/agent/procedure_conversion.h"

// Set by the constructor and cleared by the destructor, so a second agent would take the place of
// the first.
static ScriptAgent* currentAgent = nullptr;

ScriptAgent::ScriptAgent() {
    currentAgent = this;
}

ScriptAgent::~ScriptAgent() {
    // Comes before the environment is stopped, because saving a recording opens it in the editor,
    // which would start the environment again.
    if (recorder.IsOn()) StopRecording();
    environment.Stop();
    currentAgent = nullptr;
}

ScriptAgent* ScriptAgent::Current() {
    return currentAgent;
}

// ---- Scripts in documents

// Older programs used the last two. New scripts are stored in the first.
static constexpr const char* storages[] = {"Script\u00b7|", "Script|", "Script\uff77|"};

// Null: there is no document, or it has no scripts.
static const char* storageOf(reporting::Document* document) {
    if (!document) return nullptr;
    // Takes the first storage that exists in the order of the list, so a document that has the
    // current one is never read from an older one.
    auto found =
        std::ranges::find_if(storages, [&](const char* name) { return document->File().HasStorage(name); });
    return found == std::end(storages) ? nullptr : *found;
}

bool ScriptAgent::StoreScript(const std::string& text, reporting::Document* document,
                              const std::string& name) {
    if (!document) return false;
    // Created only if absent, so that other scripts in it are kept.
    if (!document->File().HasStorage(storages[0])) document->File().CreateStorage(storages[0]);
    document->File().WriteEntry(storages[0], name, text);
    document->SetModified();
    return true;
}

bool ScriptAgent::LoadScript(std::string& text, reporting::Document* document, const std::string& name) {
    const char* storage = storageOf(document);
    std::optional<std::string> content = storage ? document->File().ReadEntry(storage, name) : std::nullopt;
    // The caller's text stays as it was if there is no such script.
    if (content) text = *content;
    return content.has_value();
}

// Deletes whichever storage is found first until none is left, so older storages go too. A
// document without scripts is marked as modified and counts as a success as well.
bool ScriptAgent::DeleteScripts(reporting::Document* document) {
    if (!document) return false;
    while (const char* storage = storageOf(document)) document->File().DeleteStorage(storage);
    document->SetModified();
    return true;
}

bool ScriptAgent::ListDocumentScripts(reporting::Document* document, Names& names) {
    const char* storage = storageOf(document);
    if (!storage) return false;
    // Adds to the names that the caller already has, without clearing them.
    std::ranges::move(document->File().EntryNames(storage), std::back_inserter(names));
    return true;
}

// ---- Script files

static std::string pathOfScript(const std::string& name) {
    const reporting::Application* application = reporting::Application::Current();
    return application ? application->directories.PathOf(name, reporting::FileKind::script,
                                                         reporting::Directory::scripts)
                       : "";
}

bool ScriptAgent::SaveScriptFile(const std::string& text, const std::string& name) {
    std::string path = pathOfScript(name);
    // replaceFile returns an error code, so the negation turns "no error" into success. The path
    // is empty when there is no application.
    return !path.empty() && !platform::replaceFile(path, platform::macroFileOf(text));
}

bool ScriptAgent::LoadScriptFile(std::string& text, const std::string& name) {
    std::optional<std::string> content = platform::readWholeFile(pathOfScript(name));
    // Repaired because the file may hold bytes that aren't valid UTF-8.
    if (content) text = platform::repairedUtf8(*content);
    return content.has_value();
}

bool ScriptAgent::ListScriptFiles(Names& names) {
    const reporting::Application* application = reporting::Application::Current();
    if (!application) return false;
    std::string folder = application->directories.Path(reporting::Directory::scripts);
    for (std::string& name : reporting::namesOfKind(folder, reporting::FileKind::script))
        names.push_back(std::move(name));
    return true;
}

// ---- Running

// The name of a script for a recorded statement: without its path in the scripts folder.
static std::string recordedName(const std::string& path) {
    // The bare name is used only if looking it up leads back to the same path. A script elsewhere
    // with the same file name as one in the scripts folder is therefore recorded with its full
    // path.
    std::string name = reporting::nameOfFile(path);
    return pathOfScript(name) == path ? name : path;
}

std::int32_t ScriptAgent::RunScriptFile(const std::string& path) {
    bool isProcedure = reporting::kindOfFile(path) == reporting::FileKind::procedure;
    // A procedure is converted first, and the resulting script is what runs and is recorded.
    // Cancelling the dialog gives an empty path and ends as failed.
    std::string script = isProcedure ? convertProcedure(path) : path;
    if (script.empty()) return failed;
    if (!environment.Start()) return notStarted;
    // A script started by another script isn't recorded, as the state is then scriptRuns. The
    // statement for the outer one is enough to repeat both.
    if (GetRecordingState() == RecordingState::on)
        RecordAction({.kind = ActionKind::runScript, .name = recordedName(script)});
    return environment.Run(script, nullptr);
}

// A temporary file with the text of a script, in a folder that only this user can enter.
class TemporaryScript {
public:
    explicit TemporaryScript(const std::string& text) {
        // The first script has the plain name, and one made while it exists becomes "temporary
        // script 2". The destructor lowers the count again, also for a script that couldn't be
        // written.
        if (++existing > 1) name += ' ' + std::to_string(existing);
        std::error_code failure;
        // Making the folder reports failure by an exception, writing the file by an error code.
        // Both end in the same variable, so the constructor itself succeeds and callers must ask
        // IsWritten.
        try {
            folder.emplace();
            failure = platform::replaceFile(Path(), platform::macroFileOf(text));
        } catch (const std::system_error& error) {
            failure = error.code();
        }
        isWritten = !failure;
        reporting::Application* application = reporting::Application::Current();
        if (failure && application)
            application->log.Write(
                "The script can't be put into the folder for temporary files: " + failure.message() + '.');
    }
    ~TemporaryScript() { existing--; }
    TemporaryScript(const TemporaryScript&) = delete;
    TemporaryScript& operator=(const TemporaryScript&) = delete;

    bool IsWritten() const { return isWritten; }
    std::string Path() const { return folder->Path() + '/' + name + ".spt"; }
    std::string ModulePath() const { return folder->Path() + '/' + name + ".orb"; }

private:
    static inline int existing = 0;  // each is run by the one before

    // Empty if the folder couldn't be made. Path and ModulePath must not be called then.
    std::optional<platform::PrivateFolder> folder;
    std::string name = "temporary script";  // unique, as the engine finds modules by their names alone
    bool isWritten = false;
};

std::int32_t ScriptAgent::RunScriptProcedure(const std::string& text, const std::string& procedure) {
    TemporaryScript script(text);
    if (!script.IsWritten()) return notWritten;
    if (!environment.Start()) return notStarted;
    // The script object lives until Run has returned, and so does the converted name whose
    // characters are passed.
    return environment.Run(script.Path(), platform::fromUtf8(procedure).c_str());
}

bool ScriptAgent::ListScriptProcedures(const std::string& text, Names& names) {
    TemporaryScript script(text);
    if (!script.IsWritten() || !environment.Start()) return false;
    orxInstance* engine = environment.Engine();
    std::string source = platform::nameFromUtf8(script.Path()),
                compiled = platform::nameFromUtf8(script.ModulePath());
    ORX_MODULE module = 0;
    // A result other than 0 is an error. Loading is tried only after compiling has succeeded, and
    // nothing is left to unload if either fails.
    if (OrxCompile(engine, source.c_str(), compiled.c_str(), nullptr, nullptr, nullptr, nullptr) ||
        OrxLoad(engine, compiled.c_str(), &module))
        return false;

    orxProcEnumerator* procedures = nullptr;
    bool isListed = OrxBeginEnumProc(engine, module, &procedures) == 0;
    ORX_PROC_INFO info{};
    // Any result other than 0 ends the loop, so the end of the list and an error look the same
    // here.
    while (isListed && OrxGetNextProc(procedures, &info, sizeof info) == 0)
        names.push_back(platform::toUtf8(info.name));
    // The enumerator is closed before its module is unloaded. The module is unloaded even if the
    // listing couldn't begin.
    if (isListed) OrxEndEnumProc(procedures);
    OrxUnload(engine, module);
    return isListed;
}

bool ScriptAgent::RunEventMacro(reporting::ApplicationEvent event, const std::string& otherScript) {
    // The order must match the values of ApplicationEvent, which serve as the index.
    constexpr const char* procedures[] = {"OnStart", "OnQuit", "OnBeforeRefreshDocument",
                                          "OnAfterRefreshDocument"};
    const char* procedure = procedures[static_cast<int>(event)];
    auto run = [&](const std::string& script) {
        std::string path = pathOfScript(script);
        // The checks run from left to right, so an event without a script doesn't start the
        // environment.
        return MayRunUnasked(path) && environment.Start() && environment.RunEventMacro(path, procedure);
    };
    // Only this script decides the result. The other one runs whether or not this one did, and its
    // failure isn't reported.
    bool isDone = run("Tamrel");
    if (!otherScript.empty()) run(otherScript);
    return isDone;
}

bool ScriptAgent::MayRunUnasked(const std::string& path) {
    if (!platform::fileStatus(path)) return false;
    if (!platform::isLaidByStranger(path)) return true;
    // The flag is set only if there is a log to write to, so the message appears once for each
    // agent, and later refusals are silent.
    if (reporting::Application* application = reporting::Application::Current();
        application && !std::exchange(hasToldOfStranger, true))
        application->log.Write(path +
                               " isn't run: it belongs to another user, and everybody may write there.");
    return false;
}

void ScriptAgent::Quit() {
    // Marks the running scripts as quitting. The environment itself is stopped later, when the
    // outermost run has returned.
    environment.EndRunningScripts();
    if (onQuit) onQuit();
}

// ---- Editing

bool ScriptAgent::OpenScriptEditor(const std::string& path) {
    return environment.Start() && environment.Edit(path, "");
}

bool ScriptAgent::EditScript(std::string& text, const std::string& procedure) {
    TemporaryScript script(text);
    // Edit returns only when editing is over, so the file can be read back directly afterwards.
    if (!script.IsWritten() || !environment.Start() || !environment.Edit(script.Path(), procedure))
        return false;
    std::optional<std::string> edited = platform::readWholeFile(script.Path());
    // Compared with the text as it was encoded for the file, not with the text itself, as the
    // encoding alone may make them differ. An unchanged script returns false and leaves the text
    // alone.
    if (!edited || *edited == platform::macroFileOf(text)) return false;
    text = platform::repairedUtf8(*edited);
    return true;
}

// ---- Recording

ScriptServices::RecordingState ScriptAgent::GetRecordingState() const {
    // The order decides: a paused recording is reported as paused even while a script runs, and a
    // running script hides a recording that is on.
    if (recorder.IsPaused()) return RecordingState::paused;
    if (environment.IsRunning()) return RecordingState::scriptRuns;
    return recorder.IsOn() ? RecordingState::on : RecordingState::off;
}

bool ScriptAgent::StopRecording() {
    std::string path;
    if (!recorder.Stop(path)) return false;
    // Cancel leaves the path empty and still counts as success, but there is nothing to open.
    if (!path.empty()) OpenScriptEditor(path);
    return true;
}
