#pragma once

#include <string_view>

#include "core/codes/types.h"
#include "core/orx.h"

// Variants as arguments and results of built-in routines.

inline bool isOmitted(const ORX_VARIANT& argument) {
    return argument.type == ORX_VT_ERROR && static_cast<uint32_t>(argument.asLong) == parameterNotFound;
}

// Converts the argument to another type and stores it in the target, which the caller clears. A missing
// argument is 0 or the empty String. Raises TypeMismatch.
void coerceArgument(orxContext& context, ORX_VARIANT& target, const ORX_VARIANT& argument, ORX_VARTYPE type);

// The same for numbers.
int16_t integerArgument(orxContext& context, const ORX_VARIANT& argument);
int32_t longArgument(orxContext& context, const ORX_VARIANT& argument);
float singleArgument(orxContext& context, const ORX_VARIANT& argument);
double doubleArgument(orxContext& context, const ORX_VARIANT& argument);

// stringVariant raises OutOfMemory.
ORX_VARIANT nullVariant();
ORX_VARIANT integerVariant(int16_t value);
ORX_VARIANT longVariant(int32_t value);
ORX_VARIANT singleVariant(float value);
ORX_VARIANT doubleVariant(double value);
ORX_VARIANT currencyVariant(ORX_CURRENCY value);
ORX_VARIANT dateVariant(ORX_DATE value);
ORX_VARIANT stringVariant(std::string_view text);
