#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "services/automation/ole_class_binding.h"

// The classes `IUnknown` and `object`, from which all classes of automation objects come.

namespace {

OrxAutomationObject* asObject(void* object) {
    return static_cast<OrxAutomationObject*>(static_cast<OrxObject*>(object));
}

int32_t addReference(void* object, orxContext*) {
    return asObject(object)->AddReference();
}

int32_t dropReference(void* object, orxContext*) {
    return asObject(object)->DropReference();
}

// The target's class data is an orxOleClassBinding, or an orxOleApplHandle of the host.
void* convert(void* object, void*, ORX_DATATYPE, void* target, orxContext* context) {
    return target ? static_cast<orxOleClassBinding*>(target)->GetInterface(context, asObject(object))
                  : nullptr;
}

int32_t invokeByName(void*, uint16_t, const char*, int16_t, ORX_VARIANT*, int16_t, const char* const*,
                     uint16_t, ORX_VARIANT*, int16_t, orxContext* context) {
    context->SetErrorInfo({.code = 51, .text = "Members of automation objects can't be called by name yet"});
    return ORX_INVOKE_FAILED;
}

ORX_DATATYPE registerClass(orxInstance& instance, int32_t name, void* data, const ORX_DATATYPE* parent,
                           std::span<const ORX_METHOD> rows, uint16_t flags) {
    int16_t failingRow = 0;
    ORX_ERROR rowError = 0;
    ORX_DATATYPE type = OrxRegisterClass(&instance, instance.Text(name).c_str(), 0, data, parent ? 1 : 0,
                                         parent, uint16_t(rows.size()), rows.data(), nullptr, nullptr,
                                         ORX_CLASS_PERMANENT | flags, &failingRow, &rowError);
    return rowError && !OrxIsTypeError(type) ? OrxMakeTypeError(rowError) : type;
}

orxInstanceStep start(orxInstanceMoment::StartAutomation, [](orxInstance& instance) -> ORX_ERROR {
    constexpr int32_t isWanted = 252, unknownClass = 261, objectClass = 253;
    if (instance.Text(isWanted).starts_with('n')) return 0;
    const ORX_METHOD counting[] = {
        OrxReservedMethod("_addRef", addReference, ORX_DATATYPE_VOID, ORXFUNC_PLAIN, 1),
        OrxReservedMethod("_decRef", dropReference, ORX_DATATYPE_VOID, ORXFUNC_PLAIN, 2),
        OrxReservedMethod("_cvtype", convert)};
    ORX_DATATYPE unknown =
        registerClass(instance, unknownClass, nullptr, nullptr, counting, ORX_CLASS_CHECKED);
    if (OrxIsTypeError(unknown)) return OrxTypeError(unknown);

    auto binding = std::make_unique<orxOleClassBinding>(instance, nullptr, uint16_t{0}, uint16_t{0});
    const ORX_METHOD byName[] = {OrxReservedMethod("_dynamicInvoke", invokeByName, ORX_DATATYPE_INTEGER)};
    ORX_DATATYPE object =
        registerClass(instance, objectClass, binding.get(), &unknown, byName, ORX_CLASS_LATE_BOUND);
    if (OrxIsTypeError(object)) return OrxTypeError(object);
    binding.release()->Attach(object, instance.Text(objectClass));
    return 0;
});

}  // namespace
