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
#include "platform/text_parts.h"

namespace {

constexpr uint16_t mostDimensions = 60;

// Library functions

struct FunctionFlags {
    uint16_t forms = 0;  // of ProcDescriptor
    std::optional<int32_t> convention;
};

// Bits that say more about the function are taken off; what is left names its calling convention.
FunctionFlags readFunctionFlags(uint32_t flags) {
    struct {
        uint32_t bit;
        uint16_t form;
    } constexpr bits[] = {{0x8, 0x4000}, {0x10, procedureAsksHost}, {0x40, 0x0080}, {0x80, 0x0100}};
    FunctionFlags read;
    for (auto [bit, form] : bits) {
        if (flags & bit) read.forms |= form;
        flags &= ~bit;
    }
    struct {
        uint32_t callForm;
        CallingConvention convention;
    } constexpr callForms[] = {{0, CallingConvention::CalleeCleans},
                               {1, CallingConvention::CallerCleans},
                               {3, CallingConvention::Variadic},
                               {7, CallingConvention::DescribedVariadic},
                               {256, CallingConvention::ExternalProcedure},
                               {1024, CallingConvention::CalleeCleans}};
    for (auto [callForm, convention] : callForms)
        if (flags == callForm) read.convention = int32_t(convention);
    return read;
}

// Constants and variables

void checkScope(int16_t scope) {
    if (scope != int16_t(StorageKind::Global) && scope != int16_t(StorageKind::Module))
        throw orxError(Message::RegisteredVariableScope);
}

ORX_VARIANT constantValue(ORX_DATATYPE type, const void* value) {
    constexpr ORX_ERROR noTypeOfConstants = -1;  // has no text; hosts get the number
    ORX_VARIANT constant{};
    TypeCode code = typeCodeOf(type);
    if (code == TypeCode::String || code == TypeCode::FixedString) {
        std::string_view text = code == TypeCode::String
                                    ? textOf(*static_cast<const ORX_DESCR*>(value))
                                    : std::string_view(static_cast<const char*>(value), fixedLengthOf(type));
        constant.type = ORX_VT_STRING;
        constant.asString = requiredString(text);
    } else if (isNumericType(code)) {
        constant.type = scalarTypeToVarType(code);
        std::memcpy(valueOf(constant), value, valueSize(type));
    } else {
        throw orxError(noTypeOfConstants);
    }
    return constant;
}

// A Variant constant has the type of its value, as in a macro. Gives that type.
ORX_DATATYPE takeVariant(ORX_VARIANT& constant, const ORX_VARIANT& value) {
    if (value.type == ORX_VT_STRING) {
        constant.type = ORX_VT_STRING;
        constant.asString = dupString(value.asString);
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
    std::memcpy(valueOf(constant), valueOf(value), valueSize(type));
    return type;
}

ORX_ERROR registerVariable(orxInstance& instance, const char* name, ORX_DATATYPE type, int16_t scope,
                           std::unique_ptr<ArrayBounds> bounds) {
    checkType(instance, type);
    if (registersPermanently(instance) && isTemporaryType(instance, type))
        return Message::PermanentUsesTemporaryType;
    SymbolTable& table = registrationNames(instance);
    if (findRegistered(table, name)) return Message::VariableRedefinition;
    auto variable = std::make_unique<VariableSymbol>(&instance, name);
    variable->type = type;
    variable->storage = StorageKind(scope);
    variable->flags = variableRegistered;
    variable->arrayBounds = std::move(bounds);
    table.Insert(std::move(variable));
    return 0;
}

// Without bounds for one that macros dimension.
ORX_ERROR registerArray(orxInstance& instance, const char* name, ORX_DATATYPE type, int16_t scope,
                        std::span<const ORX_BOUNDS> bounds) {
    checkType(instance, type);
    auto shape = std::make_unique<ArrayBounds>();
    OffsetPair elementSize = sizeOfType(instance, type & ~(ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC));
    shape->elementSize = elementSize.packed;
    shape->elementAlignedSize = elementSize.aligned;
    shape->dimensions = uint8_t(bounds.size());
    shape->bounds.assign(bounds.begin(), bounds.end());
    if (int32_t count = countElements(shape->bounds); count < 0) return ORX_ERROR(count);
    std::reverse(shape->bounds.begin(), shape->bounds.end());
    return registerVariable(instance, name, type | ORX_DATATYPE_ARRAY, scope, std::move(shape));
}

}  // namespace

ORX_ERROR OrxRegisterDLLProcEx2(orxInstance* instance, uint32_t flags, const char* name,
                                uint16_t parameterCount, const ORX_DATATYPE* types, const char* library,
                                int32_t ordinal, const char* entry) {
    return resultOf([&]() -> ORX_ERROR {
        LockGuard guard(instance->namesLock);
        finishUnregistrations(*instance);
        checkName(name);
        FunctionFlags read = readFunctionFlags(flags);
        if (!read.convention) return Message::BadTypeFlags;
        if (parameterCount > mostParameters) return Message::TooManyParameters;
        std::vector<std::string> names;  // "name\nfirst parameter\nsecond parameter"
        for (std::string_view rest = name; !rest.empty();)
            names.emplace_back(platform::takeUntil(rest, "\n"));
        bool isProcedure = *read.convention == int32_t(CallingConvention::ExternalProcedure);
        auto form = std::make_unique<ProcDescriptor>();
        form->flags = read.forms;
        form->convention = *read.convention;
        form->bindingKind = uint16_t(isProcedure ? BindingKind::Procedure : BindingKind::Library);
        form->resultType = types[0];
        form->parameters.assign(types + 1, types + 1 + parameterCount);
        form->parameterNames.assign(names.begin() + 1, names.end());
        form->library = library ? library : "";
        form->entryName = entry ? entry : "";
        form->ordinal = isProcedure ? -1 : ordinal;
        if (form->entryName.empty() && form->ordinal < 0) form->entryName = names[0];
        checkParameters(*form);
        markObjectOutputs(*form);
        registerProcedure(*instance, names[0], std::move(form));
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
    return resultOf([&]() -> ORX_ERROR {
        LockGuard guard(instance->namesLock);
        finishUnregistrations(*instance);
        checkName(name);
        bool isSimple = !typeHandleOf(type) || typeCodeOf(type) == TypeCode::FixedString;
        if (!isSimple || (type & ORX_DATATYPE_ARRAY)) return Message::ConstantOfComplexType;
        checkScope(scope);
        SymbolTable& table = registrationNames(*instance);
        if (findRegistered(table, name)) return Message::VariableRedefinition;
        auto constant = std::make_unique<ConstantSymbol>(instance, name);
        constant->type = type;
        constant->storage = StorageKind(scope);
        constant->flags = variableRegistered;
        if (type == ORX_DATATYPE_VARIANT)
            constant->type = takeVariant(constant->value, *static_cast<const ORX_VARIANT*>(value));
        else
            constant->value = constantValue(type, value);
        table.Insert(std::move(constant));
        return 0;
    });
}

ORX_ERROR OrxRegisterVar(orxInstance* instance, const char* name, ORX_DATATYPE type, int16_t scope) {
    return resultOf([&]() -> ORX_ERROR {
        LockGuard guard(instance->namesLock);
        finishUnregistrations(*instance);
        checkName(name);
        checkScope(scope);
        if (type & ORX_DATATYPE_DYNAMIC) return registerArray(*instance, name, type, scope, {});
        if (type & ORX_DATATYPE_ARRAY) return Message::WrongSubscriptCount;
        return registerVariable(*instance, name, type, scope, nullptr);
    });
}

ORX_ERROR OrxRegisterVarArray(orxInstance* instance, const char* name, ORX_DATATYPE type, int16_t scope,
                              uint16_t dimensions, const ORX_BOUNDS* bounds) {
    return resultOf([&]() -> ORX_ERROR {
        LockGuard guard(instance->namesLock);
        finishUnregistrations(*instance);
        checkName(name);
        checkScope(scope);
        bool isDynamic = type & ORX_DATATYPE_DYNAMIC;
        if (!isDynamic && !(type & ORX_DATATYPE_ARRAY)) return Message::NotAnArray;
        if (isDynamic != (dimensions == 0)) return Message::LowerBoundAboveUpper;
        if (!isDynamic && !bounds) return Message::SubscriptTooLarge;
        if (dimensions > mostDimensions) return Message::TooManyDimensions;
        return registerArray(*instance, name, type, scope, {bounds, dimensions});
    });
}

ORX_ERROR OrxSetDefaultVariable(orxInstance* instance, const char* name) {
    return resultOf([&]() -> ORX_ERROR {
        if (!name || !*name) {
            instance->names->ClearDefaultVariable();
            return 0;
        }
        Symbol* found = lookupSymbol(name, *instance);
        if (!found || found->kind != SymbolKind::Variable) return Message::VariableNotFound;
        HostClass* type =
            typeCodeOf(found->type) == TypeCode::Class ? classFromType(*instance, found->type) : nullptr;
        if (!type) return Message::DefaultVariableNotObject;
        instance->names->defaultVariable = static_cast<VariableSymbol*>(found);
        instance->names->defaultVariableClass = type;
        return 0;
    });
}
