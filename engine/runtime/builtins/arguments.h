#pragma once

#include <string_view>

#include "core/codes/types.h"
#include "core/orx.h"

// What built-in routines with Variants share.

inline bool isOmitted(const ORX_VARIANT& argument) {
    return argument.type == ORX_VT_ERROR && static_cast<uint32_t>(argument.asLong) == parameterNotFound;
}

// Gives the target the argument's value as another type: 0 or the empty String when the argument is missing.
// Raises TypeMismatch when that can't be. The caller clears the target.
void coerceArgument(orxContext& context, ORX_VARIANT& target, const ORX_VARIANT& argument, ORX_VARTYPE type);

// The same for numbers.
int16_t integerArgument(orxContext& context, const ORX_VARIANT& argument);
int32_t longArgument(orxContext& context, const ORX_VARIANT& argument);
float singleArgument(orxContext& context, const ORX_VARIANT& argument);
double doubleArgument(orxContext& context, const ORX_VARIANT& argument);

// Variants as results. A String that can't be had raises OutOfMemory.
ORX_VARIANT nullVariant();
ORX_VARIANT integerVariant(int16_t value);
ORX_VARIANT longVariant(int32_t value);
ORX_VARIANT singleVariant(float value);
ORX_VARIANT doubleVariant(double value);
ORX_VARIANT currencyVariant(ORX_CURRENCY value);
ORX_VARIANT dateVariant(ORX_DATE value);
ORX_VARIANT stringVariant(std::string_view text);
