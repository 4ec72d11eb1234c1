#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/values/operator_types.h"
#include "core/values/variant.h"
#include "services/automation/type_info_registration.h"

namespace {

constexpr int16_t everywhere = 1;  // scope of a constant

class EnumRegistration : TypeInfoRegistration {
public:
    using TypeInfoRegistration::TypeInfoRegistration;

    void Register() {
        CheckKind("OrxRegisterEnum", {orxTypeInfo::Enum});
        for (const ORX_VARDESC& constant : typeInfo->variables) Register(constant);
    }

private:
    void Register(const ORX_VARDESC& constant) {
        if (constant.kind != ORX_VARDESC::Constant) Fail(Message::VariableKindNotSupported, {constant.kind});
        ORX_DATATYPE type = ValueType(constant.type, Message::BadEnumType, constant.memberId);
        ScopedVariant value(instance);
        ORX_VARTYPE valueType = dataTypeToVarType(type);
        if (!constant.value || changeVariantType(instance, value.variant, *constant.value, valueType))
            Fail(Message::BadEnumType, {constant.memberId});
        const void* bytes = valueOf(value.variant);
        ORX_DESCR text{};
        if (type == ORX_DATATYPE_STRING) {
            text = {0, uint16_t(OrxStringLen(value.variant.asString)), value.variant.asString};
            bytes = &text;
        }
        std::string name = Text(constant.name);
        if (ORX_ERROR error = OrxRegisterConst(&instance, name.c_str(), type, everywhere, bytes))
            Fail(error, {name});
    }
};

}  // namespace

ORX_ERROR OrxRegisterEnum(orxInstance* instance, orxTypeInfo* type, uint16_t flags, uint16_t wide) {
    return resultOf([&]() -> ORX_ERROR {
        EnumRegistration(*instance, type, flags, wide).Register();
        return 0;
    });
}
