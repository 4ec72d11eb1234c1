#pragma once

#include <cstddef>

#include "core/orx.h"
#include "core/values/operators.h"

// Variants. One owns its String and holds one reference to its object, so whoever keeps a Variant clears it
// in the end. By-reference Variants own nothing.

namespace orxVariantDetail {
ORX_ERROR Clear(orxContext& context, ORX_VARIANT& variant);
ORX_ERROR Copy(orxContext& context, ORX_VARIANT& to, const ORX_VARIANT& from);
}  // namespace orxVariantDetail

// Leaves an Empty one. The error is one that the object's class stored in the context; ParameterTypeMismatch
// for what is no Variant to clear.
inline ORX_ERROR ClearVariant(orxContext& context, ORX_VARIANT& variant) {
    if (variant.type >= ORX_VT_STRING) return orxVariantDetail::Clear(context, variant);
    variant = {};
    return 0;
}

// Clears the target first.
inline ORX_ERROR CopyVariant(orxContext& context, ORX_VARIANT& to, const ORX_VARIANT& from) {
    if (to.type >= ORX_VT_STRING || from.type >= ORX_VT_STRING) {
        return orxVariantDetail::Copy(context, to, from);
    }
    to = from;
    return 0;
}

// Gives the target the source's value as another type; both may be the same Variant. After an error the
// target holds no value: it is Empty, or Null when the source is.
ORX_ERROR ChangeVariantType(orxContext& context, ORX_VARIANT& to, const ORX_VARIANT& from, ORX_VARTYPE type);

// Computes with Variants; an overflow makes the operator go on in a wider type. The result may hold an
// operand's value. It is Empty after an error: IllegalArguments when the operator isn't defined for the
// operands.
ORX_ERROR ApplyBinaryOperator(orxContext& context, const orxOperator& operation, ORX_VARIANT& result,
                              const ORX_VARIANT& left, const ORX_VARIANT& right);
ORX_ERROR ApplyUnaryOperator(orxContext& context, const orxOperator& operation, ORX_VARIANT& result,
                             const ORX_VARIANT& operand);

// The place of the value, whatever its type.
inline void* orxValueOf(ORX_VARIANT& variant) {
    return reinterpret_cast<char*>(&variant) + offsetof(ORX_VARIANT, asLong);
}
inline const void* orxValueOf(const ORX_VARIANT& variant) {
    return reinterpret_cast<const char*>(&variant) + offsetof(ORX_VARIANT, asLong);
}

// What a by-reference Variant refers to. The copy owns nothing.
ORX_VARIANT orxReferencedVariant(const ORX_VARIANT& variant);

// A Variant that is cleared at the end of its block.
class orxScopedVariant {
public:
    explicit orxScopedVariant(orxContext& callersContext) : context(callersContext) {}
    ~orxScopedVariant() { ClearVariant(context, variant); }
    orxScopedVariant(const orxScopedVariant&) = delete;
    orxScopedVariant& operator=(const orxScopedVariant&) = delete;

    ORX_VARIANT variant{};

private:
    orxContext& context;
};
