#pragma once

#include <cstddef>

#include "core/orx.h"
#include "core/values/operators.h"

// Variants. A Variant owns its String and holds one reference to its object, so it has to be cleared in the
// end. By-reference Variants own nothing.

namespace variantDetail {
ORX_ERROR clear(orxContext& context, ORX_VARIANT& variant);
ORX_ERROR copy(orxContext& context, ORX_VARIANT& to, const ORX_VARIANT& from);
}  // namespace variantDetail

// Leaves an Empty one. The error is one that the object's class stored in the context; ParameterTypeMismatch
// for what is no Variant to clear.
inline ORX_ERROR clearVariant(orxContext& context, ORX_VARIANT& variant) {
    if (variant.type >= ORX_VT_STRING) return variantDetail::clear(context, variant);
    variant = {};
    return 0;
}

// Clears the target first.
inline ORX_ERROR copyVariant(orxContext& context, ORX_VARIANT& to, const ORX_VARIANT& from) {
    if (to.type >= ORX_VT_STRING || from.type >= ORX_VT_STRING) {
        return variantDetail::copy(context, to, from);
    }
    to = from;
    return 0;
}

// Gives the target the source's value as another type; both may be the same Variant. After an error the
// target holds no value: it is Empty, or Null when the source is.
ORX_ERROR changeVariantType(orxContext& context, ORX_VARIANT& to, const ORX_VARIANT& from, ORX_VARTYPE type);

// Computes with Variants; an overflow makes the operator go on in a wider type. The result may hold an
// operand's value. It is Empty after an error: IllegalArguments when the operator isn't defined for the
// operands.
ORX_ERROR applyBinaryOperator(orxContext& context, const Operator& operation, ORX_VARIANT& result,
                              const ORX_VARIANT& left, const ORX_VARIANT& right);
ORX_ERROR applyUnaryOperator(orxContext& context, const Operator& operation, ORX_VARIANT& result,
                             const ORX_VARIANT& operand);

// Whether both have the same type and value. Texts are the same letter by letter.
bool isSameVariant(const ORX_VARIANT& one, const ORX_VARIANT& other);

// The place of the value, whatever its type.
inline void* valueOf(ORX_VARIANT& variant) {
    return reinterpret_cast<char*>(&variant) + offsetof(ORX_VARIANT, asLong);
}
inline const void* valueOf(const ORX_VARIANT& variant) {
    return reinterpret_cast<const char*>(&variant) + offsetof(ORX_VARIANT, asLong);
}

// What a by-reference Variant refers to. The copy owns nothing.
ORX_VARIANT referencedVariant(const ORX_VARIANT& variant);

// A Variant that is cleared at the end of its block.
class ScopedVariant {
public:
    explicit ScopedVariant(orxContext& callersContext) : context(callersContext) {}
    ~ScopedVariant() { clearVariant(context, variant); }
    ScopedVariant(const ScopedVariant&) = delete;
    ScopedVariant& operator=(const ScopedVariant&) = delete;

    ORX_VARIANT variant{};

private:
    orxContext& context;
};
