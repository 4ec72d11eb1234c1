#include <bit>

#include "core/threads/thread.h"
#include "platform/clock.h"
#include "runtime/builtins/adapter.h"
#include "runtime/builtins/arguments.h"

namespace {

float Rnd(orxContext& context, const ORX_VARIANT& number) {
    orxRandom& random = context.Thread()->random;
    return orxIsMissing(number) ? random.Next() : random.NextFor(orxLongArgument(context, number));
}

void Randomize(orxContext& context, const ORX_VARIANT& number) {
    int32_t seed;
    if (orxIsMissing(number)) {
        platform::LocalTime now = platform::clock().now();
        seed = (now.hour * 60 + now.minute) * 60 + now.second;
    } else {
        seed = std::bit_cast<int32_t>(orxSingleArgument(context, number));
    }
    context.Thread()->random.Seed(seed);
}

const orxBuiltinHandlers handlers{
    orxHandler<orxBuiltinId::Rnd, Rnd>,
    orxHandler<orxBuiltinId::Randomize, Randomize>,
};

}  // namespace
