/*
 * Executes prepared instructions by jumping from the code of one operation straight to that of the
 * next. Each instruction carries the distance of its code from the label ADD_I, and runLoop starts
 * at the place noted in the current activation. The registers are local to `run`; calls that may
 * change the running procedure return the next instruction, after which the registers are loaded
 * again, and null ends the run. A call of `run` without an interpreter only hands out the table of
 * distances, from which handlerOf and statementHandlerOf answer.
 */
#include "interp/loop.h"

#include <type_traits>

#include "core/codes/builtins.h"
#include "core/instance/context.h"
#include "core/memory/cells.h"
#include "core/threads/thread.h"
#include "core/values/arithmetic.h"
#include "core/values/array.h"
#include "core/values/currency.h"
#include "core/values/descriptor.h"
#include "core/values/variant.h"
#include "interp/calls/native_call.h"
#include "interp/code/operation.h"
#include "interp/interpreter.h"
#include "interp/ops/objects.h"
#include "interp/ops/quick_operators.h"
#include "interp/ops/routines.h"
#include "interp/ops/strings.h"
#include "interp/ops/variants.h"

using namespace arithmetic;

namespace {

// The registers of the interpreter loop.
struct Registers {
    // The instruction being executed. It moves on only after the work that may throw, so that an
    // error is noted at the right place.
    const Instruction* ip;
    // Offsets in instructions are in bytes from here.
    uint8_t* frame;
    Activation* activation;

    template <typename T>
    T Get(int32_t offset) const {
        return readAt<T>(frame + offset);
    }
    // The type can't be deduced from the value, so each caller has to name it. This fixes how many
    // bytes are written to the frame.
    template <typename T>
    void Put(int32_t offset, std::type_identity_t<T> value) const {
        writeAt<T>(frame + offset, value);
    }
    ORX_VARIANT& Variant(int32_t offset) const { return *reinterpret_cast<ORX_VARIANT*>(frame + offset); }
    // A constant Variant fills the following instruction, so the operations that use it step over
    // two.
    const ORX_VARIANT& VariantBehind() const { return *reinterpret_cast<const ORX_VARIANT*>(ip + 1); }
    // A subscript plus the constant in the code.
    template <typename T>
    int64_t Subscript() const {
        // The sum is made in 64 bits so that it can't wrap: 32767 + 1 gives 32768, which elementAt
        // then reports as an overflow.
        return int64_t{Get<T>(ip->c)} + ip[1].b;
    }
    // A constant as the right operand: in `word`, or in the following instruction.
    template <typename T>
    T Constant(const int32_t& word) const {
        // Types of up to 4 bytes lie in the word itself. Larger ones lie behind the instruction,
        // and the step must then count that one too.
        return readAt<T>(sizeof(T) > 4 ? static_cast<const void*>(ip + 1) : &word);
    }
};

// The places of values for loads and stores.
struct Frame {
    // Has an unused third parameter so that all places can be called in the same way by the
    // templates and macros below.
    static uint8_t* At(const Registers& r, int32_t offset, int32_t) { return r.frame + offset; }
};
struct Module {
    // Uses the data of the running activation, so the same code works on whichever data that
    // activation has.
    static uint8_t* At(const Registers& r, int32_t offset, int32_t) {
        return r.activation->moduleData + offset;
    }
};
struct Fixed {
    static uint8_t* At(const Registers&, int32_t address, int32_t) {
        return orxAddressIn<uint8_t>(uint32_t(address));
    }
};
struct Pointer {
    // The slot in the frame has a 32-bit cell, not an address. It is translated first, and the
    // offset is added to the address.
    static uint8_t* At(const Registers& r, int32_t cell, int32_t offset) {
        return orxAddressIn<uint8_t>(r.Get<uint32_t>(cell)) + offset;
    }
};

// The operands of a comparison of Strings.
struct StringAddress {
    // Only the cell is stored, so this can be read from a slot like a number. The text is looked
    // up when it is compared.
    uint32_t cell;

    std::string_view Text() const { return textOf(*orxAddressIn<ORX_DESCR>(cell)); }
};

template <typename Relation>
bool byLetters(StringAddress left, StringAddress right) {
    // The comparison gives a number below, equal to or above 0, and the relation is applied to
    // that and 0.
    return Relation()(compareStringsText(left.Text(), right.Text()), 0);
}
template <typename Relation>
bool byBytes(StringAddress left, StringAddress right) {
    // Compares bytes as unsigned numbers, and a text that is the beginning of another one is the
    // smaller: "ab" comes before "abc".
    return Relation()(left.Text(), right.Text());
}

template <typename T, typename Place>
[[gnu::always_inline]] inline void load(Interpreter& interpreter, const Registers& r) {
    using Loaded = std::conditional_t<std::is_same_v<T, uint8_t>, uint16_t, T>;  // single bytes are widened
    const uint8_t* from = Place::At(r, r.ip->b, r.ip->c);
    // A Variant is copied in parts, while other types are read as one value and put into the
    // frame.
    if constexpr (std::is_same_v<T, ORX_VARIANT>) {
        ORX_VARIANT& variant = r.Variant(r.ip->a);
        copyParts(variant, *reinterpret_cast<const ORX_VARIANT*>(from));
        // Outside of the frame, another thread may change the value.
        if constexpr (!std::is_same_v<Place, Frame>) protectVariant(interpreter, variant);
    } else {
        r.Put<Loaded>(r.ip->a, readShared<T>(from));
    }
}

template <const Operator& operation>
[[gnu::always_inline]] inline void compute(Interpreter& interpreter, ORX_VARIANT& to, const ORX_VARIANT& left,
                                           const ORX_VARIANT& right) {
    // The quick form returns false for operands that it doesn't handle, and the general one then
    // does the whole computation.
    if (!quickly::compute<operation>(to, left, right))
        computeVariants(interpreter, operation, to, left, right);
}

template <const Operator& operation>
[[gnu::always_inline]] inline void computeVariable(Interpreter& interpreter, ORX_VARIANT& to,
                                                   const ORX_VARIANT& left, const ORX_VARIANT& right) {
    // The quick form writes over the target, so it is tried only if the old value owns nothing.
    // Otherwise what the variable owned would be lost without being released.
    if (!ownsNothing(to) || !quickly::compute<operation>(to, left, right))
        computeAnyVariable(interpreter, operation, to, left, right);
}

template <const Operator& operation>
[[gnu::always_inline]] inline bool holds(Interpreter& interpreter, const ORX_VARIANT& left,
                                         const ORX_VARIANT& right) {
    // Set only if the quick comparison returns true, and read only in that case.
    bool result;
    return quickly::compare<quickly::formOf<operation>>(result, left, right)
               ? result
               : comparisonHolds(interpreter, operation, left, right);
}

template <typename T, ORX_VARTYPE type>
T numberOf(Interpreter& interpreter, const ORX_VARIANT& variant) {
    // A value that already has the type is read in place. For an Integer, a Long is also converted
    // directly, and the other types go through convertVariant.
    if (variant.type == type) return readAt<T>(valueOf(variant));
    if constexpr (type == ORX_VT_INTEGER)
        if (variant.type == ORX_VT_LONG) return toInteger(variant.asLong);
    return readAt<T>(valueOf(convertVariant(interpreter, variant, type)));
}

// The cache of a call for the called code, shared by the threads that run the procedure.
struct alignas(Instruction) CalledCode {
    std::atomic<PreparedCode*> code;  // null before the first call
    // Stored before `code` and read after it. As `code` is stored with release and loaded with
    // acquire, a thread that sees the code also sees its entry.
    std::atomic<const Instruction*> entry;
};
// The cache lies in the instruction slot behind the call, which is why a call goes on two
// instructions later. The cast is needed because the loop sees its code as constant, though this
// slot is written.
CalledCode& calledCode(const Instruction& call) {
    return *reinterpret_cast<CalledCode*>(const_cast<Instruction*>(&call + 1));
}

// Whether the loop continues. The counter slot is empty if a jump has entered the loop.
template <typename T>
bool forNext(const Registers& r) {
    uint32_t variable = r.Get<uint32_t>(r.ip->a);
    if (!variable) return false;
    T step = r.Get<T>(r.ip->b);
    T limit = r.Get<T>(r.ip->c);
    T value = add(readShared<T>(orxAddressIn<T>(variable)), step);
    // The new value is stored before it is compared, so a loop from 1 to 3 leaves 4 in its
    // variable.
    writeShared<T>(orxAddressIn<T>(variable), value);
    // The sign of the step chooses the comparison. A step of 0 counts as upwards and goes on as
    // long as the value isn't above the limit.
    return step >= 0 ? value <= limit : value >= limit;
}

[[gnu::always_inline]] inline ORX_ARRAY_BLOCK& blockOf(const void* array, int dimensions) {
    ORX_ARRAY_BLOCK* block = arrayBlock(*static_cast<const ORX_DESCR*>(array));
    // An array without elements and one with another number of dimensions give the same error as a
    // bad subscript.
    if (!block || block->dimensions != dimensions) fail(Message::SubscriptOutOfRange);
    return *block;
}

// For an array with one dimension.
[[gnu::always_inline]] inline uint8_t* elementAt(const void* array, int64_t number) {
    // Narrowing and comparing finds numbers outside of 16 bits: 32768 becomes -32768, which
    // differs. This is an overflow, unlike a subscript that merely lies outside of the bounds.
    auto subscript = int16_t(number);
    if (subscript != number) fail(Message::Overflow);
    ORX_ARRAY_BLOCK& block = blockOf(array, 1);
    const ORX_BOUNDS& bounds = block.Bounds()[0];
    if (subscript < bounds.lower || subscript > bounds.upper) fail(Message::SubscriptOutOfRange);
    // The distance from the lower bound is at most 65535, as from -32768 to 32767, so it fits in
    // uint16_t. With a lower bound of -5 and elements of 8 bytes, subscript -3 gives element 2 at
    // byte 16.
    return block.Elements() + uint16_t(subscript - bounds.lower) * block.elementSize;
}

// For an array with two dimensions. The first one varies fastest.
[[gnu::always_inline]] inline uint8_t* elementAt(const void* array, int16_t first, int16_t second) {
    ORX_ARRAY_BLOCK& block = blockOf(array, 2);
    ORX_BOUNDS rows = block.Bounds()[0], columns = block.Bounds()[1];
    if (first < rows.lower || first > rows.upper || second < columns.lower || second > columns.upper)
        fail(Message::SubscriptOutOfRange);
    // Whole columns are skipped first. With rows 1 to 3 and columns from 1, the element (2, 3) has
    // the index (3 - 1) * 3 + 2 - 1 = 7.
    auto index = uint16_t((second - columns.lower) * (rows.upper - rows.lower + 1) + first - rows.lower);
    return block.Elements() + index * block.elementSize;
}

// The form of this conversion that gives the error.
using arithmetic::toInteger;
// The extra parameter makes ORX_TRY choose this overload. The result is written even on overflow:
// 40000 leaves -25536, which the caller must not use when the returned error isn't 0.
int16_t toInteger(int32_t value, int16_t& result) {
    result = int16_t(value);
    return value == result ? 0 : Message::Overflow;
}

// The error of a computation. It is returned, as throwing is slow and macros may trap it.
#define ORX_TRY(result, function, ...)                                                                 \
    [&]<typename T>(T & place) __attribute__((always_inline))->int16_t {                               \
        if constexpr (requires { function(__VA_ARGS__, place); }) return function(__VA_ARGS__, place); \
        place = function(__VA_ARGS__);                                                                 \
        return 0;                                                                                      \
    }                                                                                                  \
    (result)

// The addresses of the loop's code for an operation.
struct Handler {
    // A distance from the label ADD_I, which fits in 32 bits where an address might not.
    int32_t alone;
    int32_t withStatement;  // when it is the first one of a statement
};

// With a table, only stores the address of each operation's code in it.
[[gnu::noinline, gnu::noclone]] int16_t run(Interpreter* interpreterOrNull, const Handler** handlersOut) {
    // The entries follow the order of the included table, and handlersOf indexes them by
    // Operation, so both orders must agree. The distances are valid for a single copy of this
    // function's code, and so it must be neither inlined nor cloned.
    static const Handler handlers[] = {
#define ORX_DISTANCE(label) int32_t(static_cast<char*>(&&label) - static_cast<char*>(&&ADD_I))
#define ORX_NAME(name) {ORX_DISTANCE(name), ORX_DISTANCE(name##_WITH_STATEMENT)},
#include "interp/code/operation_table.inc"
    };
    if (!interpreterOrNull) {
        *handlersOut = handlers;
        return 0;
    }

    Interpreter& interpreter = *interpreterOrNull;
    // Must be the same label that the distances in the table were measured from.
    const char* const start = static_cast<char*>(&&ADD_I);
    Activation* running = interpreter.activation;
    // Starts at the noted next instruction, so a run can also be taken up in the middle of a
    // procedure.
    Registers r{running->next, running->frame, running};
    // Stores the registers in the run when an error is thrown.
    struct PlaceNote {
        Interpreter& interpreter;
        // A reference, so the destructor sees the instruction that was current when the error was
        // thrown, not the one at the start.
        const Registers& place;

        ~PlaceNote() { interpreter.failed = place.ip; }
    } note{interpreter, r};
    // Shared by all operations: it must be set before a jump to `raise`, which passes it on.
    int16_t failure = 0;

// There is no central dispatch: this is expanded at the end of each operation, and the distance
// comes from the instruction itself.
#define ORX_GO goto*(start + r.ip->handler)
// The count includes the following instructions that only have data, such as large constants.
#define ORX_NEXT(count) \
    do {                \
        r.ip += count;  \
        ORX_GO;         \
    } while (0)
// Instructions have the address itself, as a lookup would delay each of them.
#define ORX_JUMP(target)                                          \
    do {                                                          \
        r.ip = orxAddressIn<const Instruction>(uint32_t(target)); \
        ORX_GO;                                                   \
    } while (0)
// After a call that may have changed the running procedure. Without a next instruction, the run ends.
#define ORX_CONTINUE(instruction)              \
    do {                                       \
        r.ip = instruction;                    \
        if (!r.ip) [[unlikely]]                \
            return interpreter.result;         \
        r.activation = interpreter.activation; \
        r.frame = r.activation->frame;         \
        ORX_GO;                                \
    } while (0)

// Each operation has a second entry for the beginning of a statement.
#define ORX_CODE(name)                                                                                     \
    name##_WITH_STATEMENT : r.activation->statement = r.ip;                                                \
    if (--interpreter.countdown < 0 || interpreter.attention.load(std::memory_order_relaxed)) [[unlikely]] \
        goto beginStatement;                                                                               \
    r.ip++;                                                                                                \
    name:

    ORX_GO;

// Reached when the countdown falls below 0 or attention is asked for. The instruction pointer
// still stands on the beginning of the statement, and BeginStatement decides where to go on.
beginStatement:
    ORX_CONTINUE(interpreter.BeginStatement(r.ip, false));
// The pointer still stands on the failed instruction. Raise gives the instruction to go on with,
// or null to end the run.
raise:
    ORX_CONTINUE(interpreter.Raise(failure));

// The result goes to a local first and reaches the frame only on success, so a failed computation
// leaves its target slot as it was.
#define ORX_COMPUTE(type, step, function, ...)            \
    do {                                                  \
        type result;                                      \
        failure = ORX_TRY(result, function, __VA_ARGS__); \
        if (failure) [[unlikely]]                         \
            goto raise;                                   \
        r.Put<type>(r.ip->a, result);                     \
        ORX_NEXT(step);                                   \
    } while (0)
// Makes two operations: one with both operands in the frame, and one with a constant on the right.
// A constant of more than 4 bytes takes the next instruction, hence the step of 2.
#define ORX_BINARY(name, function, type)                                        \
    ORX_CODE(name);                                                             \
    ORX_COMPUTE(type, 1, function, r.Get<type>(r.ip->b), r.Get<type>(r.ip->c)); \
    ORX_CODE(name##_K);                                                         \
    ORX_COMPUTE(type, sizeof(type) > 4 ? 2 : 1, function, r.Get<type>(r.ip->b), r.Constant<type>(r.ip->c));
// Makes four operations. Two store the result, where negating the bool gives -1 for true and 0 for
// false. The other two jump if the comparison holds, without storing anything; their operands move
// to `a` and `b`, because `c` has the target.
#define ORX_COMPARE(name, opposite, function, type)                                      \
    ORX_CODE(name);                                                                      \
    r.Put<int16_t>(r.ip->a, -function(r.Get<type>(r.ip->b), r.Get<type>(r.ip->c)));      \
    ORX_NEXT(1);                                                                         \
    ORX_CODE(name##_K);                                                                  \
    r.Put<int16_t>(r.ip->a, -function(r.Get<type>(r.ip->b), r.Constant<type>(r.ip->c))); \
    ORX_NEXT(sizeof(type) > 4 ? 2 : 1);                                                  \
    ORX_CODE(name##_JUMP);                                                               \
    if (function(r.Get<type>(r.ip->a), r.Get<type>(r.ip->b))) ORX_JUMP(r.ip->c);         \
    ORX_NEXT(1);                                                                         \
    ORX_CODE(name##_JUMP_K);                                                             \
    if (function(r.Get<type>(r.ip->a), r.Constant<type>(r.ip->b))) ORX_JUMP(r.ip->c);    \
    ORX_NEXT(sizeof(type) > 4 ? 2 : 1);
#define ORX_UNARY(name, function, from, to) \
    ORX_CODE(name);                         \
    ORX_COMPUTE(to, 1, function, r.Get<from>(r.ip->b));
#define ORX_LOAD(name, place, type)    \
    ORX_CODE(name);                    \
    load<type, place>(interpreter, r); \
    ORX_NEXT(1);
// Here `a` and `c` describe the target and `b` is the slot of the value, whereas in a load `a` is
// the target slot.
#define ORX_STORE(name, place, type)                                         \
    ORX_CODE(name);                                                          \
    writeShared<type>(place::At(r, r.ip->a, r.ip->c), r.Get<type>(r.ip->b)); \
    ORX_NEXT(1);
// Takes two instructions, as the constant that is added to the subscript is in the second one. The
// place is that of the array's descriptor, not of its elements.
#define ORX_GET_ELEMENT(name, place, number, result, get)                                    \
    ORX_CODE(name);                                                                          \
    r.Put<result>(r.ip->a, get(elementAt(place::At(r, r.ip->b, 0), r.Subscript<number>()))); \
    ORX_NEXT(2);
// Gives the cell of the element instead of its value. The second form has a subscript of 32 bits,
// which elementAt still checks against the range of 16 bits.
#define ORX_ELEMENT(name, place)                               \
    ORX_GET_ELEMENT(name, place, int16_t, uint32_t, orxCellOf) \
    ORX_GET_ELEMENT(name##_L, place, int32_t, uint32_t, orxCellOf)
#define ORX_LOAD_ELEMENT(name, place, type)                       \
    ORX_GET_ELEMENT(name, place, int16_t, type, readShared<type>) \
    ORX_GET_ELEMENT(name##_L, place, int32_t, type, readShared<type>)
#define ORX_PUT_ELEMENT(name, place, number, type, value)                                 \
    ORX_CODE(name);                                                                       \
    writeShared<type>(elementAt(place::At(r, r.ip->a, 0), r.Subscript<number>()), value); \
    ORX_NEXT(2);
// A constant of more than 4 bytes shares the second instruction with the constant part of the
// subscript, so the step stays 2.
#define ORX_STORE_ELEMENT(name, place, type)                                   \
    ORX_PUT_ELEMENT(name, place, int16_t, type, r.Get<type>(r.ip->b))          \
    ORX_PUT_ELEMENT(name##_L, place, int32_t, type, r.Get<type>(r.ip->b))      \
    ORX_PUT_ELEMENT(name##_K, place, int16_t, type, r.Constant<type>(r.ip->b)) \
    ORX_PUT_ELEMENT(name##_L_K, place, int32_t, type, r.Constant<type>(r.ip->b))
// Unlike in the operations for one dimension, `b` of the second instruction is the slot of the
// second subscript and not a constant to add.
#define ORX_GET_TABLE(name, place, type, get)                                             \
    ORX_CODE(name);                                                                       \
    r.Put<type>(r.ip->a, get(elementAt(place::At(r, r.ip->b, 0), r.Get<int16_t>(r.ip->c), \
                                       r.Get<int16_t>(r.ip[1].b))));                      \
    ORX_NEXT(2);
// The loads differ only in width. They move the bits unchanged, so types of the same size can
// share one operation.
#define ORX_TABLE(place, name)                                                 \
    ORX_GET_TABLE(name##_TABLE_ELEMENT, place, uint32_t, orxCellOf)            \
    ORX_GET_TABLE(LOAD_##name##_TABLE2, place, uint16_t, readShared<uint16_t>) \
    ORX_GET_TABLE(LOAD_##name##_TABLE4, place, uint32_t, readShared<uint32_t>) \
    ORX_GET_TABLE(LOAD_##name##_TABLE8, place, uint64_t, readShared<uint64_t>)
// The plain forms write over their target without looking at what it had. The forms with _TO are
// for targets that may own something, which computeVariable checks first. Each comes with the
// right operand in the frame or as a constant behind the instruction.
#define ORX_VARIANT(name, operation)                                                                        \
    ORX_CODE(name);                                                                                         \
    compute<operators::operation>(interpreter, r.Variant(r.ip->a), r.Variant(r.ip->b), r.Variant(r.ip->c)); \
    ORX_NEXT(1);                                                                                            \
    ORX_CODE(name##_K);                                                                                     \
    compute<operators::operation>(interpreter, r.Variant(r.ip->a), r.Variant(r.ip->b), r.VariantBehind());  \
    ORX_NEXT(2);                                                                                            \
    ORX_CODE(name##_TO);                                                                                    \
    computeVariable<operators::operation>(interpreter, r.Variant(r.ip->a), r.Variant(r.ip->b),              \
                                          r.Variant(r.ip->c));                                              \
    ORX_NEXT(1);                                                                                            \
    ORX_CODE(name##_TO_K);                                                                                  \
    computeVariable<operators::operation>(interpreter, r.Variant(r.ip->a), r.Variant(r.ip->b),              \
                                          r.VariantBehind());                                               \
    ORX_NEXT(2);
// Adds to the four forms two that jump when the comparison doesn't hold, and so need no slot for
// its result.
#define ORX_VARIANT_COMPARE(name, operation)                                                                 \
    ORX_VARIANT(name, operation)                                                                             \
    ORX_CODE(name##_UNLESS);                                                                                 \
    if (!holds<operators::operation>(interpreter, r.Variant(r.ip->a), r.Variant(r.ip->b)))                   \
        ORX_JUMP(r.ip->c);                                                                                   \
    ORX_NEXT(1);                                                                                             \
    ORX_CODE(name##_UNLESS_K);                                                                               \
    if (!holds<operators::operation>(interpreter, r.Variant(r.ip->a), r.VariantBehind())) ORX_JUMP(r.ip->c); \
    ORX_NEXT(2);
#define ORX_FROM_VARIANT(name, type, variantType)                                       \
    ORX_CODE(name);                                                                     \
    r.Put<type>(r.ip->a, numberOf<type, variantType>(interpreter, r.Variant(r.ip->b))); \
    ORX_NEXT(1);
// Puts the bits of the slot into a Variant with the type given by `b`, without converting them.
#define ORX_TAG(name, type)                                                           \
    ORX_CODE(name);                                                                   \
    quickly::putBits(r.Variant(r.ip->a), ORX_VARTYPE(r.ip->b), r.Get<type>(r.ip->c)); \
    ORX_NEXT(1);
// The variable, step and limit take all three operands, so the target of the jump is in the second
// instruction, which is stepped over when the loop ends.
#define ORX_FOR(name, type)                    \
    ORX_CODE(name);                            \
    if (forNext<type>(r)) ORX_JUMP(r.ip[1].c); \
    ORX_NEXT(2);
// Expands to nothing, as the operations that the table lists in this way have their code written
// out below.
#define ORX_OPERATION(name)
#include "interp/code/operation_table.inc"

    ORX_TABLE(Frame, FRAME)
    ORX_TABLE(Module, MODULE)
    ORX_TABLE(Pointer, POINTER)

    ORX_CODE(SET2);
    r.Put<uint16_t>(r.ip->a, uint16_t(r.ip->b));
    ORX_NEXT(1);
    ORX_CODE(SET4);
    r.Put<int32_t>(r.ip->a, r.ip->b);
    ORX_NEXT(1);
    ORX_CODE(SET8);
    // The constant spans `b` and `c`, so unlike other constants of 8 bytes it needs no second
    // instruction.
    r.Put<uint64_t>(r.ip->a, readAt<uint64_t>(&r.ip->b));
    ORX_NEXT(1);
    ORX_CODE(ADDRESS_FRAME);
    r.Put<uint32_t>(r.ip->a, orxCellOf(r.frame + r.ip->b));
    ORX_NEXT(1);
    ORX_CODE(ADDRESS_MODULE);
    r.Put<uint32_t>(r.ip->a, orxCellOf(r.activation->moduleData + r.ip->b));
    ORX_NEXT(1);
    ORX_CODE(ADDRESS_POINTER);
    // The sum wraps in 32 bits, so a negative offset works: adding -4 as an unsigned number moves
    // the cell back by 4.
    r.Put<uint32_t>(r.ip->a, r.Get<uint32_t>(r.ip->b) + uint32_t(r.ip->c));
    ORX_NEXT(1);
    ORX_CODE(CONTEXT);
    // The cast comes before the address is turned into a cell, as the address of a base class may
    // differ from that of the whole object.
    r.Put<uint32_t>(r.ip->a, orxCellOf(static_cast<orxContext*>(&interpreter.thread)));
    ORX_NEXT(1);
    ORX_CODE(OBJECT);
    {
        auto* variable = orxAddressIn<ObjectCell>(r.Get<uint32_t>(r.ip->b));
        // The variable is read directly only if objects needn't be checked and no other thread
        // runs that could change it meanwhile. In the other cases, and if the variable is empty,
        // findObject does the work.
        bool isLookedAt = interpreter.checksObjects || Interpreter::HasOtherThreads();
        uint32_t object = isLookedAt ? 0 : readAt<uint32_t>(variable);
        if (!object) [[unlikely]]
            object = findObject(interpreter, variable, r.ip->c);
        r.Put<uint32_t>(r.ip->a, object);
        ORX_NEXT(1);
    }
    ORX_CODE(SAME_V);
    // Negated so that true is stored as -1, as by the other comparisons.
    r.Put<int16_t>(r.ip->a, -isSameVariant(r.Variant(r.ip->b), r.Variant(r.ip->c)));
    ORX_NEXT(1);
    ORX_CODE(CONDITION);
    r.Put<int16_t>(r.ip->a, conditionOf(interpreter, r.Variant(r.ip->b)));
    ORX_NEXT(1);
    ORX_CODE(ASSIGN_FRAME);
    assignVariant(interpreter, r.Variant(r.ip->a), r.Variant(r.ip->b));
    ORX_NEXT(1);
    ORX_CODE(ASSIGN_POINTER);
    assignVariant(interpreter, *reinterpret_cast<ORX_VARIANT*>(Pointer::At(r, r.ip->a, r.ip->c)),
                  r.Variant(r.ip->b));
    ORX_NEXT(1);
    ORX_CODE(MOVE_FRAME);
    moveVariant(interpreter, r.Variant(r.ip->a), r.Variant(r.ip->b));
    ORX_NEXT(1);
    ORX_CODE(MOVE_TEXT);
    moveText(interpreter.thread, *orxAddressIn<ORX_DESCR>(r.Get<uint32_t>(r.ip->a)),
             *orxAddressIn<ORX_DESCR>(r.Get<uint32_t>(r.ip->b)));
    ORX_NEXT(1);
    ORX_CODE(LEND_TEXT);
    // Without other threads, the slot keeps the cell of the text itself and nothing is copied.
    // With them, the text could change during its use, so the slot is pointed at what keepText
    // returns.
    if (Interpreter::HasOtherThreads()) [[unlikely]]
        r.Put<uint32_t>(r.ip->a,
                        orxCellOf(keepText(interpreter, *orxAddressIn<ORX_DESCR>(r.Get<uint32_t>(r.ip->a)))));
    ORX_NEXT(1);
    ORX_CODE(APPEND_TEXT);
    appendDescr(interpreter.thread, *orxAddressIn<ORX_DESCR>(r.Get<uint32_t>(r.ip->a)),
                textOf(*orxAddressIn<ORX_DESCR>(r.Get<uint32_t>(r.ip->b))));
    ORX_NEXT(1);
    ORX_CODE(CLEAR_VARIANT);
    // The error comes back as a code and is thrown from here, unlike those of computations, which
    // go to `raise`.
    if (ORX_ERROR error = clearVariant(interpreter.thread, r.Variant(r.ip->a))) fail(error);
    ORX_NEXT(1);
    ORX_CODE(CLEAR_TEXT);
    // The descriptor lies in the frame itself; the operations on texts above find theirs through a
    // cell.
    freeStringDescr(*reinterpret_cast<ORX_DESCR*>(r.frame + r.ip->a));
    ORX_NEXT(1);
    ORX_CODE(KEEP_VARIANT);
    keepVariant(interpreter, r.frame + r.ip->a);
    ORX_NEXT(1);
    ORX_CODE(KEEP_RESULT);
    // The slot has the cell of the Variant, while KEEP_VARIANT passes the address of the slot
    // itself.
    keepVariant(interpreter, orxAddressIn(r.Get<uint32_t>(r.ip->a)));
    ORX_NEXT(1);
    ORX_CODE(PROTECT);
    protectVariant(interpreter, r.Variant(r.ip->a));
    ORX_NEXT(1);

    ORX_CODE(STATEMENT);  // the statement before it has no operation
    // The entry for statements has already stepped over this instruction, so the pointer stands on
    // the next one and nothing is added.
    ORX_NEXT(0);
    ORX_CODE(BREAKPOINT);
    r.activation->statement = r.ip;
    // Calls BeginStatement without looking at the countdown or attention, and tells it with `true`
    // that a breakpoint was reached.
    ORX_CONTINUE(interpreter.BeginStatement(r.ip, true));
    ORX_CODE(JUMP);
    ORX_JUMP(r.ip->c);
    ORX_CODE(JUMP_TRUE);
    // Any number but 0 counts as true, not just -1.
    if (r.Get<uint16_t>(r.ip->a)) ORX_JUMP(r.ip->c);
    ORX_NEXT(1);
    ORX_CODE(JUMP_FALSE);
    if (!r.Get<uint16_t>(r.ip->a)) ORX_JUMP(r.ip->c);
    ORX_NEXT(1);

    ORX_CODE(JUMP_UNLESS_AND);
    // The operands are combined bit by bit, so 1 and 2 give 0 and the jump is taken, though
    // neither of them is 0.
    if (!(r.Get<uint16_t>(r.ip->a) & r.Get<uint16_t>(r.ip->b))) ORX_JUMP(r.ip->c);
    ORX_NEXT(1);
    ORX_CODE(JUMP_UNLESS_OR);
    if (!(r.Get<uint16_t>(r.ip->a) | r.Get<uint16_t>(r.ip->b))) ORX_JUMP(r.ip->c);
    ORX_NEXT(1);
    ORX_CODE(PASS_LOCKS);
    // Without locks, the following instruction is skipped.
    if (!r.activation->locks) ORX_NEXT(2);
    ORX_NEXT(1);

    ORX_CODE(CALL);
    {
        Activation& caller = *r.activation;
        CalledCode& known = calledCode(*r.ip);
        PreparedCode* code = known.code.load(std::memory_order_acquire);
        uint8_t* top = r.frame + r.ip->b;
        // Preparing is needed for the first call, and again whenever the stack has too little room
        // for the code at this depth. The test of the stack needs the code, so it comes second.
        if (!code || top + code->stackNeed > interpreter.stackEnd) [[unlikely]] {
            code = interpreter.PrepareCall(uint16_t(r.ip->a), top);
            // This order matters: a thread that finds `code` set must also find the entry.
            known.entry.store(code->entry, std::memory_order_relaxed);
            known.code.store(code, std::memory_order_release);
        }
        // Behind the call and its cache. LEAVE takes up the caller here.
        caller.next = r.ip + 2;
        // Activations lie one behind the other, so the called one is next to its caller, and LEAVE
        // gets back by subtracting 1.
        Activation& called = (&caller)[1];
        // The called procedure gets the module data and the object of its caller, and no module is
        // entered.
        called.moduleData = caller.moduleData;
        called.object = caller.object;
        called.enteredModule = false;
        interpreter.Begin(called, *code, top);
        r.ip = known.entry.load(std::memory_order_relaxed);
        r.frame = top + frameStart;
        r.activation = &called;
        ORX_GO;
    }
    ORX_CODE(LEAVE);
    {
        Activation& ended = *r.activation;
        // The short way is only for a procedure that has nothing to clean up and has left no
        // temporary values. All else goes through Leave.
        if (r.ip->a || ended.needsCleanUp || interpreter.temporaryCount != ended.firstTemporary) [[unlikely]]
            ORX_CONTINUE(interpreter.Leave(r.ip));
        // The activation is kept both in the register and in the interpreter, and both have to go
        // back to the caller.
        r.activation = interpreter.activation = &ended - 1;
        // The caller still has temporary values of its own, so its next statement must go through
        // BeginStatement.
        if (interpreter.temporaryCount != r.activation->firstTemporary) [[unlikely]]
            interpreter.attention.store(true, std::memory_order_relaxed);
        r.frame = r.activation->frame;
        r.ip = r.activation->next;
        ORX_GO;
    }
    ORX_CODE(BUILTIN);
    // Noted before the call, so that the place in the code is known outside of the loop while the
    // routine runs.
    r.activation->next = r.ip;
    // `c` works as a mask and saves a branch: -1 subtracts the whole cost from the countdown, and
    // 0 subtracts nothing.
    interpreter.countdown -= interpreter.routineCost & r.ip->c;
    builtinEntries[size_t(r.ip->a)].call(interpreter.thread, r.frame + r.ip->b);
    // A routine reports an error or a suspension in the thread instead of throwing, so both are
    // looked for after the call.
    if (interpreter.thread.HasError() || interpreter.thread.suspendState) [[unlikely]]
        ORX_CONTINUE(interpreter.EndRoutine(r.ip));
    ORX_NEXT(1);
    ORX_CODE(LOCKED_BUILTIN);
    ORX_CONTINUE(callLockedBuiltin(interpreter, r.frame + r.ip->b, r.ip));
    ORX_CODE(INVOKE);
    // The address of the NativeCall spans `b` and `c`, which leaves `a` for the place of the
    // arguments in the frame.
    ORX_CONTINUE(callNative(interpreter, *readAt<const NativeCall*>(&r.ip->b), r.frame + r.ip->a, r.ip));
    ORX_CODE(ROUTINE);
    {
        Stack stack(interpreter, r.frame, r.ip, r.activation->code->pcode);
        // Such a routine can't change the flow, so the loop goes on with its registers. CONTROL is
        // for routines that return the next instruction and may change the procedure.
        Routines::Of(*r.ip).run(stack);
        ORX_NEXT(1);
    }
    ORX_CODE(CONTROL);
    {
        Stack stack(interpreter, r.frame, r.ip, r.activation->code->pcode);
        ORX_CONTINUE(Routines::Of(*r.ip).control(stack));
    }
}

}  // namespace

// Filled while the program initializes its static variables, so handlerOf and statementHandlerOf
// must not be called from initializers elsewhere that may run earlier.
static const Handler* const handlers = [] {
    const Handler* table;
    run(nullptr, &table);
    return table;
}();

static const Handler& handlersOf(Operation operation) {
    return handlers[size_t(operation)];
}

int32_t handlerOf(Operation operation) {
    return handlersOf(operation).alone;
}

int32_t statementHandlerOf(Operation next) {
    // A breakpoint has its own way of beginning a statement. The entry of STATEMENT is given for
    // it, which counts the statement and then steps to the breakpoint as a separate instruction.
    return handlersOf(next == Operation::BREAKPOINT ? Operation::STATEMENT : next).withStatement;
}

int16_t runLoop(Interpreter& interpreter) {
    // The activation must have its next instruction and frame set before, as the registers are
    // loaded from there. A thrown error passes through to the caller once its place has been
    // noted.
    return run(&interpreter, nullptr);
}
