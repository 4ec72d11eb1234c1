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
void Replace(orxContext& context, ORX_VARIANT& variant, const ORX_VARIANT& value) {
    ORX_VARIANT old = variant;
    variant = value;
    ClearVariant(context, old);
}

// The converted value starts Empty.
ORX_ERROR Convert(orxContext& context, ORX_VARIANT& converted, const ORX_VARIANT& from, ORX_VARTYPE type) {
    if (type == ORX_VT_EMPTY) return Message::TypeMismatch;
    if (type == ORX_VT_NULL || from.type == ORX_VT_NULL) {
        converted.type = ORX_VT_NULL;
        return type == ORX_VT_NULL ? 0 : Message::IllegalUseOfNull;
    }
    if (from.type == ORX_VT_OBJECT) {
        orxScopedVariant value(context);
        if (!GetObjectDefaultValue(context, from, value.variant)) return Message::TypeMismatch;
        return ChangeVariantType(context, converted, value.variant, type);
    }
    if (from.type == ORX_VT_EMPTY) {  // zeros are 0 in every type, and the empty String
        if (type > ORX_VT_STRING) return Message::TypeMismatch;
        converted.type = type;
        return 0;
    }
    const orxOperator* conversion = orxConversionTo(type);
    orxEvaluator convert = conversion ? conversion->Row(ORX_VARTYPE(from.type)).evaluate : nullptr;
    if (!convert) return Message::TypeMismatch;
    converted.type = type;
    ORX_ERROR error =
        orxResultOf([&] { return convert(context, orxValueOf(converted), orxValueOf(from), nullptr); });
    if (error) converted = {};
    return error;
}

}  // namespace

ORX_ERROR orxVariantDetail::Clear(orxContext& context, ORX_VARIANT& variant) {
    if (variant.type > ORX_VT_VARIANT + 1) return Message::ParameterTypeMismatch;
    ORX_VARIANT old = variant;
    variant = {};
    if (old.type == ORX_VT_STRING) OrxFreeString(old.asString);
    if (old.type != ORX_VT_OBJECT || !old.asObject) return 0;
    CallClassDecRef(context, old.asObject, old.classHandle);
    return context.Error().code;
}

ORX_ERROR orxVariantDetail::Copy(orxContext& context, ORX_VARIANT& to, const ORX_VARIANT& from) {
    if (&to == &from) return 0;
    ORX_VARIANT copy = from;
    ORX_ERROR error = 0;
    if (copy.type == ORX_VT_STRING) copy.asString = DupString(from.asString);
    if (copy.type == ORX_VT_OBJECT && copy.asObject) {
        CallClassAddRef(context, copy.asObject, copy.classHandle);
        error = context.Error().code;
    }
    Replace(context, to, copy);
    return error;
}

ORX_ERROR ChangeVariantType(orxContext& context, ORX_VARIANT& to, const ORX_VARIANT& from, ORX_VARTYPE type) {
    if (type & ORX_VT_BYREF) return Message::TypeMismatch;
    if (from.type & ORX_VT_BYREF) return ChangeVariantType(context, to, orxReferencedVariant(from), type);
    if (from.type == type && type != ORX_VT_EMPTY) return CopyVariant(context, to, from);
    ORX_VARIANT converted{};
    ORX_ERROR error = Convert(context, converted, from, type);
    Replace(context, to, converted);
    return error;
}

ORX_VARIANT orxReferencedVariant(const ORX_VARIANT& variant) {
    static constexpr std::size_t sizes[] = {0, 0, 2, 4, 4, 8, 8, 8, 4, 4, 4, 2, sizeof(ORX_VARIANT)};
    ORX_VARIANT referenced{};
    referenced.type = variant.type & uint16_t(~ORX_VT_BYREF);
    referenced.classHandle = variant.classHandle;
    if (referenced.type == ORX_VT_VARIANT) {
        referenced = orxRead<ORX_VARIANT>(variant.asReference);
        return referenced.type & ORX_VT_BYREF ? orxReferencedVariant(referenced) : referenced;
    }
    if (referenced.type < std::size(sizes)) {
        std::memcpy(orxValueOf(referenced), variant.asReference, sizes[referenced.type]);
    }
    return referenced;
}
