#include "core/errors/error.h"
#include "core/values/array.h"
#include "runtime/builtins/adapter.h"

// LBound and UBound.

namespace {

const ORX_BOUNDS& boundsOf(const ORX_DESCR& array, int16_t dimension) {
    const ORX_ARRAY_BLOCK* block = arrayBlock(array);
    if (!block || dimension < 1 || dimension > block->dimensions)
        throw orxError(Message::SubscriptOutOfRange);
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
