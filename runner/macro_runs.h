#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "runner/macro_source.h"
#include "runner/run_request.h"

class EngineHost;

// What the host knows of a run while its thread lives.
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
