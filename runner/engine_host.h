#pragma once

#include <string>
#include <string_view>

#include "orx.h"
#include "platform/files.h"
#include "runner/breakpoints.h"
#include "runner/call_stack.h"
#include "runner/compile_errors.h"
#include "runner/debugger.h"
#include "runner/fresh_modules.h"
#include "runner/macro_compiler.h"
#include "runner/macro_runs.h"
#include "runner/procedure_cache.h"
#include "runner/run_modules.h"
#include "runner/run_state.h"
#include "runner/source_files.h"
#include "runner/surroundings.h"

class VariablesModel;

// Compiles, runs and debugs macros in one engine instance, on one thread. A program derives from it and
// overrides the operations of HostSurroundings that it needs.
class EngineHost : public HostSurroundings {
public:
    EngineHost() = default;
    ~EngineHost() override;
    EngineHost(const EngineHost&) = delete;
    EngineHost& operator=(const EngineHost&) = delete;

    bool StartEngineInstance();
    ORX_ERROR EndEngineInstance();  // ORX_ACTIVE_THREAD while a macro runs
    orxInstance* Instance() const { return instance; }
    static EngineHost* HostFromInstance(orxInstance* instance);  // null: the current one
    static EngineHost* HostFromContext(orxContext* context);

    // Returns when the macro has ended: 0 or an error. Runs may be nested, five at most.
    ORX_ERROR RunMacro(MacroSource* macro, const RunRequest& request) {
        return runs.RunMacro(macro, request);
    }

    RunState GetRunState() const { return runState; }
    void SetRunState(RunState state);
    bool IsEditable() const { return editorsEditable; }

    // Console, log file and status bar
    void PrintLine(ConsoleText kind, std::string_view text);
    void EndOpenLine();  // after a Print that ended with ";"
    void Printf(ConsoleText kind, const char* format, ...) __attribute__((format(printf, 3, 4)));
    void StatusPrintf(const char* format, ...) __attribute__((format(printf, 2, 3)));
    void WarnBeep(const std::string& text = "");
    static ORX_ERROR UserIoCallback(const ORX_DESCR* text, ORX_DESCR* reply, orxContext* context);
    ORX_DESCR AskForInput(const ORX_DESCR* prompt, orxContext* context);  // valid until the next question
    std::string InstanceErrorText(ORX_ERROR code) const;

    void SetVariablesWindow(VariablesModel* model) { variables = model; }  // null: it was closed
    VariablesModel* GetVariablesWindow() const { return variables; }
    void RefreshVariables();

    // Each part of the work; they reach each other through the host.
    SourceFiles files{*this};
    CompileErrors errors{*this};
    MacroCompiler compiler{*this};
    FreshModules freshModules;
    RunModules modules{*this};
    ProcedureCaches procedureCaches;
    Debugger debugger{*this};
    Breakpoints breakpoints{*this};
    CallStack calls{*this};
    MacroRuns runs{*this};

    bool logsToFile = false;  // the console, to quillon.log in the folder where the program was started

private:
    static int16_t EngineEventCallback(int32_t kind, orxContext* context);
    void TellRunState();
    void SetEditorsEditable(bool editable);
    void ShowText(ConsoleText kind, std::string_view text);
    void Log(std::string_view text);
    void TellStatus(std::string_view text);

    orxInstance* instance = nullptr;
    ORX_DESCR inputReply{};
    VariablesModel* variables = nullptr;
    RunState runState = RunState::editing;
    std::string_view shownRunState = "EDITING";
    bool editorsEditable = true;
    bool hasOpenLine = false;  // on the console
    const std::string logPath = platform::absolutePath("quillon.log");
    bool hasLog = false;  // from this program: its first line replaces an older file
};
