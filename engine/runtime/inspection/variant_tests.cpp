#include "core/instance/context.h"
#include "core/values/date_parser.h"
#include "core/values/string.h"
#include "core/values/variant.h"
#include "runtime/builtins/adapter.h"
#include "runtime/builtins/arguments.h"

// IsNull, IsEmpty, IsMissing, IsNumeric, IsDate and VarType.

namespace {

constexpr int16_t Truth(bool isTrue) {
    return isTrue ? -1 : 0;
}

template <ORX_VARTYPE type>
int16_t HasType(orxContext&, const ORX_VARIANT& variant) {
    return Truth(variant.type == type);
}

int16_t IsMissing(orxContext&, const ORX_VARIANT& argument) {
    return Truth(orxIsMissing(argument));
}

int16_t IsNumeric(orxContext& context, const ORX_VARIANT& variant) {
    if (variant.type != ORX_VT_STRING)
        return Truth(variant.type == ORX_VT_EMPTY ||
                     (variant.type >= ORX_VT_INTEGER && variant.type <= ORX_VT_DATE));
    ORX_VARIANT number{};
    return Truth(ChangeVariantType(context, number, variant, ORX_VT_DOUBLE) == 0);
}

int16_t IsDate(orxContext& context, const ORX_VARIANT& variant) {
    if (variant.type != ORX_VT_STRING) return Truth(variant.type == ORX_VT_DATE);
    ORX_DATE date = 0;
    orxTextRules rules = orxTextRules::Of(*context.Instance());
    return Truth(orxParseDate(orxTextOf(variant.asString), rules, orxDateOrder::Settings, date));
}

int16_t VarType(orxContext&, const ORX_VARIANT& variant) {
    return int16_t(variant.type);
}

using Id = orxBuiltinId;

const orxBuiltinHandlers handlers{
    orxHandler<Id::IsNull, HasType<ORX_VT_NULL>>,
    orxHandler<Id::IsEmpty, HasType<ORX_VT_EMPTY>>,
    orxHandler<Id::IsMissing, IsMissing>,
    orxHandler<Id::IsNumeric, IsNumeric>,
    orxHandler<Id::IsDate, IsDate>,
    orxHandler<Id::VarType, VarType>,
};

}  // namespace
