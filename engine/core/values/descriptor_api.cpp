/*
 * Entry points that let callers create and set strings and inspect arrays through descriptors. The
 * string functions check the thread and run the throwing descriptor functions inside resultOf,
 * which hands back an error code. The array functions read the block behind a descriptor and
 * report its layout, its bounds or the address of an element, without copying element data.
 */
#include <algorithm>
#include <cstring>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "core/values/array.h"

// ---- Strings

// The result can't tell an error, but the macro that waits for it can.
ORX_DESCR OrxCreateStringDescr(orxThread* thread, const char* text, uint32_t length) {
    ORX_DESCR string{};
    // With a bad thread there is nowhere to set an error, so the caller just gets an empty string.
    if (!text || !orxThread::IsValid(thread)) return string;
    ORX_ERROR error = resultOf([&] {
        string = newStringDescr(*thread, {text, length});
        return ORX_ERROR{0};
    });
    // The string was assigned only on success, so after an error it is still empty.
    if (error && thread->state == ORX_THREAD_RUNNING) thread->SetError(error);
    return string;
}

ORX_DESCR OrxCreateSzDescr(orxThread* thread, const char* text) {
    return OrxCreateStringDescr(thread, text, text ? uint32_t(std::strlen(text)) : 0);
}

ORX_ERROR OrxSetStringDescr(orxThread* thread, ORX_DESCR* descr, const char* text, uint32_t length) {
    if (!orxThread::IsValid(thread)) return Message::BadThread;
    return resultOf([&] {
        setStringDescrCtx(*thread, *descr, {text, length});
        return ORX_ERROR{0};
    });
}

// ---- Arrays

static uint16_t dimensionsOf(const ORX_DESCR& array) {
    const ORX_ARRAY_BLOCK* block = arrayBlock(array);
    return block ? block->dimensions : 0;
}

ORX_ERROR OrxGetArrayInfo(const ORX_DESCR* descr, ORX_ARRAY_INFO* info, uint16_t size) {
    // Checked before anything is written, as a caller with another layout of the structure may
    // have less room.
    if (size != sizeof(ORX_ARRAY_INFO)) return Message::BadArrayInfoSize;
    *info = {};
    if (ORX_ARRAY_BLOCK* block = arrayBlock(*descr)) {
        *info = {block->dimensions, uint16_t(block->elementType), block->elementSize, block->Elements()};
    }
    return 0;
}

ORX_ERROR OrxGetArrayBounds(const ORX_DESCR* descr, ORX_BOUNDS* bounds, uint16_t count) {
    uint16_t dimensions = dimensionsOf(*descr);
    // The count is the room in bounds. When it is larger than needed, the entries left over stay
    // untouched.
    if (dimensions > count) return Message::TooManyDimensions;
    if (dimensions) std::copy_n(arrayBlock(*descr)->Bounds(), dimensions, bounds);
    return 0;
}

ORX_ERROR OrxGetArrayElement(const ORX_DESCR* descr, const int16_t* indexes, uint16_t count, void** element) {
    uint16_t dimensions = dimensionsOf(*descr);
    if (dimensions != count) return Message::TooManyDimensions;
    if (descr->length == 0) return Message::SubscriptOutOfRange;
    ORX_ARRAY_BLOCK* block = arrayBlock(*descr);
    std::size_t place = 0;
    // Goes from the last dimension to the first, so the first index varies fastest in memory. With
    // bounds 0 to 2 and 0 to 3, the indexes (1, 2) give 2, then 2 * 3 + 1 = 7.
    for (int i = dimensions - 1; i >= 0; --i) {
        ORX_BOUNDS dimension = block->Bounds()[i];
        if (indexes[i] < dimension.lower || indexes[i] > dimension.upper) return Message::SubscriptOutOfRange;
        place = place * std::size_t(dimension.upper - dimension.lower + 1) +
                std::size_t(indexes[i] - dimension.lower);
    }
    *element = block->Elements() + place * block->elementSize;
    return 0;
}
