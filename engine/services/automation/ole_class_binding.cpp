#include "services/automation/ole_class_binding.h"

#include <algorithm>

#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/symbols/registration.h"
#include "platform/letter_case.h"

namespace {

constexpr uint16_t slotSize = 4;  // as descriptions count
constexpr int32_t conventionC = 10;

InstanceStep stop(InstanceMoment::StopTypeInformation, [](orxInstance& instance) -> ORX_ERROR {
    std::unique_ptr<OleClassBinding> binding(std::exchange(instance.classBindings, nullptr));
    while (binding) binding = std::move(binding->next);
    return 0;
});

}  // namespace

int16_t OleClassBinding::RegisterMissingMember(ORX_DATATYPE, void* binding, const char* member, orxContext*) {
    return member && static_cast<OleClassBinding*>(binding)->RegisterMembers(member, false);
}

int16_t OleClassBinding::AdmitModule(const char*, void* binding, ORX_DATATYPE, int32_t version, orxContext*) {
    auto& own = *static_cast<OleClassBinding*>(binding);
    if (own.Version() != version) return 0;
    own.RegisterRemainingMembers();
    return 1;
}

void* OleClassBinding::GetInterface(orxContext*, OrxAutomationObject* object) const {
    return object ? object->GetInterface(GetInterfaceId()) : nullptr;
}

OrxAutomationObject* OleClassBinding::CreateObject() const {
    if (!create) return nullptr;
    return create(typeInfo->kind == orxTypeInfo::Dispatch ? ORX_IID_DISPATCH : typeInfo->id);
}

void OleClassBinding::Attach(ORX_DATATYPE type, std::string_view name) {
    classType = type;
    className = name;
    next.reset(std::exchange(instance.classBindings, this));
}

bool OleClassBinding::RegisterMembers(std::string_view name, bool all) {
    TraceError(Message::RegisteringClass, {all ? "<All>" : name});
    int registered = 0;
    auto visit = [&](const auto& description, auto registerIt) {
        registered += !resultOf([&]() -> ORX_ERROR {
            if (!all && !platform::equalNoCase(Text(description.name), name)) return 1;
            (this->*registerIt)(description);
            return 0;
        });
    };
    for (const ORX_FUNCDESC& function : typeInfo->functions)
        visit(function, &OleClassBinding::RegisterFunction);
    for (const ORX_VARDESC& variable : typeInfo->variables)
        visit(variable, &OleClassBinding::RegisterVariable);
    return registered > 0;
}

// Modules have no names of members, so all are registered.
void OleClassBinding::RegisterRemainingMembers() {
    HostClass& owner = *classFromType(instance, classType);
    auto add = [&](const auto& description) {
        if (!description.name) return;
        std::string name = Text(description.name);
        if (!owner.FindRegisteredMember(name)) RegisterMembers(name, false);
    };
    std::ranges::for_each(typeInfo->functions, add);
    std::ranges::for_each(typeInfo->variables, add);
}

int32_t OleClassBinding::Convention(const ORX_FUNCDESC& function) const {
    switch (function.convention) {
        case ORX_FUNCDESC::C: return conventionC;
        case ORX_FUNCDESC::Pascal: return 11;
        case ORX_FUNCDESC::Standard: return 22;
        default: Fail(Message::BadCallingConvention, {function.convention});
    }
}

static bool isPut(uint16_t invokeKind) {
    return invokeKind == ORXINVOKE_PROPERTYSET || invokeKind == ORXINVOKE_PROPERTYPUTREF;
}

std::vector<ORX_PARAM> OleClassBinding::Parameters(const ORX_FUNCDESC& function,
                                                   std::vector<std::string>& names) const {
    // Without the member's id, and without the new value of a property.
    bool isShort = function.kind == ORX_FUNCDESC::Dispatch && !isPut(function.invokeKind);
    if (function.parameters.size() > mostParameters - isShort)
        Fail(Message::MemberWithTooManyParameters, {function.memberId});
    names.reserve(function.parameters.size());
    std::vector<ORX_PARAM> parameters;
    for (std::size_t i = 0; i < function.parameters.size(); i++) {
        const ORX_PARAMDESC& parameter = function.parameters[i];
        ORX_DATATYPE type = ParameterType(function, i) | (parameter.isResult ? ORX_DATATYPE_RETVAL : 0);
        parameters.push_back({names.emplace_back(Text(parameter.name)).c_str(), type});
    }
    if (isPut(function.invokeKind) && !parameters.empty()) parameters.back().type |= ORX_DATATYPE_RHS;
    return parameters;
}

void OleClassBinding::RegisterFunction(const ORX_FUNCDESC& function) {
    std::string name = Text(function.name);
    Trace("Registering method " + name + " in class " + className);
    uint16_t kind = function.invokeKind;
    if (!isPut(kind) && kind != ORXINVOKE_FUNC && kind != ORXINVOKE_PROPERTYGET)
        Fail(Message::InvokeKindNotSupported, {kind});
    bool hasSlot = function.kind == ORX_FUNCDESC::Virtual || function.kind == ORX_FUNCDESC::PureVirtual;
    if (!hasSlot && function.kind != ORX_FUNCDESC::Dispatch)
        Fail(Message::FunctionKindNotSupported, {function.kind});

    ORX_METHOD row{};
    row.name = name.c_str();
    row.invokeKind = kind;
    row.binding = hasSlot ? ORXFUNC_VIRTUAL : ORXFUNC_DISPATCH;
    row.id = int16_t(hasSlot ? function.slotOffset / slotSize : function.memberId);
    if (!hasSlot) row.extra = reinterpret_cast<void*>(uintptr_t(uint32_t(function.memberId)));
    row.entry = function.entry;
    row.result = ValueType(function.result, Message::MemberReturnTypeNotSupported, function.memberId);
    // The engine has calls of its own for these two.
    bool isReserved =
        platform::equalNoCase(name, "_getInstanceData") || platform::equalNoCase(name, "_putInstanceData");
    row.callingConvention = isReserved ? ORX_RMCC : Convention(function);
    std::vector<std::string> names;
    std::vector<ORX_PARAM> parameters;
    if (!isReserved) parameters = Parameters(function, names);
    bool hasResult = std::ranges::any_of(function.parameters, &ORX_PARAMDESC::isResult);
    if (function.result.type == ORX_VT_RESULT && !hasResult) row.flags = procedureReturnsError;
    row.parameters = parameters.data();
    row.parameterCount = uint16_t(parameters.size());
    row.optionalCount = function.optionalCount;
    RegisterRow(row);
}

void OleClassBinding::RegisterVariable(const ORX_VARDESC& variable) {
    if (variable.kind != ORX_VARDESC::Dispatch) Fail(Message::VariableKindNotSupported, {variable.kind});
    std::string name = Text(variable.name);
    ORX_METHOD row{};
    row.name = name.c_str();
    row.id = int16_t(variable.memberId);
    row.extra = reinterpret_cast<void*>(uintptr_t(uint32_t(variable.memberId)));
    row.callingConvention = conventionC;
    row.binding = ORXFUNC_DISPATCH;
    row.invokeKind = ORXINVOKE_PROPERTYGET;
    row.result = ValueType(variable.type, Message::MemberReturnTypeNotSupported, variable.memberId);
    RegisterRow(row);
    if (variable.isReadOnly) return;
    ORX_PARAM value = {row.name, row.result | ORX_DATATYPE_BYVAL | ORX_DATATYPE_RHS};
    row.invokeKind = ORXINVOKE_PROPERTYSET;
    row.result = ORX_DATATYPE_VOID;
    row.parameters = &value;
    row.parameterCount = 1;
    RegisterRow(row);
}

void OleClassBinding::RegisterRow(const ORX_METHOD& row) const {
    int16_t failingRow = 0;
    ORX_ERROR error = OrxRegisterMethod(&instance, classType, 1, &row, &failingRow);
    if (!error) return;
    TraceError(Message::MethodRegistrationFailed, {error});
    throw orxError(error);
}
