#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "runner/macro_source.h"
#include "runner/run_state.h"

class EngineHost;
struct ProcedureCache;

// What to run of a macro, and how.
struct RunRequest {
    std::string procedure = "MAIN";
    RunState state = RunState::running;
    int16_t callbackInterval = 0;  // 0: the host's; -1: ask at every statement
    std::optional<std::string> commandLine = {};
    bool stopsAtBreakpoints = false;

    // All below is for other programs that embed the host: the suite's own run whole macros.
    bool commandLineIsFirstArgument = false;
    bool preparesOnly = false;  // loads, finds and checks the procedure, and doesn't call it
    bool compilesQuietly = false;

    // The type of the result and those of the parameters that the procedure must have; empty: any.
    std::vector<ORX_DATATYPE> prototype = {};
    void** arguments = nullptr;       // as OrxCallProc takes them, or
    void* packedArguments = nullptr;  // one behind the other, as ArgumentPack takes them
    void* result = nullptr;           // of packed arguments

    ProcedureCache* cache = nullptr;
    void* clientValue = nullptr;  // the object that the procedure belongs to
};

// A run while its thread exists.
struct ThreadRunRecord {
    orxThread* thread = nullptr;
    std::string folder;  // of the macro, where the sources of its modules are looked for
    void* clientValue = nullptr;
    bool stopsAtBreakpoints = false;
    bool isErrorReported = false;  // the one that ends the run
};

// Runs macros, each on a thread of the engine. A run may start inside another one.
class MacroRuns {
public:
    explicit MacroRuns(EngineHost& engineHost) : host(engineHost) {}

    static constexpr std::size_t maximum = 5;
    ORX_ERROR RunMacro(MacroSource* macro, const RunRequest& request);
    void HaltAll();  // they end at their next statements

    std::size_t Depth() const { return active.size(); }
    orxThread* InnermostThread() const { return active.empty() ? nullptr : active.back()->thread; }
    // Of the run that the thread belongs to, also when it serves a dialog. Null: none of the host's.
    ThreadRunRecord* RecordOf(orxThread* thread) const;
    void ReportRunError(orxThread* thread);
    ORX_ERROR LastRunError() const { return lastError; }  // the number behind ORX_NOT_HANDLED

private:
    class Surrounding;

    ORX_ERROR RunOnThread(MacroSource& macro, const RunRequest& request, ORX_MODULE& loaded);
    ORX_ERROR LoadAndCall(MacroSource& macro, const RunRequest& request, ThreadRunRecord& run,
                          ORX_MODULE& loaded);
    ORX_ERROR FindProcedure(const std::string& path, const RunRequest& request, ProcedureCache& place);
    ORX_ERROR CallProcedure(const std::string& path, const RunRequest& request, ThreadRunRecord& run,
                            const ProcedureCache& place);
    ORX_ERROR CallWithArguments(const RunRequest& request, ThreadRunRecord& run, const ProcedureCache& place);
    ORX_ERROR Call(ThreadRunRecord& run, const ProcedureCache& place, void** arguments);
    void ReportEnd(const std::string& path, const RunRequest& request, ThreadRunRecord& run,
                   ORX_ERROR result);

    EngineHost& host;
    std::vector<ThreadRunRecord*> active;  // the innermost last
    ORX_ERROR lastError = 0;
};
