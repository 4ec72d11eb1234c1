#include "core/codes/types.h"
#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "services/automation/dynamic_invoke.h"
#include "services/automation/object_calls.h"
#include "services/automation/ole_class_binding.h"

// The classes `IUnknown` and `object`, from which all classes of automation objects derive, and the functions
// that return such objects to macros.

namespace {

OrxObject* asObject(void* object) {
    return static_cast<OrxObject*>(object);
}

int32_t oleAddRef(void* object, orxContext*) {
    return asObject(object)->AddReference();
}

int32_t oleDecRef(void* object, orxContext*) {
    return asObject(object)->DropReference();
}

// The target's class data is an OleClassBinding, or an orxOleApplHandle of the host.
void* oleConvertObject(void* object, void*, ORX_DATATYPE, void* target, orxContext* context) {
    OrxAutomationObject* converted = automationObjectAt(object);
    if (!target || !converted) return nullptr;
    return static_cast<OleClassBinding*>(target)->GetInterface(context, converted);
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

ORX_ERROR registerFunctions(orxInstance& instance, ORX_DATATYPE object) {
    constexpr uintptr_t switchingKeyword = 210;
    constexpr ORX_PARAM text = {nullptr, ORX_DATATYPE_STRING | ORX_DATATYPE_BYVAL | ORX_DATATYPE_OPTIONAL};
    constexpr ORX_PARAM context = {nullptr, ORX_DATATYPE_CONTEXT | ORX_DATATYPE_BYVAL};
    const ORX_PARAM parameters[] = {text, text, context};
    ORX_METHOD create{};
    create.name = "CreateObject";
    create.id = 1;
    create.callingConvention = ORX_CONVENTION_FUNCTION;
    create.binding = ORXFUNC_PLAIN;
    create.invokeKind = ORXINVOKE_FUNC;
    create.result = object;
    create.flags = ORX_METHOD_KEYWORD;
    create.extra = reinterpret_cast<void*>(switchingKeyword);
    create.parameters = parameters + 1;
    create.parameterCount = 2;
    create.entry = reinterpret_cast<ORX_ENTRY>(OrxAdapter<OrxOleCreateObject>);
    ORX_METHOD get = create;
    get.name = "GetObject";
    get.id = 2;
    get.parameters = parameters;
    get.parameterCount = 3;
    get.entry = reinterpret_cast<ORX_ENTRY>(OrxAdapter<OrxOleGetObject2p>);
    const ORX_METHOD rows[] = {create, get};
    int16_t failingRow = 0;
    return OrxRegisterMethod(&instance, ORX_DT_NOT_A_CLASS, 2, rows, &failingRow);
}

ORX_ERROR oleStartup(orxInstance& instance) {
    if (instance.Text(Message::AutomationSwitch).starts_with('n')) return 0;
    const ORX_METHOD counting[] = {
        OrxReservedMethod("_addRef", oleAddRef, ORX_DATATYPE_VOID, ORXFUNC_PLAIN, 1),
        OrxReservedMethod("_decRef", oleDecRef, ORX_DATATYPE_VOID, ORXFUNC_PLAIN, 2),
        OrxReservedMethod("_cvtype", oleConvertObject)};
    ORX_DATATYPE unknown =
        registerClass(instance, Message::UnknownInterfaceName, nullptr, nullptr, counting, ORX_CLASS_CHECKED);
    if (OrxIsTypeError(unknown)) return OrxTypeError(unknown);

    auto binding = std::make_unique<OleClassBinding>(instance, nullptr, uint16_t{0}, uint16_t{0});
    const ORX_METHOD byName[] = {OrxReservedMethod("_dynamicInvoke", oleDynamicInvoke, ORX_DATATYPE_INTEGER)};
    ORX_DATATYPE object = registerClass(instance, Message::ObjectClassName, binding.get(), &unknown, byName,
                                        ORX_CLASS_LATE_BOUND);
    if (OrxIsTypeError(object)) return OrxTypeError(object);
    binding.release()->Attach(object, instance.Text(Message::ObjectClassName));
    instance.unknownClass = typeHandleOf(unknown);
    instance.objectClass = typeHandleOf(object);
    return registerFunctions(instance, object);
}

InstanceStep start(InstanceMoment::StartAutomation, oleStartup);

}  // namespace
