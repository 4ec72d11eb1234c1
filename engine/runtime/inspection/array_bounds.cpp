#include "core/errors/error.h"
#include "core/values/array.h"
#include "runtime/builtins/adapter.h"

// LBound and UBound.

namespace {

const ORX_BOUNDS& BoundsOf(const ORX_DESCR& array, int16_t dimension) {
    const ORX_ARRAY_BLOCK* block = orxArrayBlock(array);
    if (!block || dimension < 1 || dimension > block->dimensions)
        throw orxError(Message::SubscriptOutOfRange);
    return block->Bounds()[dimension - 1];
}

template <int16_t ORX_BOUNDS::*bound>
int16_t Bound(orxContext&, const ORX_DESCR& array, int16_t dimension) {
    return BoundsOf(array, dimension).*bound;
}

const orxBuiltinHandlers handlers{
    orxHandler<orxBuiltinId::LBound, Bound<&ORX_BOUNDS::lower>>,
    orxHandler<orxBuiltinId::UBound, Bound<&ORX_BOUNDS::upper>>,
};

}  // namespace
