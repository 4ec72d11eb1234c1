#include "core/symbols/registration.h"

#include <algorithm>

#include "core/instance/instance.h"
#include "core/symbols/lookup.h"
#include "core/symbols/procedure_symbol.h"
#include "core/symbols/type_descriptor.h"

bool orxOtherThreadCompiles(const orxInstance& instance) {
    return instance.compiling && orxCompileLock.IsOthers();
}

bool orxRegistersPermanently(const orxInstance& instance) {
    if (!instance.compiling || orxOtherThreadCompiles(instance)) return true;
    switch (instance.names->moment) {
        case orxRegistrationMoment::BeforeCompile: return false;
        case orxRegistrationMoment::NameCallback: return !instance.HasFlag(ORX_INSTANCE_TEMPORARY_NAMES);
        case orxRegistrationMoment::Ordinary: break;
    }
    return true;
}

orxSymbolTable& orxRegistrationNames(orxInstance& instance) {
    return orxRegistersPermanently(instance) ? instance.names->registeredNames
                                             : instance.names->temporaryNames;
}

bool orxIsTemporaryType(orxInstance& instance, ORX_DATATYPE type) {
    if (!(type & ORX_DATATYPE_STRUCTURE)) return false;
    const orxTypeDescriptor* descriptor = DescriptorFromTypeHandle(instance, orxTypeHandleOf(type));
    return descriptor && !descriptor->permanent;
}

void orxCheckName(const char* name) {
    if (!name || !*name) throw orxError(Message::BadProcedureArgument);
}

void orxCheckType(orxInstance& instance, ORX_DATATYPE type) {
    uint16_t handle = orxTypeHandleOf(type);
    orxTypeCode code = orxTypeCodeOf(type);
    if (code == orxTypeCode::Failure) throw orxError(int16_t(handle));
    bool isSimple = code == orxTypeCode::String || code == orxTypeCode::FixedString ||
                    code == orxTypeCode::Variant || orxIsNumericType(code);
    bool isNamed = type & ORX_DATATYPE_STRUCTURE && DescriptorFromTypeHandle(instance, handle);
    if (!isSimple && !isNamed) throw orxError(Message::InvalidType);
}

static bool canBePassed(ORX_DATATYPE parameter) {
    if (parameter & ORX_DATATYPE_STRUCTURE) return true;
    orxTypeCode code = orxTypeCodeOf(parameter);
    switch (code) {
        case orxTypeCode::HiddenInteger:
        case orxTypeCode::String:
        case orxTypeCode::FixedString:
        case orxTypeCode::Variant:
        case orxTypeCode::Context:
        case orxTypeCode::Me:
        case orxTypeCode::Any: return true;
        default: return orxIsNumericType(code);
    }
}

void orxCheckParameters(const orxProcDescriptor& form) {
    if (!std::ranges::all_of(form.parameters, canBePassed)) throw orxError(Message::InvalidType);
}

orxSymbol* orxFindRegistered(const orxSymbolTable& table, std::string_view name) {
    orxSymbol* symbol = table.Find(name);
    return symbol && symbol->kind != orxSymbolKind::Placeholder ? symbol : nullptr;
}

void orxRegisterProcedure(orxInstance& instance, std::string_view name,
                          std::unique_ptr<orxProcDescriptor> form) {
    orxSymbolTable& table = orxRegistrationNames(instance);
    orxSymbol* symbol = orxFindRegistered(table, name);
    if (!symbol) symbol = table.Insert(std::make_unique<orxProcedureSymbol>(&instance, name));
    if (symbol->kind != orxSymbolKind::Procedure) throw orxError(Message::IllegalRedefinition);
    static_cast<orxProcedureSymbol*>(symbol)->AddOverload(std::move(form));
}

void orxMarkObjectOutputs(orxProcDescriptor& form) {
    if (orxIsInternalConvention(form.convention) || form.bindingKind == uint16_t(orxBindingKind::Procedure))
        return;
    for (ORX_DATATYPE& parameter : form.parameters) {
        bool isObject = orxTypeCodeOf(parameter) == orxTypeCode::Class;
        if (isObject && !(parameter & (ORX_DATATYPE_BYVAL | ORX_DATATYPE_ARRAY)))
            parameter =
                (parameter & ~ORX_DATATYPE(orxTypeCode::Class)) | ORX_DATATYPE(orxTypeCode::ObjectOutput);
    }
}

static bool clean(orxSymbolTable& table, ORX_UNREGISTER_CALLBACK notice) {
    bool setAside = false;
    for (orxSymbol *symbol = table.First(), *next; symbol; symbol = next) {
        next = symbol->next;
        setAside |= symbol->Clean(notice);
    }
    return setAside;
}

void orxFinishUnregistrations(orxInstance& instance, ORX_UNREGISTER_CALLBACK notice) {
    if (!instance.unregistrationsPending) return;
    orxNameScopes& names = *instance.names;
    while (clean(names.registeredTypes, notice)) {
    }
    clean(names.registeredNames, notice);
    names.DropSetAsideTypes();
    names.DropRetired();
    instance.unregistrationsPending = false;
}
