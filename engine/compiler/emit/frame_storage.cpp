/*
 * Hands out offsets in the module's data or the procedure's frame, whichever `current` points to.
 * Variables only push the top of an area up, while temporaries are used again from statement to
 * statement. Numbers get theirs from the byte ranges in `slots`, Strings and Variants from pools
 * of hidden variables. ReleaseTemporaries frees them when a statement opens, except those that
 * KeepTemporaries has set aside.
 */
#include "compiler/emit/frame_storage.h"

#include <algorithm>
#include <utility>

#include "compiler/parser.h"
#include "core/codes/types.h"
#include "core/memory/layout.h"
#include "core/symbols/type_descriptor.h"
#include "core/symbols/variable_symbol.h"

namespace {

constexpr uint16_t leastStatementCount = 4;
constexpr uint32_t areaLimit = 0x8000;

uint32_t align(uint32_t offset, uint16_t size) {
    // Offset 6 stays 6 for size 2 and becomes 8 for size 4. Sizes other than 2 and 4 are aligned
    // to 8.
    uint32_t alignment = size == 2 ? 2 : size == 4 ? 4 : 8;
    return (offset + alignment - 1) & ~(alignment - 1);
}

}  // namespace

void FrameStorage::BeginModule() {
    module = {};
    current = &module;
    globalNumber = 1;
}

void FrameStorage::BeginProcedure() {
    procedure = {};
    current = &procedure;
    // The ranges and pools hold offsets into the frame of the procedure before, which mean nothing
    // in the new one.
    slots.clear();
    strings = variants = {};
}

void FrameStorage::EndProcedure() {
    current = &module;
}

uint16_t FrameStorage::Reserve(uint16_t& top, uint16_t size) {
    uint32_t offset = align(top, size);
    if (offset + size >= areaLimit) {
        compiler.errors.RaiseError(Message::TooManyVariables);
        // Starting over at 0 lets the compile go on without the same error for each further
        // variable.
        top = 0;
        return 0;
    }
    top = uint16_t(offset + size);
    return uint16_t(offset);
}

uint16_t FrameStorage::AllocateLocal(ORX_DATATYPE type) {
    return Reserve(current->values, sizeOfType(compiler.instance, type).aligned);
}

uint16_t FrameStorage::AllocateData(uint16_t size) {
    return Reserve(current->values, size);
}

uint16_t FrameStorage::AllocateDescriptor() {
    return Reserve(current->descriptors, descriptorSize);
}

uint16_t FrameStorage::TemporaryOfType(ORX_DATATYPE type) {
    switch (typeCodeOf(type)) {
        case TypeCode::String:
        case TypeCode::Dialog: return PooledTemporary(strings, type & ~ORX_DATATYPE_BYVAL);
        case TypeCode::Variant: return PooledTemporary(variants, ORX_DATATYPE_VARIANT);
        default: return TemporaryOfSize(sizeOfType(compiler.instance, type).aligned);
    }
}

uint16_t FrameStorage::StringTemporary() {
    return PooledTemporary(strings, ORX_DATATYPE_STRING);
}

uint16_t FrameStorage::TemporaryOfSize(uint16_t size) {
    for (Slot& slot : slots) {
        uint32_t offset = align(slot.current, size);
        // With a range from 8 to 16 and `current` at 12, a size of 4 gets offset 12. A size of 8
        // would need 16 to 24 and doesn't fit.
        if (offset + size <= slot.end) {
            slot.current = uint16_t(offset + size);
            return uint16_t(offset);
        }
        // The range ends at the top of the area, so it can grow in place. Once a variable has been
        // allocated behind it, it can't.
        if (slot.end == current->values) {
            uint16_t extended = Reserve(current->values, size);
            slot.end = slot.current = current->values;
            return extended;
        }
    }
    uint16_t start = Reserve(current->values, size);
    slots.push_back({start, current->values, current->values});
    return start;
}

uint16_t FrameStorage::PooledTemporary(Pool& pool, ORX_DATATYPE type) {
    // The pool grows only when its variables are all in use: two statements that need two Strings
    // each share the same two.
    if (pool.inUse == pool.offsets.size()) {
        VariableSymbol* hidden =
            compiler.declarations.DeclareVariable("_", 0, type, nullptr, LocalStorage::Automatic);
        compiler.image.RegisterVariable(*hidden);
        pool.offsets.push_back(hidden->offset);
    }
    return pool.offsets[pool.inUse++];
}

void FrameStorage::ReleaseTemporaries() {
    for (Slot& slot : slots) slot.current = slot.start;
    strings.inUse = strings.kept;
    variants.inUse = variants.kept;
}

void FrameStorage::KeepTemporaries() {
    // Raising the start puts the kept bytes out of reach of ReleaseTemporaries.
    for (Slot& slot : slots) slot.start = slot.current;
    strings.kept = strings.inUse;
    variants.kept = variants.inUse;
}

void FrameStorage::EndStatementCount() {
    // A statement with two noted temporaries counts 4 + 2 * 8 = 20. The last one enters the
    // maximum only through this call, so it has to come before TakeMaximumCount.
    maximumCount = std::max(maximumCount, statementCount);
    statementCount = leastStatementCount;
}

uint16_t FrameStorage::TakeMaximumCount() {
    return std::exchange(maximumCount, leastStatementCount);
}
