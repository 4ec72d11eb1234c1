/*
 * Serves Rnd and Randomize from the generator in the thread, so threads don't share a sequence.
 */
#include <bit>

#include "core/threads/thread.h"
#include "platform/clock.h"
#include "runtime/builtins/adapter.h"
#include "runtime/builtins/arguments.h"

namespace {

float rnd(orxContext& context, const ORX_VARIANT& number) {
    Random& random = context.Thread()->random;
    return isOmitted(number) ? random.Next() : random.NextFor(longArgument(context, number));
}

void randomize(orxContext& context, const ORX_VARIANT& number) {
    int32_t seed;
    if (isOmitted(number)) {
        platform::LocalTime now = platform::clock().Now();
        // Seconds since midnight: 01:02:03 gives 3723.
        seed = (now.hour * 60 + now.minute) * 60 + now.second;
    } else {
        // Uses the bits of the Single, not its value, so that 0.25 and 0.5 give different seeds; a
        // cast would make both 0.
        seed = std::bit_cast<int32_t>(singleArgument(context, number));
    }
    context.Thread()->random.Seed(seed);
}

const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::Rnd, rnd>,
    builtinHandler<BuiltinId::Randomize, randomize>,
};

}  // namespace
