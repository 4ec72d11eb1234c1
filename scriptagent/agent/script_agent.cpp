#include "scriptagent/agent/script_agent.h"

#include <fstream>
#include <iterator>
#include <utility>

#include "outside/mavik/application/application.h"
#include "platform/file_replacement.h"
#include "platform/text.h"
#include "scriptagent/agent/script_storage.h"
#include "scriptagent/agent/temporary_script.h"

static ScriptAgent* currentAgent = nullptr;

ScriptAgent::ScriptAgent() {
    currentAgent = this;
}

ScriptAgent::~ScriptAgent() {
    environment.Stop();
    currentAgent = nullptr;
}

ScriptAgent* ScriptAgent::Current() {
    return currentAgent;
}

// ---- Scripts in documents

bool ScriptAgent::StoreScript(const std::string& text, mavik::Document* document, const std::string& name) {
    return scriptStorage::store(document, name, text);
}

bool ScriptAgent::LoadScript(std::string& text, mavik::Document* document, const std::string& name) {
    return scriptStorage::load(document, name, text);
}

bool ScriptAgent::DeleteScripts(mavik::Document* document) {
    return scriptStorage::clear(document);
}

bool ScriptAgent::ListDocumentScripts(mavik::Document* document, Names& names) {
    return scriptStorage::list(document, names);
}

// ---- Script files. They hold their text in code page 1252, as the engine reads it.

static std::string pathOfScript(const std::string& name) {
    const mavik::Application* application = mavik::Application::Current();
    return application
               ? application->directories.PathOf(name, mavik::FileKind::script, mavik::Directory::scripts)
               : "";
}

bool ScriptAgent::SaveScriptFile(const std::string& text, const std::string& name) {
    std::string path = pathOfScript(name);
    return !path.empty() && !platform::replaceFile(path, platform::fromUtf8(text));
}

bool ScriptAgent::LoadScriptFile(std::string& text, const std::string& name) {
    std::ifstream file(pathOfScript(name), std::ios::binary);
    if (!file) return false;
    text = platform::toUtf8(std::string(std::istreambuf_iterator<char>(file), {}));
    return !file.bad();
}

bool ScriptAgent::ListScriptFiles(Names& names) {
    const mavik::Application* application = mavik::Application::Current();
    if (!application) return false;
    std::string folder = application->directories.Path(mavik::Directory::scripts);
    for (std::string& name : mavik::namesOfKind(folder, mavik::FileKind::script))
        names.push_back(std::move(name));
    return true;
}

// ---- Running

std::int32_t ScriptAgent::RunScriptFile(const std::string& path) {
    if (path.empty()) return failed;
    return environment.Start() ? environment.Run(path, nullptr) : std::int32_t{notStarted};
}

std::int32_t ScriptAgent::RunScriptProcedure(const std::string& text, const std::string& procedure) {
    TemporaryScript script(text);
    if (!script.IsWritten()) return notWritten;
    if (!environment.Start()) return notStarted;
    return environment.Run(script.Path(), platform::fromUtf8(procedure).c_str());
}

bool ScriptAgent::ListScriptProcedures(const std::string& text, Names& names) {
    TemporaryScript script(text);
    if (!script.IsWritten() || !environment.Start()) return false;
    orxInstance* engine = environment.Engine();
    std::string source = platform::fromUtf8(script.Path()),
                compiled = platform::fromUtf8(script.ModulePath());
    ORX_MODULE module = 0;
    if (OrxCompile(engine, source.c_str(), compiled.c_str(), nullptr, nullptr, nullptr, nullptr) ||
        OrxLoad(engine, compiled.c_str(), &module))
        return false;

    orxProcEnumerator* procedures = nullptr;
    bool isListed = OrxBeginEnumProc(engine, module, &procedures) == 0;
    ORX_PROC_INFO info{};
    while (isListed && OrxGetNextProc(procedures, &info, sizeof info) == 0)
        names.push_back(platform::toUtf8(info.name));
    if (isListed) OrxEndEnumProc(procedures);
    OrxUnload(engine, module);
    return isListed;
}
