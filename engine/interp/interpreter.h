#pragma once

#include <atomic>
#include <cstring>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "core/errors/error.h"
#include "core/memory/layout.h"
#include "core/threads/rounding_guard.h"
#include "core/threads/short_lock.h"
#include "core/threads/thread_block.h"
#include "interp/code/prepared_code.h"
#include "interp/kept_values.h"

class orxInstance;
class ReentrantLock;
class orxThread;

// A temporary value of a statement, which is released when the next one begins. Objects that routines return
// are temporaries, as cells on the working stack have no references of their own.
struct Temporary {
    enum Kind : uint8_t {
        Object,   // drops the reference
        Variant,  // clears it
        String,   // frees an engine string
    };

    void* value;
    Kind kind;
    uint16_t classHandle = 0;
};

// The state of a Print, Write or Input statement between its calls. End is called when an error or a jump
// leaves the statement.
class PendingStatement {
public:
    virtual ~PendingStatement() = default;
    virtual void End(orxContext& context) = 0;
};

// The error handling of a procedure.
struct ErrorTrap {
    enum Mode : uint8_t { Raise, ResumeNext, GoTo };

    Mode mode = Raise;
    bool isActive = false;         // the handler is running
    bool resumesBehind = false;    // the error came after its statement had ended: Resume Next skips nothing
    uint16_t handler = 0;          // offset in the p-code
    uint16_t failedStatement = 0;  // the offset to which Resume goes
};

// A running procedure. Its variables are in the thread's evaluation stack, at `frame`.
struct Activation {
    uint8_t* frame = nullptr;
    PreparedCode* code = nullptr;
    const Instruction* statement = nullptr;  // the one that is running
    const Instruction* next = nullptr;       // where the procedure goes on when something else has ended
    uint8_t* moduleData = nullptr;
    void* object = nullptr;       // Me
    uint32_t firstTemporary = 0;  // earlier ones belong to the callers
    bool needsCleanUp = false;    // its end has more to do than to forget it
    bool enteredModule = false;   // called by the host or by another module
    ErrorTrap trap;
    std::unique_ptr<PendingStatement> pending;
    std::unique_ptr<std::string> outerCommandLine;  // the caller's, when this one got its own
    std::unique_ptr<ReentrantLock*[]> locks;        // of the variables that the caller passed

    int Line() const { return statement->a; }  // from the procedure's first one
    void EndPending(orxContext& context) {
        if (std::unique_ptr<PendingStatement> left = std::move(pending)) left->End(context);
    }
};

// Runs the procedures of one script thread. Errors are thrown, and caught in Interpret alone.
class Interpreter {
public:
    enum class ReturnMode { Normal, Unwinding };

    explicit Interpreter(orxThread& thread);
    ~Interpreter();
    Interpreter(const Interpreter&) = delete;

    // ---- For the thread that owns it

    // Enters a procedure that is called by the host or by another module. `stackTop` is the end of its
    // arguments. Returns its first instruction.
    const Instruction* Call(ModuleUse module, uint16_t procedure, void* object, uint8_t* stackTop);
    // Returns 0 when the outermost procedure has ended, or the reason why the run has stopped.
    int16_t Execute(int16_t resumeMode);
    // Leaves the running procedure. False: it was called by the host.
    bool ReturnFromProc(ReturnMode mode);

    uint8_t* StackStart() const { return stackStart; }
    int Depth() const { return int(activation - activations.get()); }
    uint16_t StatementOffset() const;
    ORX_ERROR SetStatementOffset(uint16_t offset);

    // Marks the run as working while this object exists, and a run that waits for it on the same thread as
    // still.
    class Work {
    public:
        explicit Work(Interpreter& run);
        ~Work();
        Work(const Work&) = delete;

    private:
        Interpreter& worker;
        Interpreter* const outer;
    };

    // The position of the run, for any thread. It is valid only while the run is still.
    template <typename Look>
    auto WithPlace(Look&& look) const {
        std::lock_guard guard(stackLock);
        return look(isStill.load(std::memory_order_acquire) || ThreadBlock::Current().run == this);
    }

    // ---- For KeptValues. The run's own thread asks these:

    bool HasInStatement(const KeptValue& value) const;     // now
    bool HasAfterStatement(const KeptValue& value) const;  // still, when the running statement has ended
    bool HasOnStack(const KeptValue& value, const uint8_t* top) const;  // whose top an instruction knows
    // Can be called by any thread:
    bool MayHave(const KeptValue& value) const;

    // ---- For instructions and the routines that they call

    void AddTemporary(Temporary::Kind kind, void* value, uint16_t classHandle = 0);

    // Calls code that may run other scripts or call the host, and raises the error that it has stored.
    template <typename Work>
    auto CallOut(Work&& work) {
        LeaveInterpreter();
        if constexpr (std::is_void_v<decltype(work())>) {
            work();
            EnterInterpreter();
        } else {
            auto result = work();
            EnterInterpreter();
            return result;
        }
    }

    // The same for routines of the host, which use the host's floating-point mode, and may use other
    // instances and threads. Their errors are raised by EndRoutine.
    template <typename Work>
    void CallHost(Work&& work) {
        LeaveInterpreter();
        if (rounding) rounding->ForHost();
        work();
        if (rounding) rounding->ForEngine();
        MakeCurrent();
        EnterInterpreter();
    }

    // Whether other threads may change shared variables.
    static bool HasOtherThreads() { return ThreadBlock::AreSeveral(); }

    // Calls the host's statement callback, and raises its result unless that is 0.
    void Yield(int16_t reason);

    // Raises OutOfStackSpace if the evaluation stack is too small for the procedure.
    void CheckStack(const PreparedCode& code, const uint8_t* stackTop) const {
        if (stackTop + code.stackNeed > stackEnd) throw orxError(Message::OutOfStackSpace);
    }
    // Enters the procedure that was prepared in the next activation.
    const Instruction* Begin(Activation& called, PreparedCode& code, uint8_t* stackTop);

    // ---- What the loop leaves to functions; each gives the next instruction

    const Instruction* BeginStatement(const Instruction* statement, bool hasBreakpoint);
    const Instruction* Leave(const Instruction* instruction);
    // Handles an error that a routine has stored, or a suspension of the thread.
    const Instruction* EndRoutine(const Instruction* call);
    // Raises an error of a computation, or of an Error statement. It is thrown unless the running procedure
    // has a handler for it.
    const Instruction* Raise(int16_t error);
    PreparedCode* PrepareCall(uint16_t procedure, const uint8_t* stackTop);
    // The instruction after the statement at an offset, or at the offset if the statement has ended.
    const Instruction* GoOnBehind(uint16_t statementOffset, bool hasEnded);

    orxThread& thread;
    orxInstance& instance;
    std::unique_ptr<Activation[]> activations;  // the first one is the host's
    Activation* activation;                     // of the running procedure
    uint8_t* stackStart;
    const uint8_t* stackEnd;
    uint32_t temporaryCount = 0;
    int32_t countdown = 0;                 // statements before the one at which the host may be asked
    int32_t routineCost = 0;               // what a built-in routine takes from them
    std::atomic<bool> attention{false};    // the next statement has more to do than to begin
    int16_t result = 0;                    // of a run that ends
    const Instruction* failed = nullptr;   // the instruction that an error has left
    uint16_t stoppedAs = ORX_THREAD_IDLE;  // the state of the thread after a run that has stopped early
    bool checksObjects = false;            // the host wants every object looked at before its use
    std::unique_ptr<ReentrantLock*[]> pendingLocks;  // for the next call
    KeptValues kept{*this};

private:
    int16_t Interpret(bool skipsStatement);
    int16_t DispatchError(const orxError& error);
    int16_t EnterHandler(Activation& target, const orxError& error, bool cameBehind);
    int16_t StopOrGoOn(const orxError& error, bool cameBehind);
    int16_t GoOn(bool hasEnded);
    bool SkipStatement(uint16_t statementOffset);
    void NoteError(const orxError& error);
    int16_t CallStatementCallback(int16_t reason);
    void AskHost(bool asksNow);
    void TakeCountdown();
    void ReleaseTemporaries();
    void Release(Temporary temporary);
    void DropResult();
    void InitialiseLocals();
    ORX_ERROR ReleaseLocals();
    void NoteReadAlone();
    void StandStill();
    void GoToWork();
    void LeaveInterpreter();
    void EnterInterpreter();
    void MakeCurrent();

    RoundingGuard* rounding = nullptr;  // while a run goes on
    std::vector<Temporary> temporaries;

    mutable ShortLock stackLock;      // of whoever looks at the stack while the run stands still
    std::atomic<bool> isStill{true};  // it calls other code, waits for an inner run, or has stopped
    bool hasReferences = false;       // to what it has read, but for what callers read while it was alone:
    std::vector<uint32_t> readAlone;

    int callOuts = 1;                // calls outside that are not over; 1: it doesn't work
    bool isSilent = false;           // the statement at which the run stopped asks nobody when it goes on
    bool betweenStatements = false;  // an error belongs to no statement
    bool stoppedBehind = false;      // the run stopped between two statements
    bool stoppedByStop = false;      // the macro's own statement
    int32_t requestedOffset = -1;    // the host wants the procedure to go on there
};

inline const Instruction* Interpreter::Begin(Activation& called, PreparedCode& code, uint8_t* stackTop) {
    constexpr int step = 16;  // may exceed the locals by the free space of a frame
    uint8_t* frame = stackTop + frameStart;
    for (int offset = 0; offset < code.localBytes; offset += step) std::memset(frame + offset, 0, step);
    called.frame = frame;
    called.code = &code;
    called.statement = code.beforeFirstStatement;
    called.firstTemporary = temporaryCount;
    called.needsCleanUp = code.releasesLocals || called.enteredModule;
    called.trap = {};
    if (pendingLocks) [[unlikely]] {
        called.locks = std::move(pendingLocks);
        called.needsCleanUp = true;
    }
    activation = &called;
    if (code.initialisesLocals) InitialiseLocals();
    return code.entry;
}
