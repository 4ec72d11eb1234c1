#include "scriptagent/agent/script_environment.h"

#include "outside/mavik/application/application.h"
#include "platform/text.h"
#include "scriptagent/agent/script_services.h"
#include "scriptagent/model/active_objects.h"
#include "scriptagent/model/script_types.h"

namespace {

std::int32_t lastScriptError = 0;  // told while a script runs

std::int16_t Notify(std::int32_t, std::int16_t kind, std::int16_t* datum) {
    if (kind != ORXI_SCRIPT_ERROR) return 0;
    lastScriptError = *datum;
    const mavik::Application* application = mavik::Application::Current();
    return application && !application->isInteractive;
}

std::int32_t ResultOf(std::int16_t answer) {
    if (answer == 0) return ScriptServices::done;
    if (answer >= 1 && answer <= 999) return ScriptServices::scriptError;
    return lastScriptError >= 2000 ? lastScriptError : std::int32_t{ScriptServices::failed};
}

}  // namespace

bool ScriptEnvironment::Start() {
    if (environment) return true;
    mavik::Application* application = mavik::Application::Current();
    if (!application) return false;
    std::string scripts = platform::fromUtf8(application->directories.Path(mavik::Directory::scripts));
    ORXI_START start{};
    OrxiInitStartRecord(&start, sizeof start);
    start.title = "";
    start.notify = Notify;
    start.sourceExtension = ".spt";
    if (!scripts.empty()) start.modulePath = start.sourcePath = scripts.c_str();
    if (OrxiStart(&start, sizeof start, &environment)) {
        environment = nullptr;
        return false;
    }
    return registerScriptTypes(Engine()) == 0;
}

bool ScriptEnvironment::Stop() {
    if (!environment) return true;
    OrxiCommand(environment, ORXI_PREPARE_STOP);
    if (OrxiStop(environment)) return false;
    environment = nullptr;
    return true;
}

std::int32_t ScriptEnvironment::Run(const std::string& source, const char* procedure) {
    activeObjects().Bind();
    runs++;
    lastScriptError = 0;
    std::int16_t answer =
        OrxiRun(environment, 0, platform::fromUtf8(source).c_str(), procedure, nullptr, 0, 0);
    runs--;
    if (!hasQuit) return ResultOf(answer);
    if (runs == 0) {
        hasQuit = false;
        Stop();
    }
    return ScriptServices::hasQuit;
}

void ScriptEnvironment::EndRunningScripts() {
    hasQuit = IsRunning();
    OrxiCommand(environment, ORXI_PREPARE_STOP);
}
