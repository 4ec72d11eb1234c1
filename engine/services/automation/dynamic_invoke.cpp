#include "services/automation/dynamic_invoke.h"

#include <algorithm>

#include "core/errors/error.h"
#include "services/automation/member_ids.h"
#include "services/automation/object_calls.h"
#include "services/automation/object_values.h"

// Of the Strings, only so many may be values and not variables.
static bool hasTooManyTexts(std::span<const ORX_VARIANT> arguments) {
    constexpr int mostTexts = 29;
    int texts = 0;
    return std::ranges::any_of(arguments, [&texts](const ORX_VARIANT& argument) {
        bool isText = (argument.type & ~ORX_VT_BYREF) == ORX_VT_STRING;
        bool isOneTooMany = isText && texts == mostTexts;
        texts += argument.type == ORX_VT_STRING;
        return isOneTooMany;
    });
}

int32_t oleDynamicInvoke(void* address, uint16_t, const char* member, int16_t argumentCount,
                         ORX_VARIANT* arguments, int16_t namedCount, const char* const* names,
                         uint16_t invokeKinds, ORX_VARIANT* result, int16_t, orxContext* context) {
    OrxAutomationObject* object = automationObjectAt(address);
    if (!object) {
        oleReportFailure(
            *context, Message::ObjectError,
            {"", "Its members are known where the variable is declared As the object's own class"}, "");
        return ORX_INVOKE_FAILED;
    }
    orxSignature::Kept kept(object);
    std::vector<int32_t> ids = orxMemberIds::Find(*context, *object, member, {names, size_t(namedCount)});
    if (ids.empty()) return ORX_INVOKE_UNKNOWN;

    ORX_MEMBER_CALL call{ids[0], invokeKinds, {arguments, size_t(argumentCount)}, ids, result};
    if (invokeKinds & (ORXINVOKE_PROPERTYSET | ORXINVOKE_PROPERTYPUTREF))
        ids[0] = ORX_ID_ASSIGNED;
    else
        call.named = call.named.subspan(1);
    if (hasTooManyTexts(call.arguments)) return ORX_INVOKE_FAILED;
    LentVariants variants(*context);
    for (ORX_VARIANT& argument : call.arguments)
        if (!variants.Add(argument)) return ORX_INVOKE_FAILED;
    if (!oleInvoke(*context, *object, call, ": ")) return ORX_INVOKE_FAILED;
    if (result) oleVariantToEngine(*context, *result);
    return ORX_INVOKE_DONE;
}
