/*
 * Offers the Variant operations to the host. The plain functions pass the current instance on to
 * their Ex forms, and those run the work through one wrapper, which holds a RoundingGuard
 * meanwhile and returns the outcome as an ORX_ERROR.
 */
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/rounding_guard.h"
#include "core/values/variant.h"

namespace {

template <typename Work>
ORX_ERROR with(orxInstance* instance, Work&& work) {
    // Without an instance there is no context to work in, so the Variants stay as they are.
    if (!instance) return Message::UnhandledError;
    RoundingGuard rounding;
    return resultOf([&] { return work(*instance); });
}

}  // namespace

// Overwrites without clearing, so it is meant for fresh memory: a String or object held there
// would leak.
ORX_VARIANT* OrxVariantInit(ORX_VARIANT* variant) {
    *variant = {};
    return variant;
}

ORX_ERROR OrxVariantClear(ORX_VARIANT* variant) {
    return OrxVariantClearEx(orxInstance::Current(), variant);
}

ORX_ERROR OrxVariantCopy(ORX_VARIANT* to, const ORX_VARIANT* from) {
    return OrxVariantCopyEx(orxInstance::Current(), to, from);
}

ORX_ERROR OrxVariantChangeType(ORX_VARIANT* to, const ORX_VARIANT* from, uint16_t flags, uint16_t type) {
    return OrxVariantChangeTypeEx(orxInstance::Current(), to, from, flags, type);
}

ORX_ERROR OrxVariantClearEx(orxInstance* instance, ORX_VARIANT* variant) {
    return with(instance, [&](orxContext& context) { return clearVariant(context, *variant); });
}

ORX_ERROR OrxVariantCopyEx(orxInstance* instance, ORX_VARIANT* to, const ORX_VARIANT* from) {
    return with(instance, [&](orxContext& context) { return copyVariant(context, *to, *from); });
}

ORX_ERROR OrxVariantChangeTypeEx(orxInstance* instance, ORX_VARIANT* to, const ORX_VARIANT* from,
                                 uint16_t /*flags*/, uint16_t type) {
    return with(instance, [&](orxContext& context) {
        return changeVariantType(context, *to, *from, ORX_VARTYPE(type));
    });
}
