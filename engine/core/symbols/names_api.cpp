#include <algorithm>
#include <cstring>
#include <optional>
#include <span>

#include "core/instance/instance.h"
#include "core/memory/layout.h"
#include "core/symbols/constant_symbol.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/symbols/procedure_symbol.h"
#include "core/symbols/registration.h"
#include "core/symbols/type_descriptor.h"
#include "core/values/array.h"
#include "core/values/string.h"
#include "core/values/variant.h"

namespace {

constexpr uint16_t mostDimensions = 60;

// Library functions

struct FunctionFlags {
    uint16_t forms = 0;  // of orxProcDescriptor
    std::optional<int32_t> convention;
};

// Bits that say more about the function are taken off; what is left names its calling convention.
FunctionFlags ReadFunctionFlags(uint32_t flags) {
    struct {
        uint32_t bit;
        uint16_t form;
    } constexpr bits[] = {{0x8, 0x4000}, {0x10, orxProcedureAsksHost}, {0x40, 0x0080}, {0x80, 0x0100}};
    FunctionFlags read;
    for (auto [bit, form] : bits) {
        if (flags & bit) read.forms |= form;
        flags &= ~bit;
    }
    struct {
        uint32_t callForm;
        orxCallingConvention convention;
    } constexpr callForms[] = {{0, orxCallingConvention::CalleeCleans},
                               {1, orxCallingConvention::CallerCleans},
                               {3, orxCallingConvention::Variadic},
                               {7, orxCallingConvention::DescribedVariadic},
                               {256, orxCallingConvention::ExternalProcedure},
                               {1024, orxCallingConvention::CalleeCleans}};
    for (auto [callForm, convention] : callForms)
        if (flags == callForm) read.convention = int32_t(convention);
    return read;
}

// "name\nfirst parameter\nsecond parameter"
std::vector<std::string> SplitLines(std::string_view text) {
    std::vector<std::string> lines;
    std::size_t end;
    while ((end = text.find('\n')) != text.npos) {
        lines.emplace_back(text.substr(0, end));
        text.remove_prefix(end + 1);
    }
    lines.emplace_back(text);
    return lines;
}

// Constants and variables

void CheckScope(int16_t scope) {
    if (scope != int16_t(orxStorageKind::Global) && scope != int16_t(orxStorageKind::Module))
        throw orxError(Message::RegisteredVariableScope);
}

uint16_t SizeOf(ORX_DATATYPE type) {
    switch (orxTypeCodeOf(type)) {
        case orxTypeCode::Integer: return 2;
        case orxTypeCode::Long:
        case orxTypeCode::Single: return 4;
        case orxTypeCode::Variant: return sizeof(ORX_VARIANT);
        case orxTypeCode::FixedString: return orxFixedLengthOf(type);
        default: return 8;
    }
}

orxOffsetPair ElementSize(orxInstance& instance, ORX_DATATYPE type) {
    if (orxTypeCodeOf(type) != orxTypeCode::Record) return {SizeOf(type), SizeOf(type)};
    const orxTypeDescriptor* record = DescriptorFromTypeHandle(instance, orxTypeHandleOf(type));
    if (!record) throw orxError(Message::InvalidType);
    return {record->size.packed, uint16_t(orxRoundToCells(record->size.aligned))};
}

ORX_VARIANT ConstantValue(ORX_DATATYPE type, const void* value) {
    ORX_VARIANT constant{};
    orxTypeCode code = orxTypeCodeOf(type);
    if (code == orxTypeCode::String || code == orxTypeCode::FixedString) {
        std::string_view text =
            code == orxTypeCode::String
                ? orxTextOf(*static_cast<const ORX_DESCR*>(value))
                : std::string_view(static_cast<const char*>(value), orxFixedLengthOf(type));
        constant.type = ORX_VT_STRING;
        constant.asString = orxMakeString(text);
        if (!constant.asString && !text.empty()) throw orxError(Message::OutOfMemory);
    } else if (orxIsNumericType(code)) {
        constant.type = ScalarTypeToVarType(code);
        std::memcpy(orxValueOf(constant), value, SizeOf(type));
    } else {
        throw orxError(-1);
    }
    return constant;
}

// A Variant constant has the type of its value, as in a macro. Gives that type.
ORX_DATATYPE TakeVariant(ORX_VARIANT& constant, const ORX_VARIANT& value) {
    if (value.type == ORX_VT_STRING) {
        constant.type = ORX_VT_STRING;
        constant.asString = DupString(value.asString);
        return ORX_DATATYPE_STRING;
    }
    if (value.type == ORX_VT_EMPTY || value.type == ORX_VT_NULL) {
        constant.type = value.type;
        return ORX_DATATYPE_VARIANT;
    }
    uint16_t number = value.type == ORX_VT_BOOLEAN ? uint16_t{ORX_VT_INTEGER} : value.type;
    if (number > ORX_VT_DATE) throw orxError(Message::ConstantOfComplexType);
    ORX_DATATYPE type = ORX_DATATYPE_INTEGER + number - ORX_VT_INTEGER;
    constant.type = number;
    std::memcpy(orxValueOf(constant), orxValueOf(value), SizeOf(type));
    return type;
}

ORX_ERROR RegisterVariable(orxInstance& instance, const char* name, ORX_DATATYPE type, int16_t scope,
                           std::unique_ptr<orxArrayBounds> bounds) {
    orxCheckType(instance, type);
    if (orxRegistersPermanently(instance) && orxIsTemporaryType(instance, type))
        return Message::PermanentUsesTemporaryType;
    orxSymbolTable& table = orxRegistrationNames(instance);
    if (orxFindRegistered(table, name)) return Message::VariableRedefinition;
    auto variable = std::make_unique<orxVariableSymbol>(&instance, name);
    variable->type = type;
    variable->storage = orxStorageKind(scope);
    variable->flags = orxVariableRegistered;
    variable->arrayBounds = std::move(bounds);
    table.Insert(std::move(variable));
    return 0;
}

// Without bounds for one that macros dimension.
ORX_ERROR RegisterArray(orxInstance& instance, const char* name, ORX_DATATYPE type, int16_t scope,
                        std::span<const ORX_BOUNDS> bounds) {
    orxCheckType(instance, type);
    auto shape = std::make_unique<orxArrayBounds>();
    orxOffsetPair elementSize = ElementSize(instance, type);
    shape->elementSize = elementSize.packed;
    shape->elementAlignedSize = elementSize.aligned;
    shape->dimensions = uint8_t(bounds.size());
    shape->bounds.assign(bounds.begin(), bounds.end());
    if (int32_t count = orxCountElements(shape->bounds); count < 0) return ORX_ERROR(count);
    std::reverse(shape->bounds.begin(), shape->bounds.end());
    return RegisterVariable(instance, name, type | ORX_DATATYPE_ARRAY, scope, std::move(shape));
}

}  // namespace

ORX_ERROR OrxRegisterDLLProcEx2(orxInstance* instance, uint32_t flags, const char* name,
                                uint16_t parameterCount, const ORX_DATATYPE* types, const char* library,
                                int32_t ordinal, const char* entry) {
    return orxResultOf([&]() -> ORX_ERROR {
        orxLockGuard guard(instance->namesLock);
        orxFinishUnregistrations(*instance);
        orxCheckName(name);
        FunctionFlags read = ReadFunctionFlags(flags);
        if (!read.convention) return Message::BadTypeFlags;
        if (parameterCount > orxMostParameters) return Message::TooManyParameters;
        std::vector<std::string> names = SplitLines(name);
        bool isProcedure = *read.convention == int32_t(orxCallingConvention::ExternalProcedure);
        auto form = std::make_unique<orxProcDescriptor>();
        form->flags = read.forms;
        form->convention = *read.convention;
        form->bindingKind = uint16_t(isProcedure ? orxBindingKind::Procedure : orxBindingKind::Library);
        form->resultType = types[0];
        form->parameters.assign(types + 1, types + 1 + parameterCount);
        form->parameterNames.assign(names.begin() + 1, names.end());
        form->library = library ? library : "";
        form->entryName = entry ? entry : "";
        form->ordinal = isProcedure ? -1 : ordinal;
        if (form->entryName.empty() && form->ordinal < 0) form->entryName = names[0];
        orxCheckParameters(*form);
        orxMarkObjectOutputs(*form);
        orxRegisterProcedure(*instance, names[0], std::move(form));
        return 0;
    });
}

ORX_ERROR OrxRegisterDLLProcEx(orxInstance* instance, uint32_t flags, const char* name,
                               uint16_t parameterCount, const ORX_DATATYPE* types, const char* library,
                               int32_t ordinal) {
    return OrxRegisterDLLProcEx2(instance, flags, name, parameterCount, types, library, ordinal, nullptr);
}

ORX_ERROR OrxRegisterDLLProc(orxInstance* instance, const char* name, uint16_t parameterCount,
                             const ORX_DATATYPE* types, const char* library, int32_t ordinal) {
    return OrxRegisterDLLProcEx2(instance, 0, name, parameterCount, types, library, ordinal, nullptr);
}

ORX_ERROR OrxRegisterAppDialogBox() {
    return Message::ContactSupport;
}

ORX_ERROR OrxRegisterConst(orxInstance* instance, const char* name, ORX_DATATYPE type, int16_t scope,
                           const void* value) {
    return orxResultOf([&]() -> ORX_ERROR {
        orxLockGuard guard(instance->namesLock);
        orxFinishUnregistrations(*instance);
        orxCheckName(name);
        bool isSimple = !orxTypeHandleOf(type) || orxTypeCodeOf(type) == orxTypeCode::FixedString;
        if (!isSimple || (type & ORX_DATATYPE_ARRAY)) return Message::ConstantOfComplexType;
        CheckScope(scope);
        orxSymbolTable& table = orxRegistrationNames(*instance);
        if (orxFindRegistered(table, name)) return Message::VariableRedefinition;
        auto constant = std::make_unique<orxConstantSymbol>(instance, name);
        constant->type = type;
        constant->storage = orxStorageKind(scope);
        constant->flags = orxVariableRegistered;
        if (type == ORX_DATATYPE_VARIANT)
            constant->type = TakeVariant(constant->value, *static_cast<const ORX_VARIANT*>(value));
        else
            constant->value = ConstantValue(type, value);
        table.Insert(std::move(constant));
        return 0;
    });
}

ORX_ERROR OrxRegisterVar(orxInstance* instance, const char* name, ORX_DATATYPE type, int16_t scope) {
    return orxResultOf([&]() -> ORX_ERROR {
        orxLockGuard guard(instance->namesLock);
        orxFinishUnregistrations(*instance);
        orxCheckName(name);
        CheckScope(scope);
        if (type & ORX_DATATYPE_DYNAMIC) return RegisterArray(*instance, name, type, scope, {});
        if (type & ORX_DATATYPE_ARRAY) return Message::WrongSubscriptCount;
        return RegisterVariable(*instance, name, type, scope, nullptr);
    });
}

ORX_ERROR OrxRegisterVarArray(orxInstance* instance, const char* name, ORX_DATATYPE type, int16_t scope,
                              uint16_t dimensions, const ORX_BOUNDS* bounds) {
    return orxResultOf([&]() -> ORX_ERROR {
        orxLockGuard guard(instance->namesLock);
        orxFinishUnregistrations(*instance);
        orxCheckName(name);
        CheckScope(scope);
        bool isDynamic = type & ORX_DATATYPE_DYNAMIC;
        if (!isDynamic && !(type & ORX_DATATYPE_ARRAY)) return Message::NotAnArray;
        if (isDynamic != (dimensions == 0)) return Message::LowerBoundAboveUpper;
        if (!isDynamic && !bounds) return Message::SubscriptTooLarge;
        if (dimensions > mostDimensions) return Message::TooManyDimensions;
        return RegisterArray(*instance, name, type, scope, {bounds, dimensions});
    });
}

ORX_ERROR OrxSetDefaultVariable(orxInstance* instance, const char* name) {
    return orxResultOf([&]() -> ORX_ERROR {
        if (!name || !*name) {
            instance->names->ClearDefaultVariable();
            return 0;
        }
        orxSymbol* found = LookupSymbol(name, *instance);
        if (!found || found->kind != orxSymbolKind::Variable) return Message::VariableNotFound;
        orxClass* type = orxTypeCodeOf(found->type) == orxTypeCode::Class
                             ? ClassFromType(*instance, found->type)
                             : nullptr;
        if (!type) return Message::DefaultVariableNotObject;
        instance->names->defaultVariable = static_cast<orxVariableSymbol*>(found);
        instance->names->defaultVariableClass = type;
        return 0;
    });
}
