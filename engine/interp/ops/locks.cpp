/*
 * Finds the locks that guard shared variables and takes them for the current statement. A selector
 * from the instruction is turned into a lock by selectedLock, with null meaning that there is
 * nothing to lock. Locks are taken and released through the ThreadBlock of the current thread,
 * either by separate lock and unlock instructions or by the scope of a StatementLock. makeLockList
 * prepares the parameter locks that a called procedure selects by number.
 */
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread_block.h"
#include "interp/interpreter.h"
#include "interp/ops/routines.h"
#include "interp/ops/statement_lock.h"

// The length of each lock list. Selectors below it are also the numbers of parameters.
static constexpr uint16_t locksInList = 32;

// A module's data begins with its lock.
static ReentrantLock* moduleDataLock(const Activation& activation) {
    return activation.moduleData ? readAddress<ReentrantLock>(activation.moduleData) : nullptr;
}

// The two named selectors are tested first, and other values index the parameter list. Callers
// have to expect null, for instance for a parameter without a lock.
ReentrantLock* selectedLock(const Interpreter& interpreter, uint16_t selector) {
    const Activation& running = *interpreter.activation;
    if (selector == uint16_t(LockSelector::ModuleData)) return moduleDataLock(running);
    if (selector == uint16_t(LockSelector::Globals)) return &interpreter.instance.globalsLock;
    return selector < locksInList && running.locks ? running.locks[selector] : nullptr;
}

// The same lock can appear twice, for example when a global variable was passed as a parameter.
std::vector<ReentrantLock*> knownLocks(const Interpreter& interpreter) {
    std::vector<ReentrantLock*> known{&interpreter.instance.globalsLock};
    const Activation& running = *interpreter.activation;
    if (ReentrantLock* lock = moduleDataLock(running)) known.push_back(lock);
    for (uint16_t parameter = 0; running.locks && parameter < locksInList; parameter++)
        if (ReentrantLock* lock = running.locks[parameter]) known.push_back(lock);
    return known;
}

StatementLock::StatementLock(Interpreter& interpreter, uint16_t selector)
    : lock(selectedLock(interpreter, selector)) {
    if (lock) ThreadBlock::Current().TakeStatementLocks(lock);
}

StatementLock::~StatementLock() {
    // The release names no lock, so it is skipped when the constructor took none.
    if (lock) ThreadBlock::Current().ReleaseStatementLocks();
}

// Without another thread, no locks are needed.
static bool needsLocks() {
    return Interpreter::HasOtherThreads();
}

template <LockSelector selector>
static void lockShared(Stack& stack) {
    if (!needsLocks()) return;
    ReentrantLock* lock = selectedLock(stack.interpreter, uint16_t(selector));
    if (lock) ThreadBlock::Current().TakeStatementLocks(lock);
}

static void lockParameter(Stack& stack) {
    // Larger numbers are turned away here, because selectedLock could take one for a named
    // selector.
    if (stack.Word() >= locksInList || !needsLocks()) return;
    ReentrantLock* lock = selectedLock(stack.interpreter, stack.Word());
    if (lock) ThreadBlock::Current().TakeStatementLocks(lock);
}

static void lockTwo(Stack& stack) {
    if (!needsLocks()) return;
    ReentrantLock* first = selectedLock(stack.interpreter, stack.Byte(0));
    ReentrantLock* second = selectedLock(stack.interpreter, stack.Byte(1));
    // Moves a single lock to the front: null and a lock become the lock and null. Only second may
    // be null in the call.
    if (!first) std::swap(first, second);
    if (first) ThreadBlock::Current().TakeStatementLocks(first, second);
}

static void unlock(Stack&) {
    // Doesn't ask needsLocks: if the other threads have ended since the lock was taken, it still
    // has to be released.
    ThreadBlock::Current().ReleaseStatementLocks();
}

// The locks of the parameters' variables for the called procedure, by the numbers of the parameters.
static void makeLockList(Stack& stack) {
    std::unique_ptr<ReentrantLock*[]> list;
    uint16_t parameter = 0;
    for (uint8_t selector : lockSelectors(stack.operands)) {
        // Selectors are looked up in the caller's activation, so a parameter that is passed on
        // brings along the lock the caller received for it.
        ReentrantLock* lock = parameter < locksInList ? selectedLock(stack.interpreter, selector) : nullptr;
        // Made at the first lock found, with all entries null. If only the third parameter has a
        // lock, entries 0 and 1 stay null.
        if (lock && !list) list = std::make_unique<ReentrantLock*[]>(locksInList);
        if (lock) list[parameter] = lock;
        parameter++;
    }
    // Assigned even when no lock was found, so that a list from an earlier call can't be used for
    // this one.
    stack.interpreter.pendingLocks = std::move(list);
}

static const Routines family{
    {Opcode::LOCK_GLOBALVAR, 0, 0, lockShared<LockSelector::Globals>},
    {Opcode::LOCK_MODULEVAR, 0, 0, lockShared<LockSelector::ModuleData>},
    {Opcode::LOCK_PARAM, 0, 0, lockParameter},
    {Opcode::LOCK_TWO_B, 0, 0, lockTwo},
    {Opcode::UNLOCK, 0, 0, unlock},
    {Opcode::MAKE_LOCKLIST, 0, 0, makeLockList},
};
