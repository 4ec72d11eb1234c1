#include <cstring>

#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "core/threads/thread_block.h"
#include "core/values/array.h"
#include "core/values/typed_data.h"
#include "interp/interpreter.h"
#include "interp/modules/data_types.h"
#include "interp/ops/objects.h"
#include "interp/ops/routines.h"
#include "interp/ops/statement_lock.h"

// Elements of arrays, ReDim and Erase.

// ---- Elements

// Pops one subscript for each dimension, the last one first.
static uint16_t popIndex(orxStack& stack, const ORX_ARRAY_BLOCK& block) {
    int index = 0;
    for (int dimension = block.dimensions - 1; dimension >= 0; dimension--) {
        ORX_BOUNDS bounds = block.Bounds()[dimension];
        int16_t subscript = stack.Pop<int16_t>();
        if (subscript < bounds.lower || subscript > bounds.upper)
            throw orxError(Message::SubscriptOutOfRange);
        index = index * (bounds.upper - bounds.lower + 1) + (subscript - bounds.lower);
    }
    return uint16_t(index);
}

static uint16_t pushElement(orxStack& stack, int dimensions) {
    ORX_ARRAY_BLOCK* block = orxArrayBlock(*stack.PopAddress<ORX_DESCR>());
    if (!block || block->dimensions == 0 || (dimensions && block->dimensions != dimensions)) {
        throw orxError(Message::SubscriptOutOfRange);
    }
    uint16_t index = popIndex(stack, *block);
    stack.PushAddress(block->Elements() + size_t{index} * block->elementSize);
    return index;
}

// How many subscripts there are shows only here, and with them how much is left on the stack.
static const orxInstruction* index(orxStack& stack) {
    pushElement(stack, 0);
    return stack.GoOnBehind(0);
}
static const orxInstruction* indexAndSave(orxStack& stack) {
    uint16_t place = pushElement(stack, 0);
    orxWrite<uint16_t>(stack.Frame(stack.SignedWord()), place);
    return stack.GoOnBehind(2);
}

static void indexDynamic(orxStack& stack) {
    pushElement(stack, stack.Word());
}
static void indexDynamicAndSave(orxStack& stack) {
    uint16_t place = pushElement(stack, stack.Word());
    orxWrite<uint16_t>(stack.Frame(stack.SignedWord(2)), place);
}

// ---- ReDim and Erase

// Whoever resizes an array: the statement for that, which has nothing else on the stack, or a routine of the
// host, whose caller may have elements.
enum class Resizer { Statement, Host };

// Other runs may use any array but those of this one's own procedures.
static bool isInUse(const orxInterpreter& interpreter, const ORX_DESCR& array, Resizer resizer) {
    auto* place = reinterpret_cast<const uint8_t*>(&array);
    bool isOwn = place >= interpreter.StackStart() && place < interpreter.stackEnd;
    bool hasOthers = KeptValues::HasSeveralRuns() || orxInterpreter::HasCompany();
    if (!isOwn && hasOthers) return true;
    KeptValue elements{.elements = array};
    return resizer == Resizer::Statement ? interpreter.HasAfterStatement(elements)
                                         : interpreter.HasInStatement(elements);
}

// Whoever may still have an address in the old elements can use them until its statement has ended. What is
// written there late is lost.
static ORX_ERROR letGo(orxInterpreter& interpreter, const orxDataTypes& types, const ORX_DESCR& variable,
                       ORX_DESCR old) {
    if (interpreter.kept.Keep({.elements = old, .variable = &variable})) return 0;
    ORX_ERROR error = ApplyDataOpToArray(interpreter.thread, types, old, orxDataOperation::Release);
    orxHeap::Free(old.data);
    return error;
}

// Everybody finds the old block or the whole new one, which takes over the first elements.
static ORX_ERROR exchangeBlock(orxInterpreter& interpreter, ORX_DESCR& array, const orxDataTypes& types,
                               std::span<const ORX_BOUNDS> bounds, uint16_t keptCount) {
    orxContext& context = interpreter.thread;
    ORX_ARRAY_BLOCK header = *orxArrayBlock(array);
    ORX_DESCR made = orxNewArray(context.Heap(), header, bounds, true);
    ORX_ERROR error = ApplyDataOpToArray(context, types, made, orxDataOperation::Initialise, keptCount);
    ORX_DESCR old = array;
    {
        orxLockGuard objects(objectVariablesLock);
        std::memcpy(orxArrayBlock(made)->Elements(), orxArrayBlock(old)->Elements(),
                    size_t{keptCount} * header.elementSize);
        old.length = keptCount;
        ApplyDataOpToArray(context, types, old, orxDataOperation::Duplicate);
        old.length = array.length;
        orxExchangeArray(array, made);
    }
    ORX_ERROR releaseError = letGo(interpreter, types, array, old);
    return error ? error : releaseError;
}

static int32_t checkBounds(const ORX_ARRAY_BLOCK& block, std::span<const ORX_BOUNDS> bounds, bool preserve) {
    if (bounds.empty() || (block.dimensions && block.dimensions != bounds.size())) return -1;
    for (size_t i = 0; preserve && i < bounds.size(); i++) {
        ORX_BOUNDS old = block.Bounds()[i];
        bool mayGrow = i == bounds.size() - 1;
        if (bounds[i].lower != old.lower || (!mayGrow && bounds[i].upper != old.upper)) return -1;
    }
    for (ORX_BOUNDS pair : bounds)
        if (pair.lower > pair.upper) return -1;
    return orxCountElements(bounds);
}

static ORX_ERROR redim(orxContext& context, ORX_DESCR& array, std::span<const ORX_BOUNDS> bounds,
                       bool preserve, Resizer resizer) {
    orxInterpreter* interpreter = context.Thread() ? context.Thread()->interpreter.get() : nullptr;
    ORX_ARRAY_BLOCK* block = orxArrayBlock(array);
    if (!(array.flags & orxDescriptorFlag::dynamicArray) || !block) return Message::DuplicateDefinition;
    preserve = preserve && block->dimensions;
    int32_t count = checkBounds(*block, bounds, preserve);
    if (count < 0) return Message::SubscriptOutOfRange;

    orxDataTypes types = orxTypesOf(*context.Instance(), *block);
    uint16_t keptCount = preserve ? std::min<uint16_t>(array.length, uint16_t(count)) : 0;
    if (interpreter && isInUse(*interpreter, array, resizer))
        return exchangeBlock(*interpreter, array, types, bounds, keptCount);
    ORX_ERROR error = ApplyDataOpToArray(context, types, array, orxDataOperation::Release, keptCount);
    size_t start = size_t(ORX_ARRAY_BLOCK::ElementsOffset(int(bounds.size())));
    size_t kept = start + size_t{keptCount} * block->elementSize;
    size_t bytes = start + size_t(count) * block->elementSize;
    block = static_cast<ORX_ARRAY_BLOCK*>(orxHeap::Resize(block, bytes));
    if (!block) return Message::OutOfMemory;
    array.data = reinterpret_cast<char*>(block);
    block->dimensions = uint8_t(bounds.size());
    std::copy(bounds.begin(), bounds.end(), block->Bounds());
    std::memset(reinterpret_cast<char*>(block) + kept, 0, bytes - kept);
    array.length = uint16_t(count);
    array.flags &= uint16_t(~orxDescriptorFlag::emptyArray);
    ORX_ERROR initialError =
        ApplyDataOpToArray(context, types, array, orxDataOperation::Initialise, keptCount);
    return error ? error : initialError;
}

ORX_ERROR OrxRedim(orxInstance* instance, ORX_DESCR* descr, const ORX_BOUNDS* bounds, uint16_t dimensions,
                   uint16_t preserve) {
    return orxResultOf([&] {
        orxThread* thread = orxInstance::CurrentThread();
        bool isRunning = thread && &thread->instance == instance;
        orxContext& context = isRunning ? static_cast<orxContext&>(*thread) : *instance;
        return redim(context, *descr, {bounds, dimensions}, preserve & 1, Resizer::Host);
    });
}

namespace {

// Every lock under which another thread may use an array that the running procedure knows.
class ArrayLocks {
public:
    explicit ArrayLocks(const orxInterpreter& interpreter) : set(orxThreadBlock::Current().lockSet) {
        if (!orxInterpreter::HasCompany()) return;
        set.Save();
        isUsed = true;
        for (orxLock* lock : orxKnownLocks(interpreter)) set.Add(lock);
        set.AcquireAll();
    }
    ~ArrayLocks() {
        if (isUsed) set.Restore();
    }
    ArrayLocks(const ArrayLocks&) = delete;

private:
    orxLockSet& set;
    bool isUsed = false;
};

}  // namespace

template <bool preserve>
static void redimFromStack(orxStack& stack) {
    auto* array = stack.PopAddress<ORX_DESCR>();
    std::vector<ORX_BOUNDS> bounds(stack.Word());
    for (size_t i = bounds.size(); i-- > 0;) {
        bounds[i].upper = stack.Pop<int16_t>();
        bounds[i].lower = stack.Pop<int16_t>();
    }
    ArrayLocks locks(stack.interpreter);
    ORX_ERROR error = redim(stack.interpreter.thread, *array, bounds, preserve, Resizer::Statement);
    if (error) throw orxError(error);
}

// Whoever reads an object takes its class from the variable.
static void nameClasses(const orxDataTypes& types, ORX_DATATYPE type, uint8_t* value) {
    orxTypeCode code = orxTypeCodeOf(type);
    if (orxIsObjectType(code)) orxWrite<orxObjectCell>(value, {nullptr, types.ClassHandle(type), 0});
    if (code != orxTypeCode::Record) return;
    for (const orxModuleVariable& member : types.Record(type).members)
        nameClasses(types, member.type, value + member.offset);
}

// Of an array that keeps its block: a copy of that has them from then on.
static ORX_ERROR emptyElements(orxInterpreter& interpreter, const orxDataTypes& types, ORX_DESCR& array) {
    ORX_ARRAY_BLOCK& block = *orxArrayBlock(array);
    size_t bytes = size_t{array.length} * block.elementSize;
    if (orxIsNumericType(orxTypeCodeOf(block.elementType))) {
        std::memset(block.Elements(), 0, bytes);
        return 0;
    }
    size_t start = size_t(block.Elements() - reinterpret_cast<uint8_t*>(&block));
    ORX_DESCR old = array;
    old.data = static_cast<char*>(interpreter.thread.Heap().Alloc(start + bytes));
    if (!old.data) return Message::OutOfMemory;
    {
        orxLockGuard objects(objectVariablesLock);
        std::memcpy(old.data, &block, start + bytes);
        std::memset(block.Elements(), 0, bytes);
        for (int i = 0; i < array.length; i++)
            nameClasses(types, block.elementType, block.Elements() + size_t(i) * block.elementSize);
    }
    return letGo(interpreter, types, array, old);
}

static void erase(orxStack& stack) {
    orxInterpreter& interpreter = stack.interpreter;
    ORX_DESCR& array = *stack.PopAddress<ORX_DESCR>();
    ArrayLocks locks(interpreter);
    ORX_ARRAY_BLOCK* block = orxArrayBlock(array);
    if (!block) return;
    orxDataTypes types = orxTypesOf(interpreter.instance, *block);
    ORX_ERROR error = 0;
    if (!(array.flags & orxDescriptorFlag::dynamicArray))
        error = emptyElements(interpreter, types, array);
    else if (block->dimensions)
        error = exchangeBlock(interpreter, array, types, {}, 0);
    if (error) throw orxError(error);
}

static constexpr orxRoutine ofUnknownDepth(orxOpcode opcode,
                                           const orxInstruction* (*control)(orxStack& stack)) {
    return {opcode, 0, 0, nullptr, control, orxResultPlace::Unknown};
}

static const orxRoutines family{
    ofUnknownDepth(orxOpcode::ARRAY_INDEX, index),
    ofUnknownDepth(orxOpcode::ARRAY_INDEX_SAVE, indexAndSave),
    {orxOpcode::DYNARRAY_INDEX, 1, 1, indexDynamic},
    {orxOpcode::DYNARRAY_INDEX_SAVE, 1, 1, indexDynamicAndSave},
    {orxOpcode::REDIM, 1, 0, redimFromStack<false>},
    {orxOpcode::REDIM_PRESERVE, 1, 0, redimFromStack<true>},
    {orxOpcode::ERASE, 1, 0, erase},
};
