#include <cstring>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "core/values/array.h"
#include "core/values/typed_data.h"
#include "interp/interpreter.h"
#include "interp/modules/data_types.h"
#include "interp/ops/routines.h"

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

// Gives the array a new block of so many bytes. Where a procedure can still reach the old one, it stays until
// that can't be any more: what is written there late is lost.
static ORX_ERROR replaceBlock(orxContext& context, ORX_DESCR& array, size_t kept, size_t bytes) {
    orxInterpreter* interpreter = context.Thread() ? context.Thread()->interpreter.get() : nullptr;
    char* old = array.data;
    if (!interpreter || !interpreter->IsInUse(array)) {
        void* resized = orxHeap::Resize(old, bytes);
        if (!resized) return Message::OutOfMemory;
        array.data = static_cast<char*>(resized);
        return 0;
    }
    void* made = context.Heap().Alloc(bytes);
    if (!made) return Message::OutOfMemory;
    std::memcpy(made, old, std::min(kept, bytes));
    // The new elements own the Strings and references now.
    ApplyDataOpToArray(context, orxTypesOf(*context.Instance(), *orxArrayBlock(array)), array,
                       orxDataOperation::Duplicate);
    interpreter->KeepArray(array);
    array.data = static_cast<char*>(made);
    return 0;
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
                       bool preserve) {
    ORX_ARRAY_BLOCK* block = orxArrayBlock(array);
    if (!(array.flags & orxDescriptorFlag::dynamicArray) || !block) return Message::DuplicateDefinition;
    preserve = preserve && block->dimensions;
    int32_t count = checkBounds(*block, bounds, preserve);
    if (count < 0) return Message::SubscriptOutOfRange;

    orxDataTypes types = orxTypesOf(*context.Instance(), *block);
    uint16_t keptCount = preserve ? std::min<uint16_t>(array.length, uint16_t(count)) : 0;
    ORX_ERROR error = ApplyDataOpToArray(context, types, array, orxDataOperation::Release, keptCount);
    size_t start = size_t(ORX_ARRAY_BLOCK::ElementsOffset(int(bounds.size())));
    size_t kept = start + size_t{keptCount} * block->elementSize;
    size_t bytes = start + size_t(count) * block->elementSize;
    if (ORX_ERROR shortage = replaceBlock(context, array, kept, bytes)) return shortage;

    block = orxArrayBlock(array);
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
        return redim(context, *descr, {bounds, dimensions}, preserve & 1);
    });
}

template <bool preserve>
static void redimFromStack(orxStack& stack) {
    auto* array = stack.PopAddress<ORX_DESCR>();
    std::vector<ORX_BOUNDS> bounds(stack.Word());
    for (size_t i = bounds.size(); i-- > 0;) {
        bounds[i].upper = stack.Pop<int16_t>();
        bounds[i].lower = stack.Pop<int16_t>();
    }
    if (ORX_ERROR error = redim(stack.interpreter.thread, *array, bounds, preserve)) throw orxError(error);
}

static void erase(orxStack& stack) {
    orxContext& context = stack.interpreter.thread;
    ORX_DESCR& array = *stack.PopAddress<ORX_DESCR>();
    ORX_ARRAY_BLOCK* block = orxArrayBlock(array);
    if (!block) return;
    ORX_ERROR error = ApplyDataOpToArray(context, orxTypesOf(stack.interpreter.instance, *block), array,
                                         orxDataOperation::Release);
    if (!(array.flags & orxDescriptorFlag::dynamicArray)) {
        std::memset(block->Elements(), 0, size_t{array.length} * block->elementSize);
    } else if (block->dimensions) {
        constexpr size_t emptyBlock = 16;
        if (ORX_ERROR shortage = replaceBlock(context, array, sizeof(ORX_ARRAY_BLOCK), emptyBlock)) {
            throw orxError(shortage);
        }
        orxArrayBlock(array)->dimensions = 0;
        array.length = 0;
        array.flags |= orxDescriptorFlag::emptyArray;
    }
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
