/*
 * Assigns, computes and converts Variants, and runs For loops whose counter is a Variant.
 * Operations that may reach an object go through callFor, which decides by the operands' types if
 * the interpreter has to call out. The loops first try the quick operators and then the general
 * ones. FOR_ENTER_V brings start, step and limit to one type and leaves step and limit in the
 * frame, where FOR_NEXT_V finds them in each round and converts them again if the counter's type
 * has changed.
 */
#include "interp/ops/variants.h"

#include <algorithm>
#include <array>
#include <utility>

#include "core/errors/error.h"
#include "core/threads/thread.h"
#include "core/values/like.h"
#include "core/values/string.h"
#include "core/values/variant.h"
#include "interp/ops/quick_operators.h"
#include "interp/ops/routines.h"
#include "interp/ops/statement_lock.h"

// Only objects call code of the host.
template <typename Work>
static ORX_ERROR callFor(Interpreter& interpreter, const ORX_VARIANT& one, const ORX_VARIANT& other,
                         Work&& work) {
    // Relies on the order of the type numbers: those up to String are plain values, and a higher
    // one, as of an object, takes the way through CallOut.
    auto isPlain = [](const ORX_VARIANT& variant) { return variant.type <= ORX_VT_STRING; };
    return isPlain(one) && isPlain(other) ? work() : interpreter.CallOut(work);
}

// The new value is copied before the old one is released, so that a Variant can be assigned to itself.
void assignOwningVariant(Interpreter& interpreter, ORX_VARIANT& to, const ORX_VARIANT& from) {
    ORX_VARIANT old = to;
    ORX_VARIANT copy{};
    ORX_ERROR error =
        callFor(interpreter, from, from, [&] { return copyVariant(interpreter.thread, copy, from); });
    if (error) {  // of the object's class, or a halt: the new reference is dropped
        if (copy.type == ORX_VT_OBJECT)
            interpreter.AddTemporary(Temporary::Object, copy.asObject, copy.classHandle);
        throw orxError(error);
    }
    // The variable has its new value before the old one is released. Code that runs during the
    // release sees the new value, and an error there doesn't undo the assignment.
    to = copy;
    error = callFor(interpreter, old, old, [&] { return clearVariant(interpreter.thread, old); });
    if (error) throw orxError(error);
}

void moveOwningVariant(Interpreter& interpreter, ORX_VARIANT& to, ORX_VARIANT& from) {
    // The inner exchange empties the source and the outer one puts its value into the target, so
    // ownership moves without a copy. Moving a Variant to itself keeps its value, as the source is
    // emptied first and then filled again.
    ORX_VARIANT old = std::exchange(to, std::exchange(from, {}));
    if (ownsNothing(old)) return;
    ORX_ERROR error = callFor(interpreter, old, old, [&] { return clearVariant(interpreter.thread, old); });
    if (error) throw orxError(error);
}

void protectString(Interpreter& interpreter, ORX_VARIANT& variant) {
    if (!variant.asString) return;
    // The Variant gets a copy that lives until the temporaries are released. The former pointer is
    // overwritten and not freed, so the Variant must not be the owner of its String.
    variant.asString = dupString(variant.asString);
    interpreter.AddTemporary(Temporary::String, variant.asString);
}

// ---- Operators

void computeVariants(Interpreter& interpreter, const Operator& operation, ORX_VARIANT& to,
                     const ORX_VARIANT& left, const ORX_VARIANT& right) {
    // The result is collected apart from the target, which may thus be one of the operands and
    // stays unchanged on an error.
    ORX_VARIANT result{};
    ORX_ERROR error = callFor(interpreter, left, right, [&] {
        return applyBinaryOperator(interpreter.thread, operation, result, left, right);
    });
    if (error) throw orxError(macroErrorCode(error));
    // Overwrites the target without releasing it, so it must not own anything. For a variable with
    // a value, computeAnyVariable is used.
    to = result;
}

void computeAnyVariable(Interpreter& interpreter, const Operator& operation, ORX_VARIANT& to,
                        const ORX_VARIANT& left, const ORX_VARIANT& right) {
    // For v = v & text, without copying a long text.
    bool joinsTexts = (&operation == &operators::concatenation || &operation == &operators::plus) &&
                      left.type == ORX_VT_STRING && right.type == ORX_VT_STRING;
    if (joinsTexts && &to == &left) {
        // The pointer is written back in either case, as appendString takes it by reference and
        // may change it. If nothing was appended, the text is joined in the general way below.
        char* string = to.asString;
        bool isAppended = appendString(string, textOf(right.asString));
        to.asString = string;
        if (isAppended) return;
    }
    ORX_VARIANT result;
    computeVariants(interpreter, operation, result, left, right);
    // The old value is released only now, because the operands may refer to it.
    moveVariant(interpreter, to, result);
}

bool comparisonHolds(Interpreter& interpreter, const Operator& comparison, const ORX_VARIANT& left,
                     const ORX_VARIANT& right) {
    ORX_VARIANT result;
    computeVariants(interpreter, comparison, result, left, right);
    return conditionOf(interpreter, result);
}

// The caller owns the result, which may be a new String.
ORX_VARIANT convertVariant(Interpreter& interpreter, const ORX_VARIANT& variant, ORX_VARTYPE type) {
    ORX_VARIANT converted{};
    ORX_ERROR error = callFor(interpreter, variant, variant, [&] {
        return changeVariantType(interpreter.thread, converted, variant, type);
    });
    if (error) throw orxError(macroErrorCode(error));
    return converted;
}

// Null counts as False.
int16_t convertCondition(Interpreter& interpreter, const ORX_VARIANT& variant) {
    if (variant.type == ORX_VT_NULL) return 0;
    // Any Long other than 0 becomes -1. A value that can't be converted throws its error and
    // doesn't count as False.
    return convertVariant(interpreter, variant, ORX_VT_LONG).asLong ? -1 : 0;
}

template <const Operator& operation>
static void computeOne(Stack& stack) {
    ORX_VARIANT operand = stack.Pop<ORX_VARIANT>();
    ORX_VARIANT result{};
    ORX_ERROR error = callFor(stack.interpreter, operand, operand, [&] {
        return applyUnaryOperator(stack.interpreter.thread, operation, result, operand);
    });
    if (error) throw orxError(macroErrorCode(error));
    stack.Push<ORX_VARIANT>(result);
}

template <auto match>
static void like(Stack& stack) {
    orxContext& context = stack.interpreter.thread;
    ORX_VARIANT pattern = stack.Pop<ORX_VARIANT>();
    ORX_VARIANT text = stack.Pop<ORX_VARIANT>();
    ORX_VARIANT result{};
    // If the text or the pattern is Null, the result is Null and nothing is matched.
    result.type = ORX_VT_NULL;
    if (text.type != ORX_VT_NULL && pattern.type != ORX_VT_NULL) {
        // The match works on copies of its own, which are released at the end of the block, so it
        // can't change the operands.
        ScopedVariant ownText(context), ownPattern(context);
        ORX_ERROR answer = callFor(stack.interpreter, text, pattern, [&] {
            ORX_ERROR error = copyVariant(context, ownText.variant, text);
            if (!error) error = copyVariant(context, ownPattern.variant, pattern);
            return error ? error : match(context, ownText.variant, ownPattern.variant);
        });
        // The answer has two meanings: -1 and 0 are True and False, and any other number is an
        // error. This is why the range is checked before it becomes the result.
        if (answer > 0 || answer < -1) throw orxError(macroErrorCode(answer));
        result.type = ORX_VT_INTEGER;
        result.asInteger = answer;
    }
    stack.Push<ORX_VARIANT>(result);
}

static void clear(Stack& stack) {
    // The address stays on the stack, as the instruction is listed with 0 pops.
    ORX_VARIANT& variant = *stack.TopAddress<ORX_VARIANT>();
    if (ORX_ERROR error = clearVariant(stack.interpreter.thread, variant)) throw orxError(error);
}

// ---- For loops

// The type of the counter for these values.
static ORX_VARTYPE loopType(const std::array<ORX_VARIANT*, 3>& values) {
    auto any = [&](ORX_VARTYPE type) {
        return std::ranges::any_of(values, [&](const ORX_VARIANT* value) { return value->type == type; });
    };
    // The first type that matches wins, so the order is the ranking. Strings are counted as
    // Doubles.
    if (any(ORX_VT_DATE)) return ORX_VT_DATE;
    if (any(ORX_VT_CURRENCY)) return ORX_VT_CURRENCY;
    if (any(ORX_VT_DOUBLE) || any(ORX_VT_STRING)) return ORX_VT_DOUBLE;
    // A Single can't hold every Long exactly, for example not 16777217, so both together are
    // counted as Doubles. If no type matches, as with three Empty values, the counter is an
    // Integer.
    if (any(ORX_VT_SINGLE)) return any(ORX_VT_LONG) ? ORX_VT_DOUBLE : ORX_VT_SINGLE;
    return any(ORX_VT_LONG) ? ORX_VT_LONG : ORX_VT_INTEGER;
}

// Converts the three values to one type. The step of a Date stays a number of days.
static void unifyForVariants(orxContext& context, ORX_VARIANT& counter, ORX_VARIANT& step,
                             ORX_VARIANT& limit) {
    // Three Strings have one type too, but must still become Doubles.
    if (counter.type == step.type && step.type == limit.type && limit.type != ORX_VT_STRING &&
        limit.type != ORX_VT_NULL) {
        return;
    }
    ORX_VARTYPE type = loopType({&counter, &step, &limit});
    for (ORX_VARIANT* value : {&counter, &step, &limit}) {
        ORX_VARTYPE target = value == &step && type == ORX_VT_DATE ? ORX_VT_DOUBLE : type;
        // In a loop over Dates the step is a Double, so the shortcut above never applies, but
        // values that already have their target type are left alone here. With an Integer 1, a
        // Single 0.5 and a Long 10, all three become Doubles.
        if (value->type == target) continue;
        if (ORX_ERROR error = changeVariantType(context, *value, *value, target)) {
            throw orxError(macroErrorCode(error));
        }
    }
}

template <const Operator& operation>
static ORX_VARIANT compute(orxContext& context, const ORX_VARIANT& left, const ORX_VARIANT& right) {
    ORX_VARIANT result{};
    // If the quick way returns false, the result is still empty and the general operator can fill
    // it.
    if (quickly::compute<operation>(result, left, right)) return result;
    if (ORX_ERROR error = applyBinaryOperator(context, operation, result, left, right)) {
        throw orxError(macroErrorCode(error));
    }
    return result;
}

template <const Operator& comparison>
static bool holds(orxContext& context, const ORX_VARIANT& left, const ORX_VARIANT& right) {
    bool result;
    // The quick comparison gives a bool without making a Variant. Otherwise the general result is
    // an Integer, in which anything but 0 is True.
    return quickly::compare<quickly::formOf<comparison>>(result, left, right)
               ? result
               : compute<comparison>(context, left, right).asInteger != 0;
}

static bool isOver(orxContext& context, const ORX_VARIANT& counter, const ORX_VARIANT& step,
                   const ORX_VARIANT& limit) {
    ORX_VARIANT zero{};
    zero.type = ORX_VT_INTEGER;
    // A step of 0 counts as upwards, so such a loop goes on as long as the counter doesn't exceed
    // the limit. With step -1, counter 0 and limit 1 the loop is over, as the limit is above the
    // counter.
    bool goesUp = holds<operators::greaterOrEqual>(context, step, zero);
    return goesUp ? holds<operators::less>(context, limit, counter)
                  : holds<operators::greater>(context, limit, counter);
}

// The fast way for Integers and Longs. False: the counter has another type, or exceeds its range.
static bool countWhole(ORX_VARIANT& counter, const ORX_VARIANT& step, const ORX_VARIANT& limit, bool& ends) {
    // All three must have the same type, since a mixture has to be unified first. The sum is
    // written straight into the counter, which keeps its value if compute returns false, so that
    // forNext can add the step in the general way.
    if (!quickly::areWhole(counter, step) || counter.type != step.type || step.type != limit.type ||
        !quickly::compute<operators::plus>(counter, counter, step)) {
        return false;
    }
    int32_t value = quickly::wholeOf(counter), last = quickly::wholeOf(limit);
    // With counter 10, step 1 and limit 10, the counter becomes 11 and the loop ends. It keeps the
    // 11 afterwards.
    ends = quickly::wholeOf(step) >= 0 ? value > last : value < last;
    return true;
}

static const Instruction* forEnter(Stack& stack) {
    Interpreter& interpreter = stack.interpreter;
    ORX_VARIANT& step = *stack.Frame<ORX_VARIANT>(stack.SignedWord(0));
    ORX_VARIANT& limit = *stack.Frame<ORX_VARIANT>(stack.SignedWord(2));
    // The step is on top, then follow the limit, the start value, the counter's address and the
    // address of the cell that will hold it.
    assignVariant(interpreter, step, stack.Pop<ORX_VARIANT>());
    assignVariant(interpreter, limit, stack.Pop<ORX_VARIANT>());
    ScopedVariant start(interpreter.thread);
    assignVariant(interpreter, start.variant, stack.Pop<ORX_VARIANT>());
    // Conversion comes before the counter is written, so an error in it leaves the counter as it
    // was.
    unifyForVariants(interpreter.thread, start.variant, step, limit);

    auto* counter = stack.PopAddress<ORX_VARIANT>();
    // FOR_NEXT_V reads the counter's address from a frame cell and doesn't evaluate the variable
    // again.
    writeAddress(stack.PopAddress(), counter);
    {
        // The lock is held only while the counter is written.
        StatementLock lock(interpreter, stack.Word(4));
        assignVariant(interpreter, *counter, start.variant);
    }
    // The next instruction leads out of the loop, and the one behind it into the body. In forNext
    // it is the other way round.
    return stack.instruction + (isOver(interpreter.thread, *counter, step, limit) ? 1 : 2);
}

static const Instruction* forNext(Stack& stack) {
    Interpreter& interpreter = stack.interpreter;
    orxContext& context = interpreter.thread;
    auto* counter = readAddress<ORX_VARIANT>(stack.Frame(stack.SignedWord(0)));
    // Without a stored address there is no loop to go on with, so the instruction behind the jump
    // back comes next.
    if (!counter) return stack.instruction + 2;
    ORX_VARIANT& step = *stack.Frame<ORX_VARIANT>(stack.SignedWord(2));
    ORX_VARIANT& limit = *stack.Frame<ORX_VARIANT>(stack.SignedWord(4));
    {
        // The counter is read, increased and written under one lock, so that another thread that
        // takes this lock can't change it in between. The return below releases it as well.
        StatementLock lock(interpreter, stack.Word(6));
        bool ends;
        if (countWhole(*counter, step, limit, ends)) return stack.instruction + (ends ? 2 : 1);
        // The body may have assigned a value of another type to the counter.
        unifyForVariants(context, *counter, step, limit);
        ORX_VARIANT sum = compute<operators::plus>(context, *counter, step);
        // If the sum needs a larger type, as 32767 + 1 does with Integers, the step and the limit
        // are converted along with it. The next round then finds a single type again and can take
        // the fast way.
        if (sum.type != counter->type) unifyForVariants(context, sum, step, limit);
        copyParts(*counter, sum);
    }
    return stack.instruction + (isOver(context, *counter, step, limit) ? 2 : 1);
}

// Loop instructions push nothing and have a control function in place of run, as they return the
// next instruction themselves.
static constexpr Routine loop(Opcode opcode, uint8_t pops, const Instruction* (*control)(Stack& stack)) {
    return {opcode, pops, 0, nullptr, control, ResultPlace::Stack, 0, true};
}

// The counts are in cells, and a Variant takes four. FOR_ENTER_V pops three Variants and two
// addresses, 3 * 4 + 2 = 14, and a change to the pops in forEnter must be repeated here.
static const Routines family{
    {Opcode::NEG_V, 4, 4, computeOne<operators::negation>},
    {Opcode::NOT_V, 4, 4, computeOne<operators::logicalNot>},
    {Opcode::LIKE_V, 8, 4, like<likeText>},
    {Opcode::LIKE_V_BIN, 8, 4, like<likeBinary>},
    {Opcode::CLEARV, 0, 0, clear},
    loop(Opcode::FOR_ENTER_V, 14, forEnter),
    loop(Opcode::FOR_NEXT_V, 0, forNext),
};
