#include <algorithm>
#include <iterator>

#include "core/instance/instance.h"
#include "platform/letter_case.h"
#include "services/automation/ole_class_binding.h"

namespace {

void* newObject(orxContext* context) {
    orxInstance* instance = context->Instance();
    ORX_DATATYPE type = ORX_DATATYPE_NONE;
    void* binding = nullptr;
    if (!context->GetClassOfMe(type)) OrxGetClassAppl(instance, type, &binding);
    void* object = binding ? static_cast<OleClassBinding*>(binding)->CreateObject() : nullptr;
    if (!object) context->SetError(Message::ObjectCreationFailed);
    return object;
}

// IUnknown, IDispatch and their like, which add no members.
bool isOfTheSystem(const ORX_GUID& id) {
    return std::ranges::equal(id.rest, ORX_IID_DISPATCH.rest);
}

// The default interface of a class.
orxTypeInfo* mainInterface(const orxTypeInfo& type) {
    constexpr uint16_t notForMacros =
        ORX_IMPLEMENTED::Source | ORX_IMPLEMENTED::Restricted | ORX_IMPLEMENTED::DefaultSlots;
    orxTypeInfo* found = nullptr;
    for (const ORX_IMPLEMENTED& implemented : type.implemented) {
        if (implemented.flags & notForMacros) continue;
        if (!found || implemented.flags & ORX_IMPLEMENTED::Default) found = implemented.type;
    }
    return found;
}

class InterfaceRegistration : TypeInfoRegistration {
public:
    using TypeInfoRegistration::TypeInfoRegistration;

    ORX_DATATYPE Register() {
        std::string name = Name();
        CheckKind("OrxRegisterInterface",
                  {orxTypeInfo::Interface, orxTypeInfo::Dispatch, orxTypeInfo::Class});
        ORX_DATATYPE known = flags & nested ? OrxGetClassEx(&instance, name.c_str(), 1) : unsupported;
        if (!OrxIsTypeError(known)) return known;

        orxTypeInfo* described =
            typeInfo->kind == orxTypeInfo::Class ? mainInterface(*typeInfo) : typeInfo.get();
        if (described && described->slotPart) described = described->slotPart;
        if (!described) Fail(Message::InvalidTypeInfo);
        return RegisterClass(name, *described);
    }

private:
    std::string Name() const {
        if (!typeInfo) Fail(Message::InvalidTypeInfo);
        std::string name = Text(typeInfo->name);
        Trace("Processing TypeInfo " + name);
        std::string prefix = instance.Text(Message::DroppedNamePrefix);
        if (platform::equalNoCase(std::string_view(name).substr(0, prefix.size()), prefix))
            name.erase(0, prefix.size());
        Trace("Registration Name: " + name);
        return name;
    }

    ORX_DATATYPE Parent(const orxTypeInfo& described) const {
        orxTypeInfo* base = described.implemented.empty() ? nullptr : described.implemented.front().type;
        if (base && !isOfTheSystem(base->id)) return OrxRegisterInterface(instance, base, nested, wide);
        int32_t className = described.kind == orxTypeInfo::Dispatch ? Message::ObjectClassName
                                                                    : Message::UnknownInterfaceName;
        return OrxGetClass(&instance, instance.Text(className).c_str());
    }

    ORX_DATATYPE RegisterClass(const std::string& name, orxTypeInfo& described) {
        ORX_DATATYPE parent = Parent(described);
        if (OrxIsTypeError(parent)) Fail(OrxTypeError(parent));
        uint16_t classFlags = ORX_CLASS_PERMANENT | ORX_CLASS_CREATABLE;
        if (typeInfo->kind != orxTypeInfo::Interface) classFlags |= ORX_CLASS_AUTOMATION;
        if (described.kind == orxTypeInfo::Dispatch) classFlags |= ORX_CLASS_LATE_BOUND;

        const ORX_METHOD make = OrxReservedMethod("_new", newObject, ORX_DT_CLASSSELF);
        auto binding = std::make_unique<OleClassBinding>(instance, &described, flags, wide);
        binding->create = typeInfo->create;
        int16_t failingRow = 0;
        ORX_ERROR rowError = 0;
        ORX_DATATYPE type =
            OrxRegisterClass(&instance, name.c_str(), binding->Version(), binding.get(), 1, &parent,
                             typeInfo->create ? 1 : 0, &make, OleClassBinding::RegisterMissingMember,
                             OleClassBinding::AdmitModule, classFlags, &failingRow, &rowError);
        if (OrxIsTypeError(type)) Fail(OrxTypeError(type), {name});
        OleClassBinding& attached = *binding.release();
        attached.Attach(type, name);
        if (flags & allMembers) attached.RegisterMembers({}, true);
        return type;
    }
};

}  // namespace

ORX_DATATYPE OrxRegisterInterface(orxInstance& instance, orxTypeInfo* type, uint16_t flags, uint16_t wide) {
    return InterfaceRegistration(instance, type, flags, wide).Register();
}

ORX_ERROR __OrxRegisterTypeInfo(orxInstance* instance, orxTypeInfo* description, uint16_t flags,
                                ORX_DATATYPE* type, uint16_t wide) {
    if (!description) return Message::InvalidTypeInfo;
    switch (description->kind) {
        case orxTypeInfo::Enum: return OrxRegisterEnum(instance, description, flags, wide);
        case orxTypeInfo::Module: return OrxRegisterModule(instance, description, flags, wide);
        case orxTypeInfo::Interface:
        case orxTypeInfo::Dispatch:
        case orxTypeInfo::Class: break;
        default: return Message::InvalidTypeInfo;
    }
    return resultOf([&]() -> ORX_ERROR {
        ORX_DATATYPE registered = OrxRegisterInterface(*instance, description, flags, wide);
        if (type) *type = registered;
        return 0;
    });
}
