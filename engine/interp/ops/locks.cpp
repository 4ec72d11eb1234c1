#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread_block.h"
#include "interp/interpreter.h"
#include "interp/ops/routines.h"
#include "interp/ops/statement_lock.h"

static constexpr uint16_t locksInList = 32;

// The first thing in a module's data is its lock.
static orxLock* moduleDataLock(const orxActivation& activation) {
    return activation.moduleData ? orxReadAddress<orxLock>(activation.moduleData) : nullptr;
}

orxLock* orxSelectedLock(const orxInterpreter& interpreter, uint16_t selector) {
    const orxActivation& running = *interpreter.activation;
    if (selector == uint16_t(orxLockSelector::ModuleData)) return moduleDataLock(running);
    if (selector == uint16_t(orxLockSelector::Globals)) return &interpreter.instance.globalsLock;
    return selector < locksInList && running.locks ? running.locks[selector] : nullptr;
}

std::vector<orxLock*> orxKnownLocks(const orxInterpreter& interpreter) {
    std::vector<orxLock*> known{&interpreter.instance.globalsLock};
    const orxActivation& running = *interpreter.activation;
    if (orxLock* lock = moduleDataLock(running)) known.push_back(lock);
    for (uint16_t parameter = 0; running.locks && parameter < locksInList; parameter++)
        if (orxLock* lock = running.locks[parameter]) known.push_back(lock);
    return known;
}

orxStatementLock::orxStatementLock(orxInterpreter& interpreter, uint16_t selector)
    : lock(orxSelectedLock(interpreter, selector)) {
    if (lock) orxThreadBlock::Current().TakeStatementLocks(lock);
}

orxStatementLock::~orxStatementLock() {
    if (lock) orxThreadBlock::Current().ReleaseStatementLocks();
}

template <orxLockSelector selector>
static void lockShared(orxStack& stack) {
    orxLock* lock = orxSelectedLock(stack.interpreter, uint16_t(selector));
    if (lock) orxThreadBlock::Current().TakeStatementLocks(lock);
}

static void lockParameter(orxStack& stack) {
    if (stack.Word() >= locksInList) return;
    orxLock* lock = orxSelectedLock(stack.interpreter, stack.Word());
    if (lock) orxThreadBlock::Current().TakeStatementLocks(lock);
}

static void lockTwo(orxStack& stack) {
    orxLock* first = orxSelectedLock(stack.interpreter, stack.Byte(0));
    orxLock* second = orxSelectedLock(stack.interpreter, stack.Byte(1));
    if (!first) std::swap(first, second);
    if (first) orxThreadBlock::Current().TakeStatementLocks(first, second);
}

static void unlock(orxStack&) {
    orxThreadBlock::Current().ReleaseStatementLocks();
}

// The called procedure finds the lock of each parameter's variable at the parameter's number.
static void makeLockList(orxStack& stack) {
    std::unique_ptr<orxLock*[]> list;
    uint16_t parameter = 0;
    for (uint8_t selector : orxLockSelectors(stack.operands)) {
        orxLock* lock = parameter < locksInList ? orxSelectedLock(stack.interpreter, selector) : nullptr;
        if (lock && !list) list = std::make_unique<orxLock*[]>(locksInList);
        if (lock) list[parameter] = lock;
        parameter++;
    }
    stack.interpreter.pendingLocks = std::move(list);
}

static const orxRoutines family{
    {orxOpcode::LOCK_GLOBALVAR, 0, 0, lockShared<orxLockSelector::Globals>},
    {orxOpcode::LOCK_MODULEVAR, 0, 0, lockShared<orxLockSelector::ModuleData>},
    {orxOpcode::LOCK_PARAM, 0, 0, lockParameter},
    {orxOpcode::LOCK_TWO_B, 0, 0, lockTwo},
    {orxOpcode::UNLOCK, 0, 0, unlock},
    {orxOpcode::MAKE_LOCKLIST, 0, 0, makeLockList},
};
