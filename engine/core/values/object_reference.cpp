#include "core/values/object_reference.h"

#include "core/codes/types.h"
#include "core/instance/instance.h"
#include "core/symbols/class.h"
#include "core/symbols/name_scopes.h"
#include "core/values/variant.h"

namespace {

const orxClass* FindClass(orxContext& context, uint16_t handle) {
    const orxNameScopes* names = context.Instance()->names;
    const orxTypeDescriptor* type = names ? names->typeHandles.Descriptor(handle) : nullptr;
    bool isClass = type && orxTypeCodeOf(type->type) == orxTypeCode::Class;
    return isClass ? static_cast<const orxClass*>(type) : nullptr;
}

template <typename Method>
Method FindMethod(orxContext& context, uint16_t classHandle, orxSpecialMember which) {
    const orxClass* owner = FindClass(context, classHandle);
    const orxProcDescriptor* member = owner ? owner->SpecialMember(which) : nullptr;
    return member ? reinterpret_cast<Method>(member->entry) : nullptr;
}

}  // namespace

void CallClassAddRef(orxContext& context, void* object, uint16_t classHandle) {
    auto add = FindMethod<ORX_COUNT_METHOD>(context, classHandle, orxSpecialMember::AddRef);
    if (add) add(object, &context);
}

void CallClassDecRef(orxContext& context, void* object, uint16_t classHandle) {
    auto drop = FindMethod<ORX_COUNT_METHOD>(context, classHandle, orxSpecialMember::DecRef);
    if (drop) drop(object, &context);
}

void* orxNewVariableObject(orxContext& context, uint16_t classHandle) {
    const orxClass* owner = FindClass(context, classHandle);
    if (!owner || !(owner->classFlags & orxClassCreatedWithVariable)) return nullptr;
    auto make = FindMethod<ORX_NEW_METHOD>(context, classHandle, orxSpecialMember::New);
    return make ? make(&context) : nullptr;
}

bool GetObjectDefaultValue(orxContext& context, const ORX_VARIANT& object, ORX_VARIANT& value) {
    if (context.Instance()->HasFlag(ORX_INSTANCE_NO_DEFAULTS) || !context.Thread()) return false;
    if (object.type != ORX_VT_OBJECT || !object.asObject) return false;
    auto invoke =
        FindMethod<ORX_DYNAMICINVOKE_METHOD>(context, object.classHandle, orxSpecialMember::DynamicInvoke);
    if (!invoke) return false;
    value = {};
    int32_t result = invoke(object.asObject, object.classHandle, nullptr, 0, nullptr, 0, nullptr,
                            ORXINVOKE_PROPERTYGET, &value, 0, &context);
    if (result == ORX_INVOKE_DONE && value.type != ORX_VT_OBJECT) return true;
    ClearVariant(context, value);
    return false;
}
