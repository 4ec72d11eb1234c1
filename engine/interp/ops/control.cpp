#include "core/errors/error.h"
#include "core/threads/thread.h"
#include "core/values/arithmetic.h"
#include "core/values/currency.h"
#include "interp/interpreter.h"
#include "interp/ops/routines.h"
#include "interp/ops/statement_lock.h"

// Stopping, error traps, jumps by a number and the beginnings of For loops.

static const orxInstruction* halt(orxStack& stack) {
    stack.interpreter.activation->next = stack.instruction;
    stack.interpreter.result = Message::InvalidOpcode;
    return nullptr;
}

static void stop(orxStack& stack) {
    stack.interpreter.Yield(ORX_INTERRUPTED);
}

static void raise(orxStack& stack) {
    int16_t code = stack.Pop<int16_t>();
    throw orxError(code > 0 ? code : Message::IllegalFunctionCall);
}

static void assertTrue(orxStack& stack) {
    if (!stack.Pop<int16_t>()) throw orxError(Message::AssertionFailure);
}

// ---- Error traps

static void onError(orxStack& stack) {
    stack.interpreter.thread.ForgetError();
    orxErrorTrap& trap = stack.interpreter.activation->trap;
    uint16_t operand = stack.Word();
    if (operand >= orxFirstOnErrorMode && operand <= orxOnErrorRaise) {
        trap.mode = operand == orxOnErrorResumeNext ? orxErrorTrap::ResumeNext : orxErrorTrap::Raise;
    } else {
        trap.mode = orxErrorTrap::GoTo;
        trap.handler = uint16_t(stack.OperandsOffset() + 2 + operand);
    }
}

static orxErrorTrap& endHandler(orxStack& stack) {
    orxErrorTrap& trap = stack.interpreter.activation->trap;
    if (!trap.isActive) throw orxError(Message::ResumeWithoutError);
    trap.isActive = false;
    stack.interpreter.thread.ForgetError();
    return trap;
}

static const orxInstruction* resume(orxStack& stack) {
    constexpr uint16_t repeat = 0xffff;
    const orxErrorTrap& trap = endHandler(stack);
    uint16_t operand = stack.Word();
    uint16_t target =
        operand == repeat ? trap.failedStatement : uint16_t(stack.OperandsOffset() + 2 + operand);
    return stack.interpreter.activation->code->At(target);
}

static const orxInstruction* resumeNext(orxStack& stack) {
    const orxErrorTrap& trap = endHandler(stack);
    return stack.interpreter.GoOnBehind(trap.failedStatement, trap.resumesBehind);
}

static void clearError(orxStack& stack) {
    if (stack.interpreter.activation->trap.isActive) endHandler(stack);
}

// ---- Jumps. The ways to go stand behind the instruction.

static const orxInstruction* onGoTo(orxStack& stack) {
    int16_t choice = stack.Pop<int16_t>();
    int targets = (stack.Word() - 2) / 2;
    if (choice < 0 || choice > 255) throw orxError(Message::IllegalFunctionCall);
    return stack.instruction + (choice == 0 || choice > targets ? 1 + targets : choice);
}

// A loop that isn't entered takes the jump behind the instruction.
template <typename T>
static const orxInstruction* forEnter(orxStack& stack) {
    T step = stack.Pop<T>();
    T limit = stack.Pop<T>();
    T start = stack.Pop<T>();
    for (T value : {step, limit, start}) orxArithmetic::checkOrdered(value, value);
    void* variable = stack.PopAddress();
    orxWriteAddress(stack.PopAddress(), variable);
    {
        orxStatementLock lock(stack.interpreter, stack.Word(4));
        orxWrite<T>(variable, start);
    }
    orxWrite<T>(stack.Frame(stack.SignedWord(0)), step);
    orxWrite<T>(stack.Frame(stack.SignedWord(2)), limit);
    bool isOver = step >= 0 ? limit < start : limit > start;
    return stack.instruction + (isOver ? 1 : 2);
}

// The loop goes round again by the jump behind the instruction.
template <typename T>
static const orxInstruction* forNext(orxStack& stack) {
    void* variable = orxReadAddress(stack.Frame(stack.SignedWord(0)));
    if (!variable) return stack.instruction + 2;
    T step = orxRead<T>(stack.Frame(stack.SignedWord(2)));
    T limit = orxRead<T>(stack.Frame(stack.SignedWord(4)));
    T value;
    {
        orxStatementLock lock(stack.interpreter, stack.Word(6));
        value = orxArithmetic::add(orxRead<T>(variable), step);
        orxWrite<T>(variable, value);
    }
    bool goesOn = step >= 0 ? value <= limit : value >= limit;
    return stack.instruction + (goesOn ? 1 : 2);
}

static constexpr orxRoutine jumping(orxOpcode opcode, uint8_t pops,
                                    const orxInstruction* (*control)(orxStack& stack)) {
    orxRoutine routine{opcode, pops};
    routine.control = control;
    routine.jumps = true;
    return routine;
}
static constexpr orxRoutine going(orxOpcode opcode, const orxInstruction* (*control)(orxStack& stack)) {
    orxRoutine routine{opcode, 0};
    routine.control = control;
    return routine;
}

static const orxRoutines family{
    going(orxOpcode::HALT, halt),
    {orxOpcode::STOP, 0, 0, stop},
    {orxOpcode::ERROR, 1, 0, raise},
    {orxOpcode::ASSERT, 1, 0, assertTrue},
    {orxOpcode::ON_ERROR, 0, 0, onError},
    going(orxOpcode::RESUME, resume),
    going(orxOpcode::RESUME_NEXT, resumeNext),
    {orxOpcode::CLEAR_ERROR, 0, 0, clearError},
    jumping(orxOpcode::ON_GOTO, 1, onGoTo),
    jumping(orxOpcode::FOR_ENTER_I, 5, forEnter<int16_t>),
    jumping(orxOpcode::FOR_ENTER_L, 5, forEnter<int32_t>),
    jumping(orxOpcode::FOR_ENTER_F, 5, forEnter<float>),
    jumping(orxOpcode::FOR_ENTER_D, 8, forEnter<double>),
    jumping(orxOpcode::FOR_ENTER_C, 8, forEnter<ORX_CURRENCY>),
    jumping(orxOpcode::FOR_NEXT_F, 0, forNext<float>),
    jumping(orxOpcode::FOR_NEXT_D, 0, forNext<double>),
    jumping(orxOpcode::FOR_NEXT_C, 0, forNext<ORX_CURRENCY>),
};
