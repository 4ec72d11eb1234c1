#include "core/symbols/registration.h"

#include <algorithm>

#include "core/instance/instance.h"
#include "core/symbols/lookup.h"
#include "core/symbols/procedure_symbol.h"
#include "core/symbols/type_descriptor.h"

bool otherThreadCompiles(const orxInstance& instance) {
    return instance.compiling && compileLock.IsOthers();
}

bool registersPermanently(const orxInstance& instance) {
    if (!instance.compiling || otherThreadCompiles(instance)) return true;
    switch (instance.names->moment) {
        case RegistrationMoment::BeforeCompile: return false;
        case RegistrationMoment::NameCallback: return !instance.HasFlag(ORX_INSTANCE_TEMPORARY_NAMES);
        case RegistrationMoment::Ordinary: break;
    }
    return true;
}

SymbolTable& registrationNames(orxInstance& instance) {
    return registersPermanently(instance) ? instance.names->registeredNames : instance.names->temporaryNames;
}

bool isTemporaryType(orxInstance& instance, ORX_DATATYPE type) {
    if (!(type & ORX_DATATYPE_STRUCTURE)) return false;
    const TypeDescriptor* descriptor = descriptorFromTypeHandle(instance, typeHandleOf(type));
    return descriptor && !descriptor->permanent;
}

void checkName(const char* name) {
    if (!name || !*name) throw orxError(Message::BadProcedureArgument);
}

void checkType(orxInstance& instance, ORX_DATATYPE type) {
    uint16_t handle = typeHandleOf(type);
    TypeCode code = typeCodeOf(type);
    if (code == TypeCode::Failure) throw orxError(int16_t(handle));
    bool isSimple = code == TypeCode::String || code == TypeCode::FixedString || code == TypeCode::Variant ||
                    isNumericType(code);
    bool isNamed = type & ORX_DATATYPE_STRUCTURE && descriptorFromTypeHandle(instance, handle);
    if (!isSimple && !isNamed) throw orxError(Message::InvalidType);
}

static bool canBePassed(ORX_DATATYPE parameter) {
    if (parameter & ORX_DATATYPE_STRUCTURE) return true;
    TypeCode code = typeCodeOf(parameter);
    switch (code) {
        case TypeCode::HiddenInteger:
        case TypeCode::String:
        case TypeCode::FixedString:
        case TypeCode::Variant:
        case TypeCode::Context:
        case TypeCode::Me:
        case TypeCode::Any: return true;
        default: return isNumericType(code);
    }
}

void checkParameters(const ProcDescriptor& form) {
    if (!std::ranges::all_of(form.parameters, canBePassed)) throw orxError(Message::InvalidType);
}

Symbol* findRegistered(const SymbolTable& table, std::string_view name) {
    Symbol* symbol = table.Find(name);
    return symbol && symbol->kind != SymbolKind::Placeholder ? symbol : nullptr;
}

void registerProcedure(orxInstance& instance, std::string_view name, std::unique_ptr<ProcDescriptor> form) {
    SymbolTable& table = registrationNames(instance);
    Symbol* symbol = findRegistered(table, name);
    if (!symbol) symbol = table.Insert(std::make_unique<ProcedureSymbol>(&instance, name));
    if (symbol->kind != SymbolKind::Procedure) throw orxError(Message::IllegalRedefinition);
    static_cast<ProcedureSymbol*>(symbol)->AddOverload(std::move(form));
}

void markObjectOutputs(ProcDescriptor& form) {
    if (isInternalConvention(form.convention) || form.bindingKind == uint16_t(BindingKind::Procedure)) return;
    for (ORX_DATATYPE& parameter : form.parameters) {
        bool isObject = typeCodeOf(parameter) == TypeCode::Class;
        if (isObject && !(parameter & (ORX_DATATYPE_BYVAL | ORX_DATATYPE_ARRAY)))
            parameter = (parameter & ~ORX_DATATYPE(TypeCode::Class)) | ORX_DATATYPE(TypeCode::ObjectOutput);
    }
}

static bool clean(SymbolTable& table, ORX_UNREGISTER_CALLBACK notice) {
    bool setAside = false;
    for (Symbol *symbol = table.First(), *next; symbol; symbol = next) {
        next = symbol->next;
        setAside |= symbol->Clean(notice);
    }
    return setAside;
}

void finishUnregistrations(orxInstance& instance, ORX_UNREGISTER_CALLBACK notice) {
    if (!instance.unregistrationsPending) return;
    NameScopes& names = *instance.names;
    while (clean(names.registeredTypes, notice)) {
    }
    clean(names.registeredNames, notice);
    names.DropSetAsideTypes();
    names.DropRetired();
    instance.unregistrationsPending = false;
}
