/*
 * Reaches host objects through the special members of their classes. A class handle leads to a
 * type descriptor in the instance's names, that to an entry point, and the typed template casts it
 * to the signature its caller needs. Counting, creation and default values share this lookup, and
 * each has an answer for a class that lacks the member.
 */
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

// Null when the instance has no names, the handle has no descriptor, or the descriptor isn't a
// class. The cast relies on the type code checked before it.
const HostClass* findClass(orxContext& context, uint16_t handle) {
    const NameScopes* names = context.Instance()->names;
    const TypeDescriptor* type = names ? names->typeHandles.Descriptor(handle) : nullptr;
    bool isClass = type && typeCodeOf(type->type) == TypeCode::Class;
    return isClass ? static_cast<const HostClass*>(type) : nullptr;
}

}  // namespace

ORX_ENTRY findMethod(orxContext& context, uint16_t classHandle, SpecialMember which) {
    const HostClass* owner = findClass(context, classHandle);
    const ProcDescriptor* member = owner ? owner->FindSpecialMember(which) : nullptr;
    return member ? member->entry : nullptr;
}

// Callers copy or release many values and must reach all of them, so an error that the class throws is stored
// in the context.
static void count(orxContext& context, void* object, uint16_t classHandle, SpecialMember which) {
    auto method = findMethod<ORX_COUNT_METHOD>(context, classHandle, which);
    if (!method) return;
    try {
        method(object, &context);
    } catch (const orxError& raised) {
        context.SetError(raised.code);
    }
}

void callClassAddRef(orxContext& context, void* object, uint16_t classHandle) {
    count(context, object, classHandle, SpecialMember::AddRef);
}

void callClassDecRef(orxContext& context, void* object, uint16_t classHandle) {
    // An object that the thread keeps isn't released here. dropReference skips this question.
    if (orxThread* thread = context.Thread(); thread && thread->KeepsObject(object, classHandle)) return;
    dropReference(context, object, classHandle);
}

void dropReference(orxContext& context, void* object, uint16_t classHandle) {
    count(context, object, classHandle, SpecialMember::DecRef);
}

void* newVariableObject(orxContext& context, uint16_t classHandle) {
    const HostClass* owner = findClass(context, classHandle);
    // Without this flag a variable of the class starts as null, even if the class has a New
    // method.
    if (!owner || !(owner->classFlags & classCreatedWithVariable)) return nullptr;
    auto make = findMethod<ORX_NEW_METHOD>(context, classHandle, SpecialMember::New);
    if (!make) return nullptr;
    orxThread* thread = context.Thread();
    uint16_t previous = thread ? std::exchange(thread->classOfMe, classHandle) : uint16_t{0};
    void* object = make(&context);
    if (thread) thread->classOfMe = previous;
    return object;
}

bool getObjectDefaultValue(orxContext& context, const ORX_VARIANT& object, ORX_VARIANT& value) {
    if (context.Instance()->HasFlag(ORX_INSTANCE_NO_DEFAULTS) || !context.Thread()) return false;
    if (object.type != ORX_VT_OBJECT || !object.asObject) return false;
    auto invoke =
        findMethod<ORX_DYNAMICINVOKE_METHOD>(context, object.classHandle, SpecialMember::DynamicInvoke);
    if (!invoke) return false;
    // Starts the result empty, so that clearVariant below has a defined value even if the call
    // sets nothing.
    value = {};
    int32_t result = invoke(object.asObject, object.classHandle, nullptr, 0, nullptr, 0, nullptr,
                            ORXINVOKE_PROPERTYGET, &value, 0, &context);
    // A default value that is an object itself counts as a failure and is cleared like one.
    if (result == ORX_INVOKE_DONE && value.type != ORX_VT_OBJECT) return true;
    clearVariant(context, value);
    return false;
}
