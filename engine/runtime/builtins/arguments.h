#pragma once

#include <string_view>

#include "core/codes/types.h"
#include "core/orx.h"

// What built-in routines with Variants share.

inline bool orxIsMissing(const ORX_VARIANT& argument) {
    return argument.type == ORX_VT_ERROR && static_cast<uint32_t>(argument.asLong) == orxParameterNotFound;
}

// Gives the target the argument's value as another type: 0 or the empty String when the argument is missing.
// Raises TypeMismatch when that can't be. The caller clears the target.
void orxCoerceArgument(orxContext& context, ORX_VARIANT& target, const ORX_VARIANT& argument,
                       ORX_VARTYPE type);

// The same for numbers.
int16_t orxIntegerArgument(orxContext& context, const ORX_VARIANT& argument);
int32_t orxLongArgument(orxContext& context, const ORX_VARIANT& argument);
float orxSingleArgument(orxContext& context, const ORX_VARIANT& argument);
double orxDoubleArgument(orxContext& context, const ORX_VARIANT& argument);

// Variants as results. A String that can't be had raises OutOfMemory.
ORX_VARIANT orxNullVariant();
ORX_VARIANT orxIntegerVariant(int16_t value);
ORX_VARIANT orxLongVariant(int32_t value);
ORX_VARIANT orxSingleVariant(float value);
ORX_VARIANT orxDoubleVariant(double value);
ORX_VARIANT orxCurrencyVariant(ORX_CURRENCY value);
ORX_VARIANT orxDateVariant(ORX_DATE value);
ORX_VARIANT orxStringVariant(std::string_view text);
