#include "services/automation/object_values.h"

#include <algorithm>

#include "core/codes/types.h"
#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "services/automation/object_calls.h"

bool checkAutomationValue(orxContext& context, const ORX_VARIANT& value) {
    orxInstance& instance = *context.Instance();
    if (value.type != ORX_VT_OBJECT || !value.asObject) return true;
    bool isDerived = isDerivedFrom(instance, value.classHandle, instance.unknownClass);
    if (isDerived && automationObjectAt(value.asObject)) return true;
    const HostClass* owner = classFromType(instance, makeType(TypeCode::Class, value.classHandle));
    std::string text = formatErrorText(&instance, Message::NotAnAutomationClass, {owner ? owner->name : ""});
    if (!context.HasError())
        context.SetErrorInfo({.code = Message::IllegalFunctionCall, .text = std::move(text)});
    return false;
}

void oleVariantToEngine(orxContext& context, ORX_VARIANT& value, const ORX_VARIANT& before) {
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
    oleReportError(context, Message::ObjectError, Message::UnsupportedObjectResult);
}

bool LentVariants::Add(ORX_VARIANT& argument) {
    constexpr uint16_t reference = ORX_VT_VARIANT | ORX_VT_BYREF;
    ORX_VARIANT* variable = &argument;
    while (variable->type == reference) variable = static_cast<ORX_VARIANT*>(variable->asReference.Get());
    if (!checkAutomationValue(context, *variable)) return false;
    bool isKnown = std::ranges::any_of(variables, [=](Variable known) { return known.variant == variable; });
    if (variable != &argument && !isKnown) variables.push_back({variable, *variable});
    return true;
}

LentVariants::~LentVariants() {
    for (const Variable& variable : variables)
        if (!(variable.before.type & ORX_VT_BYREF))
            oleVariantToEngine(context, *variable.variant, variable.before);
}
