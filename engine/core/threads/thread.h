#pragma once

#include <atomic>
#include <memory>
#include <string>
#include <vector>

#include "core/errors/error_sink.h"
#include "core/host/handle_object.h"
#include "core/instance/context.h"
#include "core/threads/lock.h"
#include "core/values/random.h"

class ActiveDialog;
class Interpreter;
class Module;
class ModuleUse;

// A line of execution of macros. It runs on the thread of the operating system that calls it, and gives
// control back by returning.
class orxThread final : public HandleObject, public ErrorSink, public orxContext {
public:
    static constexpr int instanceLong = -1;
    static constexpr int hostLong = -2;
    static constexpr int hostDataLong = -3;
    static constexpr int16_t haltPriority = 0x7f00;

    enum SuspendState : uint16_t { Resuming = 1, Suspended = 2 };

    // Throws the error that prevents it.
    static orxThread* Create(orxInstance& instance, int32_t hostLongs);
    // BadThread for what is no thread, and ActiveThread for one that is running.
    static ORX_ERROR Kill(orxThread* thread);
    static bool IsValid(const orxThread* thread);

    // ---- Running

    ORX_ERROR CallProc(ORX_MODULE module, uint16_t procedure, void** arguments, void* object);
    // Loads a module, runs its MAIN and unloads it. An object runs the module of its class.
    ORX_ERROR RunModuleMain(const char* file, const char* text, void* object);
    ORX_ERROR Resume(int16_t mode);
    ORX_ERROR Halt();

    // ---- For routines that a macro called

    // The run call returns `reason`; resuming calls the routine again.
    ORX_ERROR Suspend(ORX_ERROR reason = ORX_INTERRUPTED);
    ORX_ERROR PushSuspendData(void* data, ORX_SUSPEND_RELEASE release);
    ORX_ERROR PopSuspendData(void*& data);

    // ---- orxContext and ErrorSink

    orxInstance* Instance() override { return &instance; }
    orxThread* Thread() override { return this; }
    orxHeap& Heap() override;
    ErrorSink& Errors() override { return *this; }
    void Lock() override { lock.Enter(); }
    void Unlock() override { lock.Leave(); }
    ORX_ERROR GetStatementOffset(uint16_t& offset) override;
    ORX_ERROR SetStatementOffset(uint16_t offset) override;
    ORX_ERROR GetObjectData(void*& data) override;
    ORX_ERROR GetModule(ORX_MODULE& module) override;
    ORX_ERROR GetClassOfMe(ORX_DATATYPE& type) override;
    ORX_ERROR GetClassName(const char*& name) override;
    void RaiseStoredError() override;  // throws it into the macro
    // True when a running statement may still use the object through a reference that isn't counted. The
    // reference that was to be released then lasts until that statement has ended.
    bool KeepsObject(void* object, uint16_t classHandle);

    orxInstance& instance;
    const std::unique_ptr<Interpreter> interpreter;
    orxThread* next = nullptr;  // an older one of the instance
    std::atomic<uint16_t> state{ORX_THREAD_IDLE};
    std::atomic<bool> haltRequested{false};
    bool hasSentKeys = false;  // some may still wait for the run's next window
    ORX_WINDOW parentWindow = 0;

    // While it waits for a dialog of its macro
    ActiveDialog* shownDialog = nullptr;
    ORX_WINDOW dialogWindow = 0;
    orxThread* dialogFunction = nullptr;  // which runs the dialog's function
    // While it runs the function of a dialog
    orxThread* dialogOwner = nullptr;  // which waits for that dialog
    ActiveDialog* ServedDialog() const { return dialogOwner ? dialogOwner->shownDialog : nullptr; }
    void ServeDialogOf(orxThread* owner);  // null: no more

    std::string commandLine;                // what Command gives
    uint16_t classOfMe = 0;                 // while a method of a class runs
    ORX_MODULE dataModule = ORX_NO_MODULE;  // whose variables an object is asked for
    Random random;
    std::vector<std::string> listedNames;  // what Dir gives next, the last one first

    uint16_t suspendState = 0;
    ORX_ERROR suspendReason = 0;
    int16_t resumeMode = 0;
    ORX_THREADSTATE_CALLBACK stateCallback = nullptr;
    void* stateCallbackData = nullptr;

    // The last error that ended a run or reached an error handler: Err, Erl and Error$.
    struct ErrorState {
        ORX_MODULE module = 0;
        uint16_t procedure = 0;
        uint16_t line = 0;
        int16_t code = 0;
        char text[1024] = {};  // empty: the standard one
    };
    ErrorState error;
    ErrorState errorAfterStop;  // what the macro finds when the host lets it go on
    void NotePosition();
    ORX_THREAD_INFO Position();  // of a run at work on another thread, the last one that is known
    void ForgetError();          // a handler is over

protected:
    void RaiseCode(int16_t code, int16_t flag) override;
    void RaiseText(int16_t code, const char* text) override;
    void ErrorStored() override;

private:
    // A host's variable that lies outside script memory, with the copy that the macro works on.
    struct HostVariable {
        void* host;  // null: the result is dropped
        void* copy;
        uint16_t size;
        bool isObject;  // a pointer of the host's width
    };
    struct SuspendData {
        void* data;
        ORX_SUSPEND_RELEASE release;
    };

    orxThread(orxInstance& instance, int32_t hostLongs);
    ~orxThread() override;

    ModuleUse UseModule(ORX_MODULE handle);  // throws InvalidModuleHandle when it isn't loaded
    void UnloadRunModule();
    bool Claim();         // false: it has a run already
    bool ClaimStopped();  // false: it has no run that waits to go on
    ORX_ERROR Call(ModuleUse module, uint16_t procedure, void** arguments, void* object);
    ORX_ERROR Run(int16_t mode);
    ORX_ERROR GoOn(int16_t mode);
    void Unwind();
    void EndRun();
    void ReleaseClaim();  // the last thing that a run does
    void BeIdle();
    ORX_ERROR ReleaseSuspendData();

    uint8_t* PushArguments(const Module& module, uint16_t procedure, void** arguments);
    uint8_t* PushResultPlace(uint8_t* stackTop);
    void ClearResult();
    void TakeResult();
    void* ScriptStorage(void* host, ORX_DATATYPE type, const Module& module);
    void FetchHostVariables();
    void StoreHostVariables();
    void ForgetHostVariables();

    ORX_THREAD_INFO lastPosition{};        // where the last run ended
    ORX_MODULE runModule = ORX_NO_MODULE;  // goes when the run that loaded it has ended
    uint32_t magic;
    ReentrantLock lock;
    std::vector<SuspendData> suspendData;
    std::vector<HostVariable> hostVariables;
    ORX_DATATYPE resultType = ORX_DATATYPE_VOID;
    void* resultStorage = nullptr;
};
