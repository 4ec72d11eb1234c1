/*
 * Chooses what runs next. Plain routines act and return nothing, while control routines return the
 * next instruction, or null in the case of halt. onError fills in the trap of the running
 * activation, and the two resume routines and clearError end an active handler through endHandler.
 * forEnter stores the variable's address, the step and the limit, and forNext works from such
 * stored values on later rounds, so a loop has to be entered before its forNext runs.
 */
#include "core/errors/error.h"
#include "core/threads/thread.h"
#include "core/values/arithmetic.h"
#include "core/values/currency.h"
#include "interp/interpreter.h"
#include "interp/ops/routines.h"
#include "interp/ops/statement_lock.h"

// Stopping, error traps, jumps by a number and the beginnings of For loops.

static const Instruction* halt(Stack& stack) {
    // The position is stored before null is returned, so that next names the halting instruction
    // itself and not the one behind it.
    stack.interpreter.activation->next = stack.instruction;
    stack.interpreter.result = Message::InvalidOpcode;
    return nullptr;
}

static void stop(Stack& stack) {
    stack.interpreter.Yield(ORX_INTERRUPTED);
}

static const Instruction* raise(Stack& stack) {
    int16_t code = stack.Pop<int16_t>();
    // An error that a handler raises again keeps the names in its message.
    const orxThread::ErrorState& caught = stack.interpreter.thread.error;
    bool isPassedOn = stack.interpreter.activation->trap.isActive && code == caught.code && caught.text[0];
    if (isPassedOn) throw orxError(code, caught.text);
    // A code of 0 or below isn't passed on as an error number: -5 raises IllegalFunctionCall.
    return stack.interpreter.Raise(code > 0 ? code : int16_t{Message::IllegalFunctionCall});
}

static void assertTrue(Stack& stack) {
    if (!stack.Pop<int16_t>()) throw orxError(Message::AssertionFailure);
}

// ---- Error traps

static void onError(Stack& stack) {
    stack.interpreter.thread.ForgetError();
    ErrorTrap& trap = stack.interpreter.activation->trap;
    uint16_t operand = stack.Word();
    if (operand >= firstOnErrorMode && operand <= onErrorRaise) {
        trap.mode = operand == onErrorResumeNext ? ErrorTrap::ResumeNext : ErrorTrap::Raise;
    } else {
        trap.mode = ErrorTrap::GoTo;
        // The distance counts from behind the two bytes of the operand: with OperandsOffset() at
        // 100, an operand of 20 puts the handler at 122.
        trap.handler = uint16_t(stack.OperandsOffset() + 2 + operand);
    }
}

// Throws if no handler is active, so a resume without an error fails before it jumps.
// failedStatement and resumesBehind are left as they are, because the callers read them
// afterwards.
static ErrorTrap& endHandler(Stack& stack) {
    ErrorTrap& trap = stack.interpreter.activation->trap;
    if (!trap.isActive) throw orxError(Message::ResumeWithoutError);
    trap.isActive = false;
    stack.interpreter.thread.ForgetError();
    return trap;
}

static const Instruction* resume(Stack& stack) {
    constexpr uint16_t repeat = 0xffff;
    const ErrorTrap& trap = endHandler(stack);
    uint16_t operand = stack.Word();
    // The sum is cut to 16 bits, so a large operand jumps backwards: from an offset of 100, 0xfff0
    // gives 100 + 2 + 65520 = 65622, which becomes 86.
    uint16_t target =
        operand == repeat ? trap.failedStatement : uint16_t(stack.OperandsOffset() + 2 + operand);
    return stack.interpreter.activation->code->At(target);
}

static const Instruction* resumeNext(Stack& stack) {
    const ErrorTrap& trap = endHandler(stack);
    return stack.interpreter.GoOnBehind(trap.failedStatement, trap.resumesBehind);
}

static void clearError(Stack& stack) {
    // Tested first because endHandler throws when no handler is active.
    if (stack.interpreter.activation->trap.isActive) endHandler(stack);
}

// ---- Jumps. The ways to go stand behind the instruction.

static const Instruction* onGoTo(Stack& stack) {
    int16_t choice = stack.Pop<int16_t>();
    // Two bytes are taken off and the rest holds two for each target, so 8 means three targets.
    // Choice 2 then goes to the second instruction behind this one, and 0 or 4 to the fourth,
    // behind the three jumps.
    int targets = (stack.Word() - 2) / 2;
    if (choice < 0 || choice > 255) throw orxError(Message::IllegalFunctionCall);
    return stack.instruction + (choice == 0 || choice > targets ? 1 + targets : choice);
}

// Executes the jump that follows if the loop isn't entered.
template <typename T>
static const Instruction* forEnter(Stack& stack) {
    T step = stack.Pop<T>();
    T limit = stack.Pop<T>();
    T start = stack.Pop<T>();
    // A number compared with itself is unordered only if it is NaN. The test comes before the
    // first write, so a failure leaves the variable unchanged.
    for (T value : {step, limit, start}) arithmetic::checkOrdered(value, value);
    void* variable = stack.PopAddress();
    writeAddress(stack.PopAddress(), variable);
    {
        // The variable may be shared with other threads, so its write is locked. Step and limit go
        // into the frame and need no lock.
        StatementLock lock(stack.interpreter, stack.Word(4));
        writeAt<T>(variable, start);
    }
    writeAt<T>(stack.Frame(stack.SignedWord(0)), step);
    writeAt<T>(stack.Frame(stack.SignedWord(2)), limit);
    // The sign of the step decides the direction, and 0 counts as upwards. From 1 to 10 with step
    // -1 is over at once, while equal start and limit give one round.
    bool isOver = step >= 0 ? limit < start : limit > start;
    return stack.instruction + (isOver ? 1 : 2);
}

// Executes the jump that follows if the loop continues.
template <typename T>
static const Instruction* forNext(Stack& stack) {
    void* variable = readAddress(stack.Frame(stack.SignedWord(0)));
    if (!variable) return stack.instruction + 2;
    T step = readAt<T>(stack.Frame(stack.SignedWord(2)));
    T limit = readAt<T>(stack.Frame(stack.SignedWord(4)));
    T value;
    {
        // Reading, adding and writing happen under one lock, or another thread's change in between
        // would be lost. The scope also ends the lock if the addition throws.
        StatementLock lock(stack.interpreter, stack.Word(6));
        value = arithmetic::add(readAt<T>(variable), step);
        writeAt<T>(variable, value);
    }
    // Compares the sum computed here and not the variable, which may have changed since the lock
    // ended. With limit 5 and step 2, a value of 5 becomes 7, is stored and ends the loop.
    bool goesOn = step >= 0 ? value <= limit : value >= limit;
    return stack.instruction + (goesOn ? 1 : 2);
}

// pops counts stack slots: 5 stands for three numbers of one slot and two addresses, 8 for three
// numbers of two slots and two addresses.
static constexpr Routine jumping(Opcode opcode, uint8_t pops, const Instruction* (*control)(Stack& stack)) {
    Routine routine{opcode, pops};
    routine.control = control;
    routine.jumps = true;
    return routine;
}
static constexpr Routine going(Opcode opcode, const Instruction* (*control)(Stack& stack)) {
    Routine routine{opcode, 0};
    routine.control = control;
    return routine;
}

static const Routines family{
    going(Opcode::HALT, halt),
    {Opcode::STOP, 0, 0, stop},
    {Opcode::ERROR, 1, 0, nullptr, raise},
    {Opcode::ASSERT, 1, 0, assertTrue},
    {Opcode::ON_ERROR, 0, 0, onError},
    going(Opcode::RESUME, resume),
    going(Opcode::RESUME_NEXT, resumeNext),
    {Opcode::CLEAR_ERROR, 0, 0, clearError},
    jumping(Opcode::ON_GOTO, 1, onGoTo),
    jumping(Opcode::FOR_ENTER_I, 5, forEnter<int16_t>),
    jumping(Opcode::FOR_ENTER_L, 5, forEnter<int32_t>),
    jumping(Opcode::FOR_ENTER_F, 5, forEnter<float>),
    jumping(Opcode::FOR_ENTER_D, 8, forEnter<double>),
    jumping(Opcode::FOR_ENTER_C, 8, forEnter<ORX_CURRENCY>),
    jumping(Opcode::FOR_NEXT_F, 0, forNext<float>),
    jumping(Opcode::FOR_NEXT_D, 0, forNext<double>),
    jumping(Opcode::FOR_NEXT_C, 0, forNext<ORX_CURRENCY>),
};
