/*
 * Tests what a Variant holds: by its type alone for most answers to be had without conversion,
 * while for a string IsNumeric and IsDate try the conversion and report whether it succeeds.
 */
#include "core/instance/context.h"
#include "core/values/date_parser.h"
#include "core/values/string.h"
#include "core/values/variant.h"
#include "runtime/builtins/adapter.h"
#include "runtime/builtins/arguments.h"

// IsNull, IsEmpty, IsMissing, IsNumeric, IsDate and VarType.

namespace {

constexpr int16_t truth(bool isTrue) {
    // -1 has all bits set, so a bitwise Not turns it into 0 and back.
    return isTrue ? -1 : 0;
}

template <ORX_VARTYPE type>
int16_t hasType(orxContext&, const ORX_VARIANT& variant) {
    return truth(variant.type == type);
}

int16_t isMissing(orxContext&, const ORX_VARIANT& argument) {
    return truth(isOmitted(argument));
}

int16_t isNumeric(orxContext& context, const ORX_VARIANT& variant) {
    // Relies on the order of the type codes: each type from ORX_VT_INTEGER to ORX_VT_DATE counts
    // as numeric, dates included. So does an empty Variant.
    if (variant.type != ORX_VT_STRING)
        return truth(variant.type == ORX_VT_EMPTY ||
                     (variant.type >= ORX_VT_INTEGER && variant.type <= ORX_VT_DATE));
    // Only the result code matters; the converted number is dropped.
    ORX_VARIANT number{};
    return truth(changeVariantType(context, number, variant, ORX_VT_DOUBLE) == 0);
}

int16_t isDate(orxContext& context, const ORX_VARIANT& variant) {
    if (variant.type != ORX_VT_STRING) return truth(variant.type == ORX_VT_DATE);
    ORX_DATE date = 0;
    // The rules come from the instance, so they take part in deciding whether a text is a date.
    ValueTextRules rules = ValueTextRules::Of(*context.Instance());
    return truth(parseDate(textOf(variant.asString), rules, DateOrder::Settings, date));
}

int16_t varType(orxContext&, const ORX_VARIANT& variant) {
    return int16_t(variant.type);
}

using Id = BuiltinId;

const BuiltinHandlers handlers{
    builtinHandler<Id::IsNull, hasType<ORX_VT_NULL>>,
    builtinHandler<Id::IsEmpty, hasType<ORX_VT_EMPTY>>,
    builtinHandler<Id::IsMissing, isMissing>,
    builtinHandler<Id::IsNumeric, isNumeric>,
    builtinHandler<Id::IsDate, isDate>,
    builtinHandler<Id::VarType, varType>,
};

}  // namespace
