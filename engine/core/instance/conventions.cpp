#include "core/instance/instance.h"

static bool isFixed(int32_t convention) {
    return isInternalConvention(convention) || isReservedMethodConvention(convention);
}

// What the platform calls directly.
static bool isTarget(int32_t convention) {
    return isVariadicConvention(convention) || (convention >= 16 && convention <= 25);
}

static ORX_ERROR checkPair(ORX_CONVENTION_PAIR pair) {
    if (isFixed(pair.from)) return pair.to == pair.from ? 0 : Message::ConventionCannotBeRemapped;
    return pair.from >= 0 && pair.from < conventionCount && isTarget(pair.to)
               ? 0
               : Message::ConventionNotSupported;
}

ORX_ERROR OrxCallingConventionMap(orxInstance* instance, uint16_t count, const ORX_CONVENTION_PAIR* pairs,
                                  int16_t* failing) {
    for (uint16_t i = 0; i < count; i++) {
        if (ORX_ERROR error = checkPair(pairs[i])) {
            if (failing) *failing = static_cast<int16_t>(i);
            return error;
        }
    }
    for (uint16_t i = 0; i < count; i++) instance->conventions[pairs[i].from] = pairs[i].to;
    return 0;
}
