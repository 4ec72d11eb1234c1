#pragma once

#include <emmintrin.h>

#include "core/codes/types.h"
#include "core/memory/cells.h"
#include "core/orx.h"
#include "core/values/operators.h"
#include "core/values/variant.h"
#include "interp/interpreter.h"
#include "interp/ops/objects.h"

// Numbers, Empty and Null are only their bytes; Strings and objects belong to the Variant that holds them.
inline bool orxOwnsNothing(const ORX_VARIANT& variant) {
    return variant.type < ORX_VT_STRING;
}

// The loop writes a Variant's type and value apart. Reading both in one piece right afterwards makes the
// processor wait, and that is what the compiler would do for two copies of the same form.
inline void orxCopyParts(ORX_VARIANT& to, const ORX_VARIANT& from) {
    __m128i value = _mm_loadl_epi64(static_cast<const __m128i*>(orxValueOf(from)));
    orxWrite<uint64_t>(&to, orxRead<uint64_t>(&from));
    _mm_storel_epi64(static_cast<__m128i*>(orxValueOf(to)), value);
}

void orxAssignOwningVariant(orxInterpreter& interpreter, ORX_VARIANT& to, const ORX_VARIANT& from);

// `from` stays the owner of its value.
inline void orxAssignVariant(orxInterpreter& interpreter, ORX_VARIANT& to, const ORX_VARIANT& from) {
    if (orxOwnsNothing(to) && orxOwnsNothing(from))
        orxCopyParts(to, from);
    else
        orxAssignOwningVariant(interpreter, to, from);
}

// `from` loses its value.
void orxMoveOwningVariant(orxInterpreter& interpreter, ORX_VARIANT& to, ORX_VARIANT& from);
inline void orxMoveVariant(orxInterpreter& interpreter, ORX_VARIANT& to, ORX_VARIANT& from) {
    if (orxOwnsNothing(to) && orxOwnsNothing(from))
        orxCopyParts(to, from);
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
    bool isObject = variant.type == ORX_VT_OBJECT && variant.asObject;
    if (isObject && orxInterpreter::HasCompany())
        orxProtectObject(interpreter, variant.asObject, variant.classHandle);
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
    return error == Message::IllegalArguments || error == Message::CannotConvert ? Message::TypeMismatch
                                                                                 : error;
}
