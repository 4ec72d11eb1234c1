#include "core/values/object_reference.h"

#include <utility>

#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/symbols/host_class.h"
#include "core/symbols/name_scopes.h"
#include "core/threads/thread.h"
#include "core/values/variant.h"

namespace {

const orxClass* FindClass(orxContext& context, uint16_t handle) {
    const orxNameScopes* names = context.Instance()->names;
    const orxTypeDescriptor* type = names ? names->typeHandles.Descriptor(handle) : nullptr;
    bool isClass = type && orxTypeCodeOf(type->type) == orxTypeCode::Class;
    return isClass ? static_cast<const orxClass*>(type) : nullptr;
}

}  // namespace

ORX_ENTRY orxFindMethod(orxContext& context, uint16_t classHandle, orxSpecialMember which) {
    const orxClass* owner = FindClass(context, classHandle);
    const orxProcDescriptor* member = owner ? owner->SpecialMember(which) : nullptr;
    return member ? member->entry : nullptr;
}

// Whoever copies or releases many values must get through all of them, so an error that the class raises at
// once waits in the context like any other.
static void count(orxContext& context, void* object, uint16_t classHandle, orxSpecialMember which) {
    auto method = orxFindMethod<ORX_COUNT_METHOD>(context, classHandle, which);
    if (!method) return;
    try {
        method(object, &context);
    } catch (const orxError& raised) {
        context.SetError(raised.code);
    }
}

void CallClassAddRef(orxContext& context, void* object, uint16_t classHandle) {
    count(context, object, classHandle, orxSpecialMember::AddRef);
}

void CallClassDecRef(orxContext& context, void* object, uint16_t classHandle) {
    if (orxThread* thread = context.Thread(); thread && thread->KeepsObject(object, classHandle)) return;
    orxDropReference(context, object, classHandle);
}

void orxDropReference(orxContext& context, void* object, uint16_t classHandle) {
    count(context, object, classHandle, orxSpecialMember::DecRef);
}

void* orxNewVariableObject(orxContext& context, uint16_t classHandle) {
    const orxClass* owner = FindClass(context, classHandle);
    if (!owner || !(owner->classFlags & orxClassCreatedWithVariable)) return nullptr;
    auto make = orxFindMethod<ORX_NEW_METHOD>(context, classHandle, orxSpecialMember::New);
    if (!make) return nullptr;
    orxThread* thread = context.Thread();
    uint16_t previous = thread ? std::exchange(thread->classOfMe, classHandle) : uint16_t{0};
    void* object = make(&context);
    if (thread) thread->classOfMe = previous;
    return object;
}

bool GetObjectDefaultValue(orxContext& context, const ORX_VARIANT& object, ORX_VARIANT& value) {
    if (context.Instance()->HasFlag(ORX_INSTANCE_NO_DEFAULTS) || !context.Thread()) return false;
    if (object.type != ORX_VT_OBJECT || !object.asObject) return false;
    auto invoke =
        orxFindMethod<ORX_DYNAMICINVOKE_METHOD>(context, object.classHandle, orxSpecialMember::DynamicInvoke);
    if (!invoke) return false;
    value = {};
    int32_t result = invoke(object.asObject, object.classHandle, nullptr, 0, nullptr, 0, nullptr,
                            ORXINVOKE_PROPERTYGET, &value, 0, &context);
    if (result == ORX_INVOKE_DONE && value.type != ORX_VT_OBJECT) return true;
    ClearVariant(context, value);
    return false;
}
