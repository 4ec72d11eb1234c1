/*
 * Clears, copies, converts and compares Variants while keeping the ownership of Strings and object
 * references straight. A conversion follows a reference first, then takes an object's default
 * value, and then runs the evaluator in the conversion operator's row for the source type. New
 * values are built in a separate Variant and put into the target at the end, so source and target
 * may be the same.
 */
#include "core/values/variant.h"

#include <cstring>
#include <iterator>

#include "core/errors/error.h"
#include "core/instance/context.h"
#include "core/memory/cells.h"
#include "core/values/object_reference.h"
#include "core/values/string.h"

namespace {

// Gives the variant a value that is its own from then on.
void replace(orxContext& context, ORX_VARIANT& variant, const ORX_VARIANT& value) {
    // The new value is in place before the old one is released, because releasing an object calls
    // its class, which must not find a half-replaced Variant.
    ORX_VARIANT old = variant;
    variant = value;
    clearVariant(context, old);
}

// The converted value starts Empty.
ORX_ERROR convert(orxContext& context, ORX_VARIANT& converted, const ORX_VARIANT& from, ORX_VARTYPE type) {
    if (type == ORX_VT_EMPTY) return Message::TypeMismatch;
    // Asking for Null succeeds from any source that gets here; a Null source asked for another
    // type leaves Null and reports IllegalUseOfNull.
    if (type == ORX_VT_NULL || from.type == ORX_VT_NULL) {
        converted.type = ORX_VT_NULL;
        return type == ORX_VT_NULL ? 0 : Message::IllegalUseOfNull;
    }
    // The default value goes through the whole conversion again, whatever its type, and is cleared
    // at the end of this block.
    if (from.type == ORX_VT_OBJECT) {
        ScopedVariant value(context);
        if (!getObjectDefaultValue(context, from, value.variant)) return Message::TypeMismatch;
        return changeVariantType(context, converted, value.variant, type);
    }
    if (from.type == ORX_VT_EMPTY) {  // zeros are 0 in every type, and the empty String
        if (type > ORX_VT_STRING) return Message::TypeMismatch;
        converted.type = type;
        return 0;
    }
    const Operator* conversion = conversionTo(type);
    Evaluator convert = conversion ? conversion->Row(ORX_VARTYPE(from.type)).evaluate : nullptr;
    if (!convert) return Message::TypeMismatch;
    converted.type = type;
    ORX_ERROR error = resultOf([&] { return convert(context, valueOf(converted), valueOf(from), nullptr); });
    if (error) converted = {};
    return error;
}

}  // namespace

ORX_ERROR variantDetail::clear(orxContext& context, ORX_VARIANT& variant) {
    if (variant.type > ORX_VT_VARIANT + 1) return Message::ParameterTypeMismatch;
    ORX_VARIANT old = variant;
    // Emptied before the release, so that code run by the class can't release the same value
    // again.
    variant = {};
    if (old.type == ORX_VT_STRING) OrxFreeString(old.asString);
    if (old.type != ORX_VT_OBJECT || !old.asObject) return 0;
    callClassDecRef(context, old.asObject, old.classHandle);
    return context.ErrorCode();
}

ORX_ERROR variantDetail::copy(orxContext& context, ORX_VARIANT& to, const ORX_VARIANT& from) {
    if (&to == &from) return 0;
    ORX_VARIANT copy = from;
    ORX_ERROR error = 0;
    if (copy.type == ORX_VT_STRING && copy.asString) {
        // Both Variants free their own String, hence the duplicate. When memory runs out, the
        // target keeps its old value.
        copy.asString = makeString(textOf(from.asString));
        if (!copy.asString) return Message::OutOfMemory;
    }
    if (copy.type == ORX_VT_OBJECT && copy.asObject) {
        callClassAddRef(context, copy.asObject, copy.classHandle);
        error = context.ErrorCode();
    }
    replace(context, to, copy);
    return error;
}

ORX_ERROR changeVariantType(orxContext& context, ORX_VARIANT& to, const ORX_VARIANT& from, ORX_VARTYPE type) {
    if (type & ORX_VT_BYREF) return Message::TypeMismatch;
    if (from.type & ORX_VT_BYREF) return changeVariantType(context, to, referencedVariant(from), type);
    // Empty to Empty is left out here, so that it fails with TypeMismatch like other conversions
    // to Empty.
    if (from.type == type && type != ORX_VT_EMPTY) return copyVariant(context, to, from);
    ORX_VARIANT converted{};
    ORX_ERROR error = convert(context, converted, from, type);
    replace(context, to, converted);
    return error;
}

// By VarType.
static constexpr std::size_t valueSizes[] = {0, 0, 2, 4, 4, 8, 8, 8, 4, 4, 4, 2, sizeof(ORX_VARIANT)};

bool isSameVariant(const ORX_VARIANT& one, const ORX_VARIANT& other) {
    if (one.type != other.type || one.type >= std::size(valueSizes)) return false;
    if (one.type == ORX_VT_STRING) return textOf(one.asString) == textOf(other.asString);
    // Compares bytes, so the Doubles 0.0 and -0.0 differ, while two Empty or two Null Variants
    // compare zero bytes and match.
    return !std::memcmp(valueOf(one), valueOf(other), valueSizes[one.type]);
}

ORX_VARIANT referencedVariant(const ORX_VARIANT& variant) {
    ORX_VARIANT referenced{};
    referenced.type = variant.type & uint16_t(~ORX_VT_BYREF);
    referenced.classHandle = variant.classHandle;
    if (referenced.type == ORX_VT_VARIANT) {
        referenced = readAt<ORX_VARIANT>(variant.asReference);
        return referenced.type & ORX_VT_BYREF ? referencedVariant(referenced) : referenced;
    }
    // For a type outside the table nothing is read, and the result has that type with a zero
    // value.
    if (referenced.type < std::size(valueSizes)) {
        std::memcpy(valueOf(referenced), variant.asReference, valueSizes[referenced.type]);
    }
    return referenced;
}
