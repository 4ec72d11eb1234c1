/*
 * Answers LBound and UBound: boundsOf checks the array and the dimension, and boundOf takes the
 * lower or upper field through its member pointer.
 */
#include "core/errors/error.h"
#include "core/values/array.h"
#include "runtime/builtins/adapter.h"

// LBound and UBound.

namespace {

const ORX_BOUNDS& boundsOf(const ORX_DESCR& array, int16_t dimension) {
    const ORX_ARRAY_BLOCK* block = arrayBlock(array);
    // An array without a block counts as having 0 dimensions, so both raise the same error.
    int dimensions = block ? block->dimensions : 0;
    if (!dimensions) throw errorBecause(Message::SubscriptOutOfRange, "ReDim hasn't sized the array yet");
    if (dimension < 1 || dimension > dimensions)
        throw errorBecause(Message::SubscriptOutOfRange,
                           "the array's number of dimensions is " + std::to_string(dimensions));
    // Dimensions count from 1, the bounds in the block from 0.
    return block->Bounds()[dimension - 1];
}

template <int16_t ORX_BOUNDS::*bound>
int16_t boundOf(orxContext&, const ORX_DESCR& array, int16_t dimension) {
    return boundsOf(array, dimension).*bound;
}

const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::LBound, boundOf<&ORX_BOUNDS::lower>>,
    builtinHandler<BuiltinId::UBound, boundOf<&ORX_BOUNDS::upper>>,
};

}  // namespace
