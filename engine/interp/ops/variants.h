#pragma once

#include <emmintrin.h>

#include "core/codes/types.h"
#include "core/memory/cells.h"
#include "core/orx.h"
#include "core/values/operators.h"
#include "core/values/variant.h"
#include "interp/interpreter.h"
#include "interp/ops/objects.h"

// Strings and objects belong to their Variant. Other values can be copied as bytes.
inline bool ownsNothing(const ORX_VARIANT& variant) {
    return variant.type < ORX_VT_STRING;
}

// Copies type and value separately, as the loop has written them: a processor has to wait when it reads in
// one piece what was just written in two.
inline void copyParts(ORX_VARIANT& to, const ORX_VARIANT& from) {
    __m128i value = _mm_loadl_epi64(static_cast<const __m128i*>(valueOf(from)));
    writeAt<uint64_t>(&to, readAt<uint64_t>(&from));
    _mm_storel_epi64(static_cast<__m128i*>(valueOf(to)), value);
}

void assignOwningVariant(Interpreter& interpreter, ORX_VARIANT& to, const ORX_VARIANT& from);

// `from` keeps its value.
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

// Clears a Variant of the frame at the end of the statement. A String may stay, to reuse its memory.
inline void keepVariant(Interpreter& interpreter, void* variant) {
    if (static_cast<ORX_VARIANT*>(variant)->type > ORX_VT_STRING)
        interpreter.AddTemporary(Temporary::Variant, variant);
}

// Replaces a String of a variable by a copy, which is released at the end of the statement.
void protectString(Interpreter& interpreter, ORX_VARIANT& variant);
inline void protectVariant(Interpreter& interpreter, ORX_VARIANT& variant) {
    if (variant.type == ORX_VT_STRING) protectString(interpreter, variant);
    bool isObject = variant.type == ORX_VT_OBJECT && variant.asObject;
    if (isObject && Interpreter::HasOtherThreads())
        protectObject(interpreter, variant.asObject, variant.classHandle);
}

// Operators. `to` is a place on the working stack without a value.
void computeVariants(Interpreter& interpreter, const Operator& operation, ORX_VARIANT& to,
                     const ORX_VARIANT& left, const ORX_VARIANT& right);
// `to` is a variable, which keeps its value after an error.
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

// The error that macros get for an error of an operator or conversion.
inline int16_t macroErrorCode(ORX_ERROR error) {
    return error == Message::IllegalArguments || error == Message::CannotConvert ? Message::TypeMismatch
                                                                                 : error;
}
