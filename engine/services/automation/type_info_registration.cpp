#include "services/automation/type_info_registration.h"

#include <algorithm>
#include <fstream>

#include "core/codes/types.h"
#include "core/instance/instance.h"
#include "core/symbols/registration.h"
#include "platform/text.h"

namespace {

// The parameter for the context, which the engine adds.
constexpr ORX_GUID contextId = {0x5b3c8e10, 0x2f4a, 0x4d7b, {0x9c, 0x61, 0x7e, 0x0a, 0x54, 0xd1, 0xf2, 0xb8}};

ORX_DATATYPE plainType(uint16_t type) {
    switch (type) {
        case ORX_VT_INTEGER:
        case ORX_VT_BOOLEAN:
        case ORX_VT_UNSIGNED_INTEGER:
        case ORX_VT_INT:
        case ORX_VT_UNSIGNED_INT: return ORX_DATATYPE_INTEGER;
        case ORX_VT_LONG:
        case ORX_VT_UNSIGNED_LONG:
        case ORX_VT_RESULT: return ORX_DATATYPE_LONG;
        case ORX_VT_SINGLE: return ORX_DATATYPE_SINGLE;
        case ORX_VT_DOUBLE: return ORX_DATATYPE_DOUBLE;
        case ORX_VT_CURRENCY: return ORX_DATATYPE_CURRENCY;
        case ORX_VT_DATE: return ORX_DATATYPE_DATE;
        case ORX_VT_STRING:
        case ORX_VT_TEXT: return ORX_DATATYPE_STRING;
        case ORX_VT_VARIANT: return ORX_DATATYPE_VARIANT;
        default: return ORX_DATATYPE_NONE;
    }
}

orxTypeInfo* withReference(orxTypeInfo* type) {
    if (type) type->AddReference();
    return type;
}

}  // namespace

TypeInfoRegistration::TypeInfoRegistration(orxInstance& owner, orxTypeInfo* description,
                                           uint16_t registrationFlags, uint16_t wideTexts)
    : instance(owner), typeInfo(withReference(description)), flags(registrationFlags), wide(wideTexts) {}

std::string TypeInfoRegistration::Text(const void* text) const {
    if (!text) Fail(Message::InvalidTypeInfo);
    return wide ? platform::fromUtf16(static_cast<const char16_t*>(text)) : static_cast<const char*>(text);
}

ORX_DATATYPE TypeInfoRegistration::TypeFromTypeDesc(const ORX_TYPEDESC& description) const {
    switch (description.type) {
        case ORX_VT_EMPTY:
        case ORX_VT_NULL:
        case ORX_VT_VOID: return description.pointers ? unsupported : ORX_DATATYPE_VOID;
        case ORX_VT_OBJECT:
        case ORX_VT_UNKNOWN:
        case ORX_VT_USERDEFINED: return ObjectType(description);
        default: break;
    }
    ORX_DATATYPE type = plainType(description.type);
    if (!type || description.pointers > 1) return unsupported;
    return description.pointers ? type : type | ORX_DATATYPE_BYVAL;
}

// A pointer to an interface is an object.
ORX_DATATYPE TypeInfoRegistration::ObjectType(const ORX_TYPEDESC& description) const {
    bool isInterface = description.type == ORX_VT_USERDEFINED;
    int mostPointers = isInterface ? 2 : 1;
    if (description.pointers > mostPointers || (isInterface && !description.userType)) return unsupported;
    ORX_DATATYPE type = ORX_DATATYPE_CONTEXT;
    if (!isInterface) {
        int32_t className =
            description.type == ORX_VT_OBJECT ? Message::ObjectClassName : Message::UnknownInterfaceName;
        type = OrxGetClass(&instance, instance.Text(className).c_str());
    } else if (description.userType->id != contextId) {
        type = typeOrError([&] {
            return OrxRegisterInterface(instance, description.userType,
                                        uint16_t((flags & allMembers) | nested), wide);
        });
    }
    if (OrxIsTypeError(type)) return unsupported;
    return description.pointers == mostPointers ? type : type | ORX_DATATYPE_BYVAL;
}

ORX_DATATYPE TypeInfoRegistration::ParameterType(const ORX_FUNCDESC& function, std::size_t index) const {
    ORX_DATATYPE type = TypeFromTypeDesc(function.parameters[index].type);
    if (type == unsupported || type == ORX_DATATYPE_VOID)
        Fail(Message::ParameterTypeNotSupported, {index + 1});
    return type;
}

ORX_DATATYPE TypeInfoRegistration::ValueType(const ORX_TYPEDESC& description, int16_t error,
                                             int32_t memberId) const {
    ORX_DATATYPE type = TypeFromTypeDesc(description);
    if (type == unsupported) Fail(error, {memberId});
    return type & ~ORX_DATATYPE_BYVAL;
}

void TypeInfoRegistration::Trace(std::string_view line) const {
    if (flags & traced) std::ofstream("regmsg.dat", std::ios::app) << line << '\n';
}

void TypeInfoRegistration::TraceError(int16_t code, MessageInserts inserts) const {
    if (!(flags & traced)) return;
    Trace(instance.Text(code).empty() ? "No string for error code " + std::to_string(code)
                                      : formatErrorText(&instance, code, inserts));
}

void TypeInfoRegistration::Fail(int16_t code, MessageInserts inserts) const {
    std::string text = formatErrorText(&instance, code, inserts);
    TraceError(code, inserts);
    instance.SetLastError(code, text.c_str());
    throw orxError(code, text);
}

void TypeInfoRegistration::CheckKind(const char* function,
                                     std::initializer_list<orxTypeInfo::Kind> supported) const {
    if (!typeInfo) Fail(Message::InvalidTypeInfo);
    if (std::ranges::find(supported, typeInfo->kind) == supported.end())
        Fail(Message::TypeKindNotSupported, {function, int{typeInfo->kind}, Text(typeInfo->name)});
}
