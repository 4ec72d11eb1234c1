#include "services/automation/object_values.h"

#include <algorithm>

#include "core/codes/types.h"
#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "services/automation/object_calls.h"

bool orxCheckAutomationValue(orxContext& context, const ORX_VARIANT& value) {
    orxInstance& instance = *context.Instance();
    if (value.type != ORX_VT_OBJECT || !value.asObject) return true;
    if (IsDerivedFrom(instance, value.classHandle, instance.unknownClass)) return true;
    const orxClass* owner = ClassFromType(instance, orxMakeType(orxTypeCode::Class, value.classHandle));
    std::string text = FormatErrorText(&instance, Message::NotAnAutomationClass, {owner ? owner->name : ""});
    if (!context.HasError())
        context.SetErrorInfo({.code = Message::IllegalFunctionCall, .text = std::move(text)});
    return false;
}

void orxOleVariantToEngine(orxContext& context, ORX_VARIANT& value, const ORX_VARIANT& before) {
    switch (value.type) {
        case ORX_VT_OBJECT: {
            bool isSame = before.type == ORX_VT_OBJECT && before.asObject == value.asObject;
            value.classHandle = isSame ? before.classHandle : context.Instance()->objectClass;
            return;
        }
        case ORX_VT_BOOLEAN:
            value.type = ORX_VT_INTEGER;
            value.asInteger = value.asInteger ? -1 : 0;
            return;
        default: break;
    }
    bool isArgument = before.type == ORX_VT_ERROR;  // one that was left out
    if (value.type <= ORX_VT_STRING || (value.type == ORX_VT_ERROR && isArgument)) return;
    if (value.type == ORX_VT_UNKNOWN && value.asObject)
        static_cast<OrxObject*>(value.asObject.Get())->DropReference();
    value = {};
    value.type = ORX_VT_NULL;
    orxOleReportError(context, Message::ObjectError, Message::UnsupportedObjectResult);
}

bool orxLentVariants::Add(ORX_VARIANT& argument) {
    constexpr uint16_t reference = ORX_VT_VARIANT | ORX_VT_BYREF;
    ORX_VARIANT* variable = &argument;
    while (variable->type == reference) variable = static_cast<ORX_VARIANT*>(variable->asReference.Get());
    if (!orxCheckAutomationValue(context, *variable)) return false;
    bool isKnown = std::ranges::any_of(variables, [=](Variable known) { return known.variant == variable; });
    if (variable != &argument && !isKnown) variables.push_back({variable, *variable});
    return true;
}

orxLentVariants::~orxLentVariants() {
    for (const Variable& variable : variables)
        if (!(variable.before.type & ORX_VT_BYREF))
            orxOleVariantToEngine(context, *variable.variant, variable.before);
}
