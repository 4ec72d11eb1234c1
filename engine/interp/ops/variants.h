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
inline bool ownsNothing(const ORX_VARIANT& variant) {
    return variant.type < ORX_VT_STRING;
}

// The loop writes a Variant's type and value apart. Reading both in one piece right afterwards makes the
// processor wait, and that is what the compiler would do for two copies of the same form.
inline void copyParts(ORX_VARIANT& to, const ORX_VARIANT& from) {
    __m128i value = _mm_loadl_epi64(static_cast<const __m128i*>(valueOf(from)));
    writeAt<uint64_t>(&to, readAt<uint64_t>(&from));
    _mm_storel_epi64(static_cast<__m128i*>(valueOf(to)), value);
}

void assignOwningVariant(Interpreter& interpreter, ORX_VARIANT& to, const ORX_VARIANT& from);

// `from` stays the owner of its value.
inline void assignVariant(Interpreter& interpreter, ORX_VARIANT& to, const ORX_VARIANT& from) {
    if (ownsNothing(to) && ownsNothing(from))
        copyParts(to, from);
    else
        assignOwningVariant(interpreter, to, from);
}

// `from` loses its value.
void moveOwningVariant(Interpreter& interpreter, ORX_VARIANT& to, ORX_VARIANT& from);
inline void moveVariant(Interpreter& interpreter, ORX_VARIANT& to, ORX_VARIANT& from) {
    if (ownsNothing(to) && ownsNothing(from))
        copyParts(to, from);
    else
        moveOwningVariant(interpreter, to, from);
}

// Clears a Variant of the frame when the statement has ended. A String can wait there for the next value.
inline void keepVariant(Interpreter& interpreter, void* variant) {
    if (static_cast<ORX_VARIANT*>(variant)->type > ORX_VT_STRING)
        interpreter.AddTemporary(Temporary::Variant, variant);
}

// Replaces a String that belongs to a variable by a copy that lasts as long as the statement.
void protectString(Interpreter& interpreter, ORX_VARIANT& variant);
inline void protectVariant(Interpreter& interpreter, ORX_VARIANT& variant) {
    if (variant.type == ORX_VT_STRING) protectString(interpreter, variant);
    bool isObject = variant.type == ORX_VT_OBJECT && variant.asObject;
    if (isObject && Interpreter::HasOtherThreads())
        protectObject(interpreter, variant.asObject, variant.classHandle);
}

// Operators. `to` is a place on the working stack, whose old contents mean nothing.
void computeVariants(Interpreter& interpreter, const Operator& operation, ORX_VARIANT& to,
                     const ORX_VARIANT& left, const ORX_VARIANT& right);
// `to` is a variable, which keeps its value when there is an error.
void computeAnyVariable(Interpreter& interpreter, const Operator& operation, ORX_VARIANT& to,
                        const ORX_VARIANT& left, const ORX_VARIANT& right);

bool comparisonHolds(Interpreter& interpreter, const Operator& comparison, const ORX_VARIANT& left,
                     const ORX_VARIANT& right);

int16_t convertCondition(Interpreter& interpreter, const ORX_VARIANT& variant);
inline int16_t conditionOf(Interpreter& interpreter, const ORX_VARIANT& variant) {
    return variant.type == ORX_VT_INTEGER ? variant.asInteger : convertCondition(interpreter, variant);
}

// The caller owns the result.
ORX_VARIANT convertVariant(Interpreter& interpreter, const ORX_VARIANT& variant, ORX_VARTYPE type);

// What macros call the errors of operators and conversions.
inline int16_t macroErrorCode(ORX_ERROR error) {
    return error == Message::IllegalArguments || error == Message::CannotConvert ? Message::TypeMismatch
                                                                                 : error;
}
