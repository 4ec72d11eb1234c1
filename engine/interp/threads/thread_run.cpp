/*
 * Takes a run from the host's call to its end, with stops, suspensions and halts between. CallProc
 * and RunModuleMain claim the idle thread, Call pushes the arguments, and Run lets the interpreter
 * work. ReleaseClaim then makes the thread idle, or leaves it stopped for Resume or Halt if
 * procedures remain. `state` decides who may touch the run: whoever changes it to running owns the
 * thread until setting it back. Copies of host variables last for the whole run and are exchanged
 * at each stop.
 */
#include <cstring>
#include <optional>
#include <utility>

#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/host/windows.h"
#include "core/instance/current_guard.h"
#include "core/memory/script_memory.h"
#include "core/threads/thread.h"
#include "core/values/object_reference.h"
#include "core/values/variant.h"
#include "interp/interpreter.h"
#include "interp/modules/module.h"
#include "interp/modules/module_manager.h"
#include "platform/threads.h"

// Variables in script memory are used in place, and others are copied. A missing one gets a temporary place.
void* orxThread::ScriptStorage(void* host, ORX_DATATYPE type, const Module& module) {
    if (ScriptMemory::Get().Owns(host)) return host;
    bool isObject = isObjectType(type);
    uint16_t size = module.ValueSize(type);
    // At least one byte is asked for, so that a value of size 0 gets a place of its own too.
    void* copy = Heap().Alloc(std::max<size_t>(size, 1));
    if (!copy) throw orxError(Message::OutOfMemory);
    // An entry without a host marks the temporary place of a result that the host doesn't want.
    // Fetching and storing pass over it.
    hostVariables.push_back({host, copy, size, isObject});
    return copy;
}

void orxThread::FetchHostVariables() {
    // Done before the start and before each resumption, so a value that the host changed during a
    // stop reaches the macro. Objects are converted, as script memory holds addresses in its own
    // form.
    for (const HostVariable& variable : hostVariables) {
        if (!variable.host) continue;
        if (variable.isObject)
            writeAddress(variable.copy, *static_cast<void**>(variable.host));
        else
            std::memcpy(variable.copy, variable.host, variable.size);
    }
}

void orxThread::StoreHostVariables() {
    // Done after each stop too, not only at the end, so the host sees the current values while the
    // run waits.
    for (const HostVariable& variable : hostVariables) {
        if (!variable.host) continue;
        if (variable.isObject)
            *static_cast<void**>(variable.host) = readAddress(variable.copy);
        else
            std::memcpy(variable.host, variable.copy, variable.size);
    }
}

void orxThread::ForgetHostVariables() {
    for (const HostVariable& variable : hostVariables) {
        // Only a result can lack a host, as PushArguments refuses missing arguments. Nobody will
        // take this value, so it is released before its memory.
        if (!variable.host) ClearResult();
        orxHeap::Free(variable.copy);
    }
    hostVariables.clear();
}

// Pushes the place of the result, as a call in a macro does.
uint8_t* orxThread::PushResultPlace(uint8_t* top) {
    // Numbers are returned on the stack itself, in one cell or two, which start as zero. For other
    // types the cell has the address where the procedure writes its result.
    switch (typeCodeOf(resultType)) {
        case TypeCode::Void: return top;
        case TypeCode::Integer:
        case TypeCode::Long:
        case TypeCode::Single: writeAt<uint32_t>(top, 0); return top + cellSize;
        case TypeCode::Double:
        case TypeCode::Currency:
        case TypeCode::Date: writeAt<uint64_t>(top, 0); return top + 2 * cellSize;
        default: writeAddress(top, resultStorage); return top + cellSize;
    }
}

// `arguments` may be null for a procedure without parameters.
uint8_t* orxThread::PushArguments(const Module& module, uint16_t procedure, void** arguments) {
    const ModuleProcedure& called = module.procedures[procedure];
    resultType = module.TypeForHost(called.resultType);
    // The first pointer is for the result, even if the procedure has none, so the parameters begin
    // at `arguments[1]`. A number may do without a place, and TakeResult then drops it.
    resultStorage = arguments && resultType != ORX_DATATYPE_VOID ? arguments[0] : nullptr;
    if (resultType != ORX_DATATYPE_VOID && !isNumericType(typeCodeOf(resultType)))
        resultStorage = ScriptStorage(resultStorage, resultType, module);
    uint8_t* top = PushResultPlace(interpreter->StackStart());
    // The last argument is pushed first: with two parameters, `arguments[2]` goes below
    // `arguments[1]`, and each takes its type from one index lower.
    for (size_t i = called.parameterTypes.size(); i > 0; i--, top += cellSize) {
        if (!arguments || !arguments[i]) throw orxError(Message::IllegalFunctionCall);
        writeAddress(top, ScriptStorage(arguments[i], called.parameterTypes[i - 1], module));
    }
    // The copies have to be filled before ClearResult, which releases the former result through
    // the copy. In the other order the host's old String or object would never be released.
    FetchHostVariables();
    ClearResult();
    return top;
}

void orxThread::TakeResult() {
    if (!resultStorage) return;
    const uint8_t* place = interpreter->StackStart();
    switch (typeCodeOf(resultType)) {
        // Only the two bytes of an Integer are written, as the host's variable is smaller than the
        // cell.
        case TypeCode::Integer: std::memcpy(resultStorage, place, 2); break;
        case TypeCode::Long:
        case TypeCode::Single: std::memcpy(resultStorage, place, 4); break;
        case TypeCode::Double:
        case TypeCode::Currency:
        case TypeCode::Date: std::memcpy(resultStorage, place, 8); break;
        default: break;  // was written in place
    }
}

ModuleUse orxThread::UseModule(ORX_MODULE handle) {
    // The use is counted before the lock is released, so the module can't be unloaded between
    // finding and using it.
    LockGuard guard(instance.moduleLock);
    Module* module = findModule(instance, handle);
    if (!module) throw orxError(Message::InvalidModuleHandle);
    return ModuleUse(*module);
}

ORX_ERROR orxThread::CallProc(ORX_MODULE moduleHandle, uint16_t procedure, void** arguments, void* object) {
    if (!Claim()) return Message::ThreadIsBusy;
    std::optional<ModuleUse> module;
    ORX_ERROR error = resultOf([&] {
        module.emplace(UseModule(moduleHandle));
        return 0;
    });
    if (!error) return Call(std::move(*module), procedure, arguments, object);
    // Gives back the claim, as Call, which would do it, isn't reached.
    BeIdle();
    return error;
}

bool orxThread::Claim() {
    uint16_t idle = ORX_THREAD_IDLE;
    // Test and change are one step, so of two threads that call at once just one gets the run.
    return state.compare_exchange_strong(idle, ORX_THREAD_RUNNING);
}

// Another thread that waits for the end of the run may delete this object from here on.
void orxThread::BeIdle() {
    // The module goes while the state still keeps others out. The state is changed last, when
    // everything is ready for the next run.
    UnloadRunModule();
    LockGuard guard(lock);
    haltRequested = false;  // a late request doesn't apply to the next run
    if (Error().code == ORX_HALTED) TakeError();
    state = ORX_THREAD_IDLE;
}

ORX_ERROR orxThread::Call(ModuleUse module, uint16_t procedure, void** arguments, void* object) {
    ORX_ERROR result = 0;
    {
        // The block ends these guards before ReleaseClaim, after which another thread may already
        // use the interpreter.
        CurrentGuard current(instance, this);
        Interpreter::Work work(*interpreter);
        suspendState = 0;
        result = resultOf([&]() -> ORX_ERROR {
            // Takes over the use, so that it ends here if a check fails or an argument is missing.
            // Otherwise the interpreter gets it.
            ModuleUse used = std::move(module);
            if (procedure >= used->procedures.size()) return Message::ProcedureNotFound;
            uint8_t* top = PushArguments(*used, procedure, arguments);
            const Instruction* entry = interpreter->Call(std::move(used), procedure, object, top);
            interpreter->activation->next = entry;
            return 0;
        });
        // The depth, not the result, tells whether the procedure was entered, as creating its
        // variables may fail after that. Then Run has to deal with the error. Before that point
        // only the copies need to be freed.
        if (interpreter->Depth() > 0) {
            if (result) SetError(result);  // an error of creating the variables belongs to the procedure
            result = Run(ORX_RESUME_CONTINUE);
        } else {
            ForgetHostVariables();
        }
    }
    ReleaseClaim();
    return result;
}

// Releases the host's former result before the run.
void orxThread::ClearResult() {
    TypeCode type = typeCodeOf(resultType);
    if (type == TypeCode::String) OrxFreeDescr(static_cast<ORX_DESCR*>(resultStorage));
    if (type == TypeCode::Variant) clearVariant(*this, *static_cast<ORX_VARIANT*>(resultStorage));
    if (!isObjectType(type)) return;
    void* object = readAddress(resultStorage);
    // Set to null before the release, so that code run by it doesn't meet the old object here.
    writeAddress(resultStorage, nullptr);
    if (object) callClassDecRef(*this, object, typeHandleOf(resultType));
}

ORX_ERROR orxThread::Run(int16_t mode) {
    if (suspendState & Suspended) {
        // Removes the mark of the former suspension, so that the test after Execute finds only a
        // new one.
        suspendState = Resuming;
    }
    ORX_ERROR result = interpreter->Execute(mode);
    if (result == ORX_HALTED) {
        Unwind();
        // The keys of SendKeys aren't typed any more after a halt.
        if (const ORX_WINDOWS* windows = loadedWindows(instance)) windows->stopKeys();
    }
    // Also after an error or a halt, so the host gets what the macro has written so far.
    StoreHostVariables();
    if (result == 0) TakeResult();
    // After any other result the procedures and copies are kept, as the host may resume the run.
    if (result == 0 || result == ORX_HALTED)
        EndRun();
    else if (suspendState & Suspended)
        result = suspendReason;
    return result;
}

void orxThread::Unwind() {
    while (interpreter->ReturnFromProc(Interpreter::ReturnMode::Unwinding)) {
    }
}

void orxThread::EndRun() {
    // The mark is taken back in any case, so that the next run doesn't begin with it.
    const ORX_WINDOWS* windows = std::exchange(hasSentKeys, false) ? loadedWindows(instance) : nullptr;
    if (windows) windows->playKeys(nullptr, 0, nullptr);
    ForgetHostVariables();
    commandLine.clear();
    listedNames.clear();
    suspendState = 0;
}

// Another thread may halt or resume the run from here on.
void orxThread::ReleaseClaim() {
    if (interpreter->Depth() == 0)
        BeIdle();
    else
        state = interpreter->stoppedAs ? interpreter->stoppedAs : uint16_t{ORX_THREAD_STOPPED};
}

// If another thread is running the module, that unloads it.
void orxThread::UnloadRunModule() {
    if (runModule == ORX_NO_MODULE) return;
    LoadGuard guard(instance);
    // The handle is forgotten at once, so the module is unloaded a single time. Runs started by
    // CallProc have none and return above.
    Module* module = findModule(instance, std::exchange(runModule, ORX_NO_MODULE));
    if (module) unloadModule(instance, *module);
}

ORX_ERROR orxThread::RunModuleMain(const char* file, const char* text, void* object) {
    if (!Claim())
        return Message::ThreadIsBusy;  // before the module is loaded, so that a halt applies to this run
    std::optional<ModuleUse> module;   // other threads may end a run of the same module
    uint16_t main = 0;
    ORX_ERROR error = resultOf([&]() -> ORX_ERROR {
        // Held until the module is in use, so that no other thread unloads it right after loading.
        LoadGuard guard(instance);
        // The handle goes straight into `runModule`, so BeIdle also unloads the module if a later
        // step fails.
        if (ORX_ERROR failure = OrxLoad(&instance, file, &runModule)) return failure;
        module.emplace(UseModule(runModule));
        if ((*module)->IsClassModule() != (object != nullptr))
            return object ? Message::ModuleNeedsNoObject : Message::ModuleNeedsObject;
        return OrxFindProc(&instance, runModule, "MAIN", &main);
    });
    if (error) {
        // This use has to end first, as BeIdle unloads the module and a use would hold that up.
        module.reset();
        BeIdle();
        return error;
    }
    commandLine = text ? text : "";
    // Without arguments, a MAIN that has parameters ends with IllegalFunctionCall, and a result is
    // dropped.
    return Call(std::move(*module), main, nullptr, object);
}

bool orxThread::ClaimStopped() {
    LockGuard guard(lock);  // another thread may be halting it
    if (state != ORX_THREAD_STOPPED && state != ORX_THREAD_SUSPENDED) return false;
    // The exchange gives the former state. After a stop the error is replaced by `errorAfterStop`,
    // while a suspended run keeps its error as it is.
    if (state.exchange(ORX_THREAD_RUNNING) == ORX_THREAD_STOPPED) error = errorAfterStop;
    return true;
}

ORX_ERROR orxThread::Resume(int16_t mode) {
    if (mode < ORX_RESUME_CONTINUE || mode > ORX_RESUME_SILENT) return Message::IllegalFunctionCall;
    if (!ClaimStopped()) return Message::ResumeWithoutError;
    ORX_ERROR result = 0;
    {
        CurrentGuard current(instance, this);
        Interpreter::Work work(*interpreter);
        result = GoOn(mode);
    }
    ReleaseClaim();
    return result;
}

ORX_ERROR orxThread::GoOn(int16_t mode) {
    // Keeps the mode that the host asked for, before it is changed for this thread.
    resumeMode = mode;
    // Skips a statement of the dialog's function, not the one that shows the dialog.
    if (dialogFunction && mode == ORX_RESUME_NEXT_STATEMENT) mode = ORX_RESUME_SILENT;
    // A call that is skipped doesn't use its kept state again.
    if (suspendState & Suspended && mode == ORX_RESUME_NEXT_STATEMENT) {
        if (ORX_ERROR refusal = ReleaseSuspendData()) {
            // ReleaseClaim then sets the thread back to suspended, so the host can try again
            // later.
            interpreter->stoppedAs = ORX_THREAD_SUSPENDED;
            return refusal;
        }
        suspendState = 0;
    }
    FetchHostVariables();
    return Run(mode);
}

ORX_ERROR orxThread::Halt() {
    // Held to the end, so that ClaimStopped can't resume the run while it is being unwound. BeIdle
    // takes the same lock again, so it has to allow that.
    LockGuard guard(lock);
    switch (state) {
        case ORX_THREAD_IDLE: return 0;
        case ORX_THREAD_RUNNING: {
            // The halt applies even if a callback returns 0.
            haltRequested = true;
            StoredError halt;
            halt.code = ORX_HALTED;
            halt.priority = haltPriority;
            ORX_ERROR refusal = SetErrorInfo(std::move(halt));
            platform::synchroniseThreads();  // as the run may be reading `attention` at this moment
            interpreter->attention = true;
            return refusal;
        }
        default: break;
    }
    {
        CurrentGuard current(instance, this);
        Interpreter::Work work(*interpreter);
        // A refusal leaves the run as it was, still suspended and able to be resumed.
        if (ORX_ERROR refusal = ReleaseSuspendData()) return refusal;
        // Comes before EndRun, which frees the copies that arguments of these procedures point to.
        Unwind();
        EndRun();
    }
    BeIdle();
    return 0;
}
