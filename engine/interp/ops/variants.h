#pragma once

#include "core/codes/types.h"
#include "core/orx.h"
#include "core/values/operators.h"
#include "interp/interpreter.h"

// Numbers, Empty and Null are only their bytes; Strings and objects belong to the Variant that holds them.
inline bool orxOwnsNothing(const ORX_VARIANT& variant) {
    return variant.type < ORX_VT_STRING;
}

void orxAssignOwningVariant(orxInterpreter& interpreter, ORX_VARIANT& to, const ORX_VARIANT& from);

// `from` stays the owner of its value.
inline void orxAssignVariant(orxInterpreter& interpreter, ORX_VARIANT& to, const ORX_VARIANT& from) {
    if (orxOwnsNothing(to) && orxOwnsNothing(from))
        to = from;
    else
        orxAssignOwningVariant(interpreter, to, from);
}

// `from` loses its value.
void orxMoveOwningVariant(orxInterpreter& interpreter, ORX_VARIANT& to, ORX_VARIANT& from);
inline void orxMoveVariant(orxInterpreter& interpreter, ORX_VARIANT& to, ORX_VARIANT& from) {
    if (orxOwnsNothing(to) && orxOwnsNothing(from))
        to = from;
    else
        orxMoveOwningVariant(interpreter, to, from);
}

// Clears a Variant when the statement has ended.
inline void orxKeepVariant(orxInterpreter& interpreter, void* variant) {
    if (!orxOwnsNothing(*static_cast<ORX_VARIANT*>(variant))) {
        interpreter.AddTemporary(orxTemporary::Variant, variant);
    }
}

// Replaces a String that belongs to a variable by a copy that lasts as long as the statement.
void orxProtectString(orxInterpreter& interpreter, ORX_VARIANT& variant);
inline void orxProtectVariant(orxInterpreter& interpreter, ORX_VARIANT& variant) {
    if (variant.type == ORX_VT_STRING) orxProtectString(interpreter, variant);
}

// Operators. `to` is a place on the working stack, whose old contents mean nothing.
void orxComputeVariants(orxInterpreter& interpreter, const orxOperator& operation, ORX_VARIANT& to,
                        const ORX_VARIANT& left, const ORX_VARIANT& right);
// `to` is a variable, which keeps its value when there is an error.
void orxComputeVariable(orxInterpreter& interpreter, const orxOperator& operation, ORX_VARIANT& to,
                        const ORX_VARIANT& left, const ORX_VARIANT& right);

bool orxComparisonHolds(orxInterpreter& interpreter, const orxOperator& comparison, const ORX_VARIANT& left,
                        const ORX_VARIANT& right);

int16_t orxConvertCondition(orxInterpreter& interpreter, const ORX_VARIANT& variant);
inline int16_t orxConditionOf(orxInterpreter& interpreter, const ORX_VARIANT& variant) {
    return variant.type == ORX_VT_INTEGER ? variant.asInteger : orxConvertCondition(interpreter, variant);
}

// The caller owns the result.
ORX_VARIANT orxConvertVariant(orxInterpreter& interpreter, const ORX_VARIANT& variant, ORX_VARTYPE type);

// What macros call the errors of operators and conversions.
inline int16_t orxMacroError(ORX_ERROR error) {
    return error == -2430 || error == -2431 ? int16_t{13} : error;
}
