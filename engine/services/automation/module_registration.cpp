#include <vector>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "services/automation/type_info_registration.h"

namespace {

class ModuleRegistration : TypeInfoRegistration {
public:
    using TypeInfoRegistration::TypeInfoRegistration;

    void Register() {
        CheckKind("OrxRegisterModule", {orxTypeInfo::Module});
        for (const ORX_FUNCDESC& function : typeInfo->functions) Register(function);
    }

private:
    // The call form that OrxRegisterDLLProcEx2 takes.
    uint32_t CallForm(const ORX_FUNCDESC& function) const {
        switch (function.convention) {
            case ORX_FUNCDESC::C: return 1;
            case ORX_FUNCDESC::Pascal: return 0;
            case ORX_FUNCDESC::Standard: return 0x10;
            default: Fail(Message::BadCallingConvention, {function.convention});
        }
    }

    void Register(const ORX_FUNCDESC& function) {
        if (function.optionalCount) Fail(Message::OptionalLibraryParameters, {function.memberId});
        if (function.parameters.size() > mostParameters) Fail(Message::TooManyParameters);
        std::vector<ORX_DATATYPE> types;
        for (std::size_t i = 0; i < function.parameters.size(); i++)
            types.push_back(ParameterType(function, i));
        types.insert(types.begin(),
                     ValueType(function.result, Message::MemberReturnTypeNotSupported, function.memberId));
        uint32_t callForm = CallForm(function);
        std::string library = Text(function.library), name = Text(function.name);
        std::string entry = function.ordinal < 0 ? Text(function.entryName) : "";
        ORX_ERROR error = OrxRegisterDLLProcEx2(&instance, callForm, name.c_str(), uint16_t(types.size() - 1),
                                                types.data(), library.c_str(), function.ordinal,
                                                function.ordinal < 0 ? entry.c_str() : nullptr);
        if (error) Fail(error, {name});
    }
};

}  // namespace

ORX_ERROR OrxRegisterModule(orxInstance* instance, orxTypeInfo* type, uint16_t flags, uint16_t wide) {
    return resultOf([&]() -> ORX_ERROR {
        ModuleRegistration(*instance, type, flags, wide).Register();
        return 0;
    });
}
