/*
 * Runs a macro on an engine thread of its own: RunMacro sets the callbacks, RunOnThread creates
 * the thread and its record, LoadAndCall gets the module and the procedure, and CallProcedure
 * tells the host, calls and reports. An error code goes back up through the same methods. Runs
 * nest on the C++ stack, and `active` points to records in the frames of RunOnThread, so its size
 * is the depth.
 */
#include "runner/macro_runs.h"

#include <algorithm>

#include "runner/argument_pack.h"
#include "runner/engine_host.h"

static constexpr ORX_ERROR noMacro = -1;
static constexpr ORX_ERROR tooManyRuns = 1;
static constexpr ORX_ERROR cannotPack = -1;
static constexpr ORX_ERROR otherPrototype = -3008;

// Restores the callbacks and the state of the outer run when an inner one ends, or resets the engine after
// the outermost one.
class MacroRuns::Surrounding {
public:
    // Must be built before the run enters `active`: a first macro finds depth 0 and is the
    // outermost, one that it starts finds 1. The initializers follow the order of the members, so
    // `state` is the one from before this run.
    explicit Surrounding(EngineHost& engineHost)
        : host(engineHost), isOutermost(host.runs.Depth() == 0), state(host.GetRunState()) {
        orxInstance* instance = host.Instance();
        if (isOutermost) return;
        OrxGetUserIOCallBackEx(instance, &userIo, &userIoForm);
        OrxGetCallBackEx(instance, &statement, &interval, &statementForm);
    }
    ~Surrounding() {
        orxInstance* instance = host.Instance();
        if (isOutermost) {
            OrxReset(instance);
            host.EndOpenLine();
            if (!isIdleState(host.GetRunState())) BeIdle();
            return;
        }
        OrxSetUserIOCallBackEx(instance, userIo, userIoForm);
        OrxSetCallBackEx(instance, statement, interval, statementForm);
        host.SetRunState(state);
    }

private:
    // A called module may have failed to compile.
    void BeIdle() {
        host.SetRunState(host.errors.Messages().empty() ? RunState::editing : RunState::error);
        host.errors.ShowFirstFile();
    }

    EngineHost& host;
    bool isOutermost;
    RunState state;
    ORX_USERIO_CALLBACK_EX userIo = nullptr;
    ORX_STATEMENT_CALLBACK_EX statement = nullptr;
    int16_t userIoForm = 0, statementForm = 0, interval = 0;
};

ORX_ERROR MacroRuns::RunMacro(MacroSource* macro, const RunRequest& request) {
    if (!macro || !host.Instance()) return noMacro;
    if (active.size() == maximum) {
        host.PrintLine(ConsoleText::error, "Too many threads\r\n");
        return tooManyRuns;
    }
    // Stays 0 unless this run loads the module itself, so a module that was there before isn't
    // unloaded. The inner block ends first: the callbacks are back, or the engine is reset, before
    // the module goes.
    ORX_MODULE loaded = 0;
    ORX_ERROR result;
    {
        Surrounding surrounding(host);
        OrxSetUserIOCallBackEx(host.Instance(), EngineHost::UserIoCallback, 1);
        host.debugger.SetStatementCallback(request.callbackInterval);
        result = RunOnThread(*macro, request, loaded);
    }
    if (loaded) host.modules.UnloadRunModule(loaded);
    return result;
}

ORX_ERROR MacroRuns::RunOnThread(MacroSource& macro, const RunRequest& request, ORX_MODULE& loaded) {
    ThreadRunRecord run;
    run.stopsAtBreakpoints = request.stopsAtBreakpoints;
    run.clientValue = request.clientValue;
    if (ORX_ERROR error = OrxCreateThreadEx(host.Instance(), &run.thread, host.GetThreadLongCount())) {
        host.Printf(ConsoleText::error, "OrxCreateThread failed: %d\r\n", error);
        return error;
    }
    OrxSetHwndParent(run.thread, host.GetParentWindowHandle());
    // From here the run counts in Depth(), also while it compiles and loads, so the outermost
    // macro is at depth 1 in CallProcedure. The pointer is to a local, so it has to be popped
    // before this method returns.
    active.push_back(&run);
    ORX_ERROR result = LoadAndCall(macro, request, run, loaded);
    host.breakpoints.EndTemporaryStop(active.size());
    OrxKillThread(run.thread);  // before the record goes, as destructors of the macro's objects may run
    active.pop_back();
    host.calls.Forget();
    host.RefreshVariables();
    return result;
}

// The macro's editor may be closed whenever events are handled, so `macro` isn't used after the loading.
ORX_ERROR MacroRuns::LoadAndCall(MacroSource& macro, const RunRequest& request, ThreadRunRecord& run,
                                 ORX_MODULE& loaded) {
    ProcedureCache place;
    // A valid cache spares compiling and loading, and `loaded` stays 0. The work is done on a
    // copy, which is written back only when the procedure is found, fits and is about to be
    // called.
    const bool isKnown = request.cache && request.cache->valid;
    if (isKnown) {
        place = *request.cache;
    } else {
        bool fresh = false;
        ORX_ERROR error = host.modules.LoadMacroModule(macro, request.compilesQuietly, place.module, fresh);
        if (fresh) loaded = place.module;
        if (error) return error;
    }
    const std::string path = host.files.PathOf(macro);  // after saving, which may change it
    run.folder = folderOf(path);
    host.errors.ClearErrorList();
    host.SetRunState(request.state);
    host.files.ChangeToFileDirectory(path);
    host.StatusPrintf("%s", "");
    // A refusal returns as a halt, but without the message of ReportEnd, which only CallProcedure
    // calls.
    if (!request.preparesOnly && !host.MayRun()) return ORX_HALTED;
    if (ORX_ERROR error = FindProcedure(path, request, place)) return error;
    if (request.preparesOnly) return 0;
    if (request.cache) *request.cache = place;
    return CallProcedure(path, request, run, place);
}

// The first type is that of the result, then one for each parameter: a count of 2 gives 3 types. A
// count of 40 would give the 37 that the array holds. An error gives an empty list, which no
// prototype that a request demands can equal.
static std::vector<ORX_DATATYPE> prototypeOf(orxInstance* instance, const ProcedureCache& place) {
    ORX_DATATYPE types[37];
    int16_t count = OrxGetProcPrototype(instance, place.module, place.procedure, types, std::size(types));
    if (count < 0) return {};
    return {types, types + std::min<std::size_t>(std::size_t(count) + 1, std::size(types))};
}

ORX_ERROR MacroRuns::FindProcedure(const std::string& path, const RunRequest& request,
                                   ProcedureCache& place) {
    const char* name = request.procedure.c_str();
    if (!place.valid) {
        ORX_ERROR error = OrxFindProc(host.Instance(), place.module, name, &place.procedure);
        if (error) {
            // The name is compared by case with the default, MAIN: a request for another
            // procedure, or for "Main", gets just the status text.
            if (request.procedure == RunRequest().procedure)
                host.Printf(ConsoleText::error, "%s has no Sub Main, where a run begins.\r\n",
                            host.ShownName(path).c_str());
            host.StatusPrintf("Error locating procedure %s in %s - %d", name, path.c_str(), error);
            return error;
        }
        place.valid = true;
    }
    bool fits = request.prototype.empty() || request.prototype == prototypeOf(host.Instance(), place);
    return fits ? ORX_ERROR{0} : otherPrototype;
}

ORX_ERROR MacroRuns::CallProcedure(const std::string& path, const RunRequest& request, ThreadRunRecord& run,
                                   const ProcedureCache& place) {
    if (!run.clientValue) run.clientValue = host.GetRunClientData(path);
    host.UpdateUI();
    HostNotice before{
        .event = HostEvent::beforeCall, .text = path, .procedure = request.procedure, .thread = run.thread};
    // A true answer cancels the call: the run ends with 0, as if it had succeeded, and neither the
    // notice after the call nor a report follows.
    if (host.Notify(before)) return 0;
    host.BeforeEngineCall();
    if (Depth() == 1) host.BeforeRun(path);
    ORX_ERROR result = CallWithArguments(request, run, place);
    host.AfterEngineCall();
    HostNotice after{
        .event = HostEvent::afterCall, .text = path, .procedure = request.procedure, .thread = run.thread};
    host.Notify(after);
    ReportEnd(path, request, run, result);
    return result;
}

ORX_ERROR MacroRuns::CallWithArguments(const RunRequest& request, ThreadRunRecord& run,
                                       const ProcedureCache& place) {
    void** arguments = request.arguments;
    const char* commandLine = request.commandLine ? request.commandLine->c_str() : nullptr;
    // The first argument is taken off as the command line: of {line, a, b} the procedure gets a
    // and b. Only the local pointer moves, and an explicit command line leaves the array whole.
    if (request.commandLineIsFirstArgument && !commandLine && arguments)
        commandLine = static_cast<const char*>(*arguments++);
    if (commandLine) OrxSetCommandLine(run.thread, commandLine);
    if (!request.packedArguments) return Call(run, place, arguments);

    // Packed arguments take precedence over `arguments`. The pack must outlive the call, which
    // uses its pointers, and the result is stored only after a call that succeeded.
    ArgumentPack pack(run.thread, prototypeOf(host.Instance(), place), request.packedArguments);
    if (!pack.IsComplete()) return cannotPack;
    ORX_ERROR result = Call(run, place, pack.Pointers());
    if (result == 0) pack.StoreResult(request.result);
    return result;
}

ORX_ERROR MacroRuns::Call(ThreadRunRecord& run, const ProcedureCache& place, void** arguments) {
    ORX_ERROR result =
        OrxCallProcObject(run.thread, place.module, place.procedure, arguments, run.clientValue);
    while (result == ORX_INTERRUPTED) result = OrxResumeThread(run.thread, ORX_RESUME_SILENT);
    return result;
}

// A halt is reported even if an error was shown before; otherwise an error already shown isn't
// repeated. The details of a run error are read from the thread, so this has to happen before
// RunOnThread kills it.
void MacroRuns::ReportEnd(const std::string& path, const RunRequest& request, ThreadRunRecord& run,
                          ORX_ERROR result) {
    if (result == ORX_HALTED) {
        host.Printf(ConsoleText::progress, "Stopped Executing %s in %s\r\n", request.procedure.c_str(),
                    path.c_str());
    } else if (run.isErrorReported) {
        return;
    } else if (result == ORX_NOT_HANDLED) {
        ReportRunError(run.thread);
    } else if (result) {
        host.Printf(ConsoleText::error, "OrxRun failed: (%d) - %s\r\n", result,
                    host.InstanceErrorText(result).c_str());
    }
}

void MacroRuns::ReportRunError(orxThread* thread) {
    host.calls.ShowNearestCall(thread);
    ORX_ERROR_INFO info{};
    if (ORX_ERROR failure = OrxGetErrorInfo(thread, &info, sizeof info)) {
        host.Printf(ConsoleText::error, "Run Error: OrxGetErrorInfo returned %d\r\n", failure);
        return;
    }
    lastError = info.error;
    char module[141] = "", procedure[141] = "<unknown procedure>";
    OrxGetModuleName(host.Instance(), info.module, module);
    OrxGetProcName(host.Instance(), info.module, info.procedure, procedure);
    std::string source = host.ShownName(host.calls.SourceOf(thread, info.module));
    std::string prefix = *module ? replaceExtension(fileNameOf(source), "") + '!' : "";
    ORX_CALLFRAME_INFO call{};
    const bool isInCall = host.calls.GetCallFrame(thread, 1, call) == 0 && call.moduleHandle == info.module &&
                          call.procedureIndex == info.procedure;
    // The place in an included file counts only when frame 1 is the very procedure of the error.
    // Its file keeps the extension in the prefix, such as `rates.inc!`, while a module's source
    // loses it.
    const auto included = isInCall ? host.calls.IncludedPlace(thread, call) : std::nullopt;
    if (included) prefix = fileNameOf(included->file) + '!';
    const int line = included ? included->line : info.line;
    host.Printf(ConsoleText::error, "%s%s(%d) - R%d \"%s\"\r\n", prefix.c_str(), procedure, line, info.error,
                info.text ? info.text.Get() : "");
}

// A dialog's thread has no record of its own, so the owners are followed up to a thread without
// one, and that is looked up.
ThreadRunRecord* MacroRuns::RecordOf(orxThread* thread) const {
    ORX_THREAD_INFO info{};
    while (OrxGetThreadInfo(thread, &info, sizeof info) == 0 && info.dialogOwner) thread = info.dialogOwner;
    auto run = std::ranges::find(active, thread, &ThreadRunRecord::thread);
    return run == active.end() ? nullptr : *run;
}

void MacroRuns::HaltAll() {
    for (ThreadRunRecord* run : active) OrxThreadHalt(run->thread);
}
