/*
 * Computes the addresses of array elements for the index instructions, and carries out ReDim and
 * Erase for running code and ReDim for the host. Other statements, runs or threads may still hold
 * addresses of elements, and most steps follow from that. ReDim resizes an array in place if
 * nobody else uses it. Otherwise exchangeBlock puts in a new block, redirects references to the
 * kept elements and hands the old block to letGo. Running code pops its operands first and then
 * holds ArrayLocks during the change.
 */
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

// Pops the subscripts, the last one first.
static uint16_t popIndex(Stack& stack, const ORX_ARRAY_BLOCK& block) {
    // Works from the last dimension to the first, so the first one varies fastest in memory. For
    // bounds 0 To 2 and 1 To 4, the subscripts 2 and 3 give 0 * 4 + (3 - 1) = 2, then 2 * 3 + (2 -
    // 0) = 8.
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

static uint16_t pushElement(Stack& stack, int dimensions) {
    ORX_ARRAY_BLOCK* block = arrayBlock(*stack.PopAddress<ORX_DESCR>());
    // An array without a block or dimensions has no elements yet. If the instruction gives a
    // number of dimensions, it must match before popIndex runs, as that pops one value for each
    // dimension of the block.
    if (!block || block->dimensions == 0 || (dimensions && block->dimensions != dimensions)) {
        throw orxError(Message::SubscriptOutOfRange);
    }
    uint16_t index = popIndex(stack, *block);
    stack.PushAddress(block->Elements() + size_t{index} * block->elementSize);
    return index;
}

static void index(Stack& stack) {
    pushElement(stack, 0);
}
static void indexAndSave(Stack& stack) {
    uint16_t place = pushElement(stack, 0);
    writeAt<uint16_t>(stack.Frame(stack.SignedWord()), place);
}

static void indexDynamic(Stack& stack) {
    pushElement(stack, stack.Word());
}
static void indexDynamicAndSave(Stack& stack) {
    uint16_t place = pushElement(stack, stack.Word());
    writeAt<uint16_t>(stack.Frame(stack.SignedWord(2)), place);
}

// ---- ReDim and Erase

// Whether another run may use the array, which isn't one of this run's procedures. `top` is the top of the
// working stack, or null in a routine of the host.
static bool isInUse(const Interpreter& interpreter, const ORX_DESCR& array, const uint8_t* top) {
    auto* place = reinterpret_cast<const uint8_t*>(&array);
    // An array outside this run's own stack can be reached by others, whose references aren't
    // examined. It counts as used as soon as there are other runs or threads.
    bool isOwn = place >= interpreter.StackStart() && place < interpreter.stackEnd;
    bool hasOthers = KeptValues::HasSeveralRuns() || Interpreter::HasOtherThreads();
    if (!isOwn && hasOthers) return true;
    KeptValue elements{.elements = array};
    return top ? interpreter.HasOnStack(elements, top) : interpreter.HasInStatement(elements);
}

// Keeps the old elements until the statements that may have their addresses have ended. Values that these
// store there are lost.
static ORX_ERROR letGo(Interpreter& interpreter, const DataTypes& types, const ORX_DESCR& variable,
                       ORX_DESCR old) {
    // If Keep returns true, it has taken the block, which must not be freed here. Otherwise the
    // elements and the block go at once.
    if (interpreter.kept.Keep({.elements = old, .variable = &variable})) return 0;
    ORX_ERROR error = applyDataOpToArray(interpreter.thread, types, old, DataOperation::Release);
    orxHeap::Free(old.data);
    return error;
}

// Updates references to moved elements: parameters, loop variables, and the targets of statements that wait
// for a call.
static void moveReferences(const Interpreter& interpreter, uint8_t* from, uint8_t* to, size_t bytes) {
    auto move = [&](uint8_t* reference) {
        // The difference is unsigned, so one comparison excludes both sides. With from at 1000 and
        // 40 bytes, 1012 has the offset 12 and is moved; 1040 has 40, and 996 wraps to a huge
        // value, so both stay.
        auto offset = size_t(readAddress<uint8_t>(reference) - from);
        if (offset < bytes) writeAddress(reference, to + offset);
    };
    for (const Activation* run = interpreter.activations.get() + 1; run <= interpreter.activation; run++) {
        const PreparedCode& code = *run->code;
        size_t parameters = code.module.procedures[code.procedure].parameterTypes.size();
        for (size_t i = 0; i < parameters; i++) move(run->frame + argumentOffset(int(i)));
        for (int32_t slot : code.counterSlots) move(run->frame + slot);
        for (int32_t slot : code.KeptAddresses(run->statement)) move(run->frame + slot);
    }
}

// Replaces the block of an array atomically. The new one takes over the first elements.
static ORX_ERROR exchangeBlock(Interpreter& interpreter, ORX_DESCR& array, const DataTypes& types,
                               std::span<const ORX_BOUNDS> bounds, uint16_t keptCount) {
    orxContext& context = interpreter.thread;
    ORX_ARRAY_BLOCK header = *arrayBlock(array);
    ORX_DESCR made = newArray(context.Heap(), header, bounds, true);
    // Starts at keptCount, as the elements before it are overwritten by the copy below.
    ORX_ERROR error = applyDataOpToArray(context, types, made, DataOperation::Initialise, keptCount);
    ORX_DESCR old = array;
    {
        LockGuard objects(objectVariablesLock);
        std::memcpy(arrayBlock(made)->Elements(), arrayBlock(old)->Elements(),
                    size_t{keptCount} * header.elementSize);
        // After the copy both blocks hold the same values, so the old one gets duplicates, and
        // each can be released on its own. The shorter length limits this to the copied elements.
        // It is restored before the exchange, since letGo must release all old elements and
        // array.length is the new one by then.
        old.length = keptCount;
        applyDataOpToArray(context, types, old, DataOperation::Duplicate);
        old.length = array.length;
        exchangeArray(array, made);
    }
    // Only addresses of kept elements are moved. Others still point into the old block, which is
    // why letGo may have to keep it.
    moveReferences(interpreter, arrayBlock(old)->Elements(), arrayBlock(array)->Elements(),
                   size_t{keptCount} * header.elementSize);
    ORX_ERROR releaseError = letGo(interpreter, types, array, old);
    return error ? error : releaseError;
}

static orxError unfit(std::string reason) {
    return errorBecause(Message::SubscriptOutOfRange, std::move(reason));
}

// Returns the number of elements.
static uint16_t checkBounds(const ORX_ARRAY_BLOCK& block, std::span<const ORX_BOUNDS> bounds, bool preserve) {
    if (bounds.empty() || (block.dimensions && block.dimensions != bounds.size()))
        throw unfit("the array keeps its number of dimensions, " + std::to_string(block.dimensions));
    // The size of the last dimension has no effect in popIndex, where it only multiplies 0. So its
    // upper bound can change without moving an element: (2, 3) keeps the index 8 if 1 To 4 becomes
    // 1 To 6.
    for (size_t i = 0; preserve && i < bounds.size(); i++) {
        ORX_BOUNDS old = block.Bounds()[i];
        bool mayGrow = i == bounds.size() - 1;
        if (bounds[i].lower != old.lower || (!mayGrow && bounds[i].upper != old.upper))
            throw unfit("Preserve changes nothing but the last bound");
    }
    for (ORX_BOUNDS pair : bounds)
        if (pair.lower > pair.upper)
            throw unfit("an array can't go from " + std::to_string(pair.lower) + " to " +
                        std::to_string(pair.upper));
    int32_t count = countElements(bounds);
    if (count < 0) throw unfit("an array has up to " + std::to_string(longestArray) + " elements");
    return uint16_t(count);
}

static ORX_ERROR redim(orxContext& context, ORX_DESCR& array, std::span<const ORX_BOUNDS> bounds,
                       bool preserve, const uint8_t* top) {
    Interpreter* interpreter = context.Thread() ? context.Thread()->interpreter.get() : nullptr;
    ORX_ARRAY_BLOCK* block = arrayBlock(array);
    if (!(array.flags & descriptorFlag::dynamicArray) || !block) return Message::DuplicateDefinition;
    // An array without dimensions has nothing to preserve, and no old bounds to compare.
    preserve = preserve && block->dimensions;
    uint16_t count = checkBounds(*block, bounds, preserve);

    DataTypes types = typesOf(*context.Instance(), *block);
    uint16_t keptCount = preserve ? std::min(array.length, count) : 0;
    if (interpreter && isInUse(*interpreter, array, top))
        return exchangeBlock(*interpreter, array, types, bounds, keptCount);
    // Dropped elements are released before Resize, which may cut them off.
    ORX_ERROR error = applyDataOpToArray(context, types, array, DataOperation::Release, keptCount);
    size_t start = size_t(ORX_ARRAY_BLOCK::ElementsOffset(int(bounds.size())));
    size_t kept = start + size_t{keptCount} * block->elementSize;
    size_t bytes = start + size_t{count} * block->elementSize;
    block = static_cast<ORX_ARRAY_BLOCK*>(orxHeap::Resize(block, bytes));
    if (!block) return Message::OutOfMemory;
    array.data = reinterpret_cast<char*>(block);
    block->dimensions = uint8_t(bounds.size());
    std::copy(bounds.begin(), bounds.end(), block->Bounds());
    // Clears what lies behind the kept elements: if 10 of 15 elements of 4 bytes are kept, the
    // last 20 bytes. Elements are kept only with the same number of dimensions, so their offset in
    // the block is unchanged.
    std::memset(reinterpret_cast<char*>(block) + kept, 0, bytes - kept);
    array.length = count;
    array.flags &= uint16_t(~descriptorFlag::emptyArray);
    ORX_ERROR initialError = applyDataOpToArray(context, types, array, DataOperation::Initialise, keptCount);
    return error ? error : initialError;
}

ORX_ERROR OrxRedim(orxInstance* instance, ORX_DESCR* descr, const ORX_BOUNDS* bounds, uint16_t dimensions,
                   uint16_t preserve) {
    return resultOf([&] {
        // If the calling thread runs this instance, its own context is used, as its interpreter
        // may have the array in use. Otherwise the instance is the context.
        orxThread* thread = orxInstance::CurrentThread();
        bool isRunning = thread && &thread->instance == instance;
        orxContext& context = isRunning ? static_cast<orxContext&>(*thread) : *instance;
        return redim(context, *descr, {bounds, dimensions}, preserve & 1, nullptr);
    });
}

namespace {

// All locks of arrays that the running procedure can access.
class ArrayLocks {
public:
    explicit ArrayLocks(const Interpreter& interpreter) : set(ThreadBlock::Current().lockSet) {
        // Without other threads there is nothing to lock. isUsed stays false then, so the
        // destructor doesn't restore a set that wasn't saved.
        if (!Interpreter::HasOtherThreads()) return;
        set.Save();
        isUsed = true;
        for (ReentrantLock* lock : knownLocks(interpreter)) set.Add(lock);
        set.AcquireAll();
    }
    ~ArrayLocks() {
        if (isUsed) set.Restore();
    }
    ArrayLocks(const ArrayLocks&) = delete;

private:
    LockSet& set;
    bool isUsed = false;
};

}  // namespace

template <bool preserve>
static void redimFromStack(Stack& stack) {
    auto* array = stack.PopAddress<ORX_DESCR>();
    std::vector<ORX_BOUNDS> bounds(stack.Word());
    // The bounds come off the stack in reverse: for 0 To 2, 1 To 4 the pops give 4, 1, 2, 0.
    for (size_t i = bounds.size(); i-- > 0;) {
        bounds[i].upper = stack.Pop<int16_t>();
        bounds[i].lower = stack.Pop<int16_t>();
    }
    ArrayLocks locks(stack.interpreter);
    ORX_ERROR error = redim(stack.interpreter.thread, *array, bounds, preserve, stack.top);
    if (error) throw orxError(error);
}

// The class of an object is that of its variable.
static void nameClasses(const DataTypes& types, ORX_DATATYPE type, uint8_t* value) {
    TypeCode code = typeCodeOf(type);
    // Even an empty object variable needs its class handle, which clearing the memory has removed.
    // Records are followed into their members at any depth.
    if (isObjectType(code)) writeAt<ObjectCell>(value, {nullptr, types.ClassHandle(type), 0});
    if (code != TypeCode::Record) return;
    for (const ModuleVariable& member : types.Record(type).members)
        nameClasses(types, member.type, value + member.offset);
}

// Moves the old elements of an array that keeps its block to a copy. Without memory for that, they are
// released in place, if no other run uses them.
static ORX_ERROR emptyElements(Interpreter& interpreter, const DataTypes& types, ORX_DESCR& array,
                               const uint8_t* top) {
    ORX_ARRAY_BLOCK& block = *arrayBlock(array);
    size_t bytes = size_t{array.length} * block.elementSize;
    if (isNumericType(typeCodeOf(block.elementType))) {
        std::memset(block.Elements(), 0, bytes);
        return 0;
    }
    size_t start = size_t(block.Elements() - reinterpret_cast<uint8_t*>(&block));
    ORX_DESCR old = array;
    old.data = static_cast<char*>(interpreter.thread.Heap().Alloc(start + bytes));
    const bool isCopied = old.data;
    ORX_ERROR error = 0;
    if (!isCopied) {
        if (isInUse(interpreter, array, top)) return Message::OutOfMemory;
        error = applyDataOpToArray(interpreter.thread, types, array, DataOperation::Release);
    }
    {
        LockGuard objects(objectVariablesLock);
        // The values now belong to the copy, from which letGo releases them, so the block can be
        // cleared without a release. The lock also covers nameClasses, so its other holders see no
        // cell without a class.
        if (isCopied) std::memcpy(old.data, &block, start + bytes);
        std::memset(block.Elements(), 0, bytes);
        for (int i = 0; i < array.length; i++)
            nameClasses(types, block.elementType, block.Elements() + size_t(i) * block.elementSize);
    }
    return isCopied ? letGo(interpreter, types, array, old) : error;
}

static void erase(Stack& stack) {
    Interpreter& interpreter = stack.interpreter;
    ORX_DESCR& array = *stack.PopAddress<ORX_DESCR>();
    ArrayLocks locks(interpreter);
    ORX_ARRAY_BLOCK* block = arrayBlock(array);
    if (!block) return;
    DataTypes types = typesOf(interpreter.instance, *block);
    ORX_ERROR error = 0;
    // A fixed array keeps its block and gets empty values. A dynamic one gets a block without
    // dimensions, which a later redim needs for the type and size of the elements. If it has no
    // dimensions already, it is left alone.
    if (!(array.flags & descriptorFlag::dynamicArray))
        error = emptyElements(interpreter, types, array, stack.top);
    else if (block->dimensions)
        error = exchangeBlock(interpreter, array, types, {}, 0);
    if (error) throw orxError(error);
}

static const Routines family{
    {Opcode::ARRAY_INDEX, 1, 1, index},
    {Opcode::ARRAY_INDEX_SAVE, 1, 1, indexAndSave},
    {Opcode::DYNARRAY_INDEX, 1, 1, indexDynamic},
    {Opcode::DYNARRAY_INDEX_SAVE, 1, 1, indexDynamicAndSave},
    {Opcode::REDIM, 1, 0, redimFromStack<false>},
    {Opcode::REDIM_PRESERVE, 1, 0, redimFromStack<true>},
    {Opcode::ERASE, 1, 0, erase},
};
